namespace GinRummy.Game;

/// <summary>Moves players from our other card game to this one.</summary>
static class MigrationInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<UserMigrationService>();
        bindings.Single<MigrationProcess>();
        bindings.Screen<MigrationScene>(SceneNames.PlayerMigration, SceneKind.OpensByName);
        bindings.Single(game => new SceneWhenDue(SceneNames.PlayerMigration, _ => game.Resolve<UserMigrationService>().IsDue));
        bindings.Link("action=migration", _ => new StartMigrationFlowDeeplinkAction(),
            heard: link => new MigrationDeeplinkReceivedAction(link["userid"]));
        bindings.Map(app => app
            .AddCommand<UserDataReadyAction, SetMigrationStatusCommand>()
            .AddCommand<MigrationDeeplinkReceivedAction, RegisterUserMigrationCommand>()
            .AddReducer<UpdateCurrentSceneAction, MigrationLinkFollowedReducer>()
            .AddCommand<StartMigrationFlowDeeplinkAction, StartMigrationFromDeeplinkCommand>());
    }
}

sealed class SetMigrationStatusCommand(UserMigrationService migration) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        if (action.userData.userMigrationStatus is not { } status) return;
        migration.SetStatus(status);
        migration.SetUser(status.kelVlUid, isNamedByServer: true);
    }
}
