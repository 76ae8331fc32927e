namespace GinRummy.Game;

/// <summary>
/// The game was opened by a link for players of our other card game. This action comes before the game can follow the link.
/// </summary>
/// <param name="userId">The player's code from the other game, the link's argument "userid".</param>
sealed record MigrationDeeplinkReceivedAction(string? userId) : Action;

/// <summary>The link for players of our other game leads to the move now.</summary>
sealed record StartMigrationFlowDeeplinkAction : Action;

/// <summary>Remembers who the player is in our other game, unless they have already moved or aren't allowed to.</summary>
sealed class RegisterUserMigrationCommand(UserMigrationService migration, ITrackingService tracking)
    : ICommand<MigrationDeeplinkReceivedAction>
{
    public void Execute(AppState state, MigrationDeeplinkReceivedAction action)
    {
        if (migration.IsStatusKnown && !migration.IsPossible || action.userId == null) return;
        tracking.Track("Migration_Deeplink", 1);
        migration.SetUser(action.userId);
    }
}

/// <summary>Leads from a menu to the move. While the game starts, the start itself leads there.</summary>
sealed class StartMigrationFromDeeplinkCommand(SceneService scenes, UserMigrationService migration, ITrackingService tracking)
    : ICommand<StartMigrationFlowDeeplinkAction>
{
    static readonly string[] From =
    [
        SceneNames.Missions, SceneNames.Shop, SceneNames.Home, SceneNames.Leagues, SceneNames.TableSelection, SceneNames.Result,
        SceneNames.Inventory, SceneNames.Challenges, SceneNames.Social,
    ];

    public void Execute(AppState state, StartMigrationFlowDeeplinkAction action)
    {
        var scene = scenes.currentSceneName;
        tracking.Track("QA_Received_Migration_Deeplink", 1, new() { ["currentScene"] = scene });
        if (migration.userId != null && migration.IsPossible && From.Contains(scene))
            scenes.Open(SceneNames.PlayerMigration, addToHistory: false);
    }
}

/// <summary>Forgets the link once the move is open, so that it doesn't lead there again when the player comes home.</summary>
sealed class MigrationLinkFollowedReducer : IReducer<UpdateCurrentSceneAction>
{
    public AppState Reduce(AppState state, UpdateCurrentSceneAction action) =>
        action.scene == SceneNames.PlayerMigration
            && state.pushDeeplink?.Contains("action=migration", StringComparison.OrdinalIgnoreCase) == true
            ? state with { pushDeeplink = null } : state;
}
