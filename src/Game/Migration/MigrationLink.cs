namespace GinRummy.Game;

/// <summary>A link brings a player of our other game along. This is known even before the game can follow it.</summary>
/// <param name="userId">The code that its owner got there: "userid".</param>
sealed record MigrationDeeplinkReceivedAction(string? userId) : Action;

/// <summary>The link is followed.</summary>
sealed record StartMigrationFlowDeeplinkAction : Action;

/// <summary>Who has moved already, or may not, brings nobody along.</summary>
sealed class RegisterUserMigrationCommand(UserMigrationService migration, ITrackingService tracking) : ICommand<MigrationDeeplinkReceivedAction>
{
    public void Execute(AppState state, MigrationDeeplinkReceivedAction action)
    {
        if (migration.IsStatusKnown && !migration.IsPossible || action.userId == null) return;
        tracking.Track("Migration_Deeplink", 1);
        migration.SetUser(action.userId);
    }
}

/// <summary>While the game starts, the start itself leads there.</summary>
sealed class StartMigrationFromDeeplinkCommand(SceneService scenes, UserMigrationService migration, ITrackingService tracking)
    : ICommand<StartMigrationFlowDeeplinkAction>
{
    static readonly string[] from =
    [
        SceneNames.Missions, SceneNames.Shop, SceneNames.Home, SceneNames.Leagues, SceneNames.TableSelection, SceneNames.Result, SceneNames.Inventory,
        SceneNames.Challenges, SceneNames.Social,
    ];

    public void Execute(AppState state, StartMigrationFlowDeeplinkAction action)
    {
        var scene = scenes.currentSceneName;
        tracking.Track("QA_Received_Migration_Deeplink", 1, new() { ["currentScene"] = scene });
        if (migration.userId != null && migration.IsPossible && from.Contains(scene)) scenes.Open(SceneNames.PlayerMigration, addToHistory: false);
    }
}

/// <summary>Whom the start has led there isn't led there again when he comes home.</summary>
sealed class MigrationLinkFollowedReducer : IReducer<UpdateCurrentSceneAction>
{
    public AppState Reduce(AppState state, UpdateCurrentSceneAction action) =>
        action.scene == SceneNames.PlayerMigration && state.pushDeeplink?.Contains("action=migration", StringComparison.OrdinalIgnoreCase) == true
            ? state with { pushDeeplink = null } : state;
}
