namespace GinRummy.Game;

/// <summary>A link brings a player of our other game along: "userid". This is known even before the game can follow the link.</summary>
sealed record MigrationDeeplinkReceivedAction(Dictionary<string, string> arguments) : Action;

/// <summary>The link is followed.</summary>
sealed record StartMigrationFlowDeeplinkAction(Dictionary<string, string> arguments) : Action;

partial struct AppState
{
    /// <summary>What the link said.</summary>
    public Dictionary<string, string>? migrationArguments;
}

sealed class MigrationLinkReducer : IReducer<MigrationDeeplinkReceivedAction>
{
    public AppState Reduce(AppState state, MigrationDeeplinkReceivedAction action) => state with { migrationArguments = action.arguments };
}

/// <summary>Who has moved already, or may not, brings nobody along.</summary>
sealed class RegisterUserMigrationCommand(UserMigrationService migration, ITrackingService tracking) : ICommand<MigrationDeeplinkReceivedAction>
{
    public void Execute(AppState state, MigrationDeeplinkReceivedAction action)
    {
        if (migration.IsStatusKnown && !migration.IsMigrationPossible() || !action.arguments.TryGetValue("userid", out var id)) return;
        tracking.Track("Migration_Deeplink", 1, new() { ["kelUserId"] = id });
        migration.SetMigrationUser(id);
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
        if (migration.migrationUserId != null && migration.IsMigrationPossible() && from.Contains(scene)) scenes.Open(SceneNames.PlayerMigration, addToHistory: false);
    }
}
