namespace GinRummy.Game;

/// <summary>The way from our other card game to this one.</summary>
static class MigrationInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<UserMigrationService>();
        bindings.Screen<MigrationScene>(SceneNames.PlayerMigration, SceneKind.OpensByName | SceneKind.EndsStart);
        bindings.Link("action=migration", link => new StartMigrationFlowDeeplinkAction(link.arguments));
        bindings.Map(app => app
            .AddCommand<UserDataReadyAction, SetMigrationStatusCommand>()
            .Add<MigrationDeeplinkReceivedAction, MigrationLinkReducer, RegisterUserMigrationCommand>()
            .AddCommand<StartMigrationFlowDeeplinkAction, StartMigrationFromDeeplinkCommand>());
    }
}

sealed class SetMigrationStatusCommand(UserMigrationService migration) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        if (action.userData.userMigrationStatus is not { } status) return;
        migration.SetStatus(status);
        migration.SetMigrationUser(status.kelVlUid, isNamedByServer: true);
    }
}
