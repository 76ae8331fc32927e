namespace GinRummy.Game;

/// <summary>
/// A different player has been signed in: the old one was deleted on another device, or an account was finally linked. Everything the game
/// knows is about the old player, so it restarts.
/// </summary>
sealed class StartForNewPlayerCommand(Lazy<DeletePlayerAccountProcess> deletion, SceneService scenes, Stage stage)
    : ICommand<NewUserIdAction>
{
    public void Execute(AppState state, NewUserIdAction action)
    {
        if (!state.IsSwitch(action)) return;
        // Deleting the account, the loading screen and the Facebook login restart the game by themselves.
        if (!deletion.Value.IsUnderWay && state.currentScene is not (SceneNames.Boot or SceneNames.FacebookLogin)) Start().Forget();
    }

    async Task Start()
    {
        while (scenes.IsBusy) await stage.NextFrame();
        scenes.Open(SceneNames.Boot, addToHistory: false);
    }
}

partial struct AppState
{
    /// <summary>Whether somebody else was playing until now.</summary>
    public readonly bool IsSwitch(NewUserIdAction action) =>
        userProfile?.serverUserId is { } former && action.userId is { } next && next != former;
}

/// <summary>Forgets what would be mistaken for the new player's, since their document doesn't replace it.</summary>
sealed class ForgetPlayerReducer : IReducer<NewUserIdAction>
{
    public AppState Reduce(AppState state, NewUserIdAction action) => !state.IsSwitch(action) ? state : state with
    {
        prCampaignRewards = null,
        sessionPRCampaigns = null,
        leaguePositionInLastSession = 0,
        leagueSeen = default,
        openFeatures = null,
        temporaryUserFlags = default,
        activeBoosters = null,
    };
}
