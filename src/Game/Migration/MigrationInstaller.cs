namespace GinRummy.Game;

/// <summary>The way from our other card game to this one.</summary>
static class MigrationInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Link("action=migration", link => new StartMigrationFlowDeeplinkAction(link.arguments));
        bindings.Map(app => app
            .AddReducer<MigrationDeeplinkReceivedAction, MigrationLinkReducer>()
            .AddCommand<StartMigrationFlowDeeplinkAction, StartMigrationFromDeeplinkCommand>());
    }
}
