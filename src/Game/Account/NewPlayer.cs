namespace GinRummy.Game;

/// <summary>
/// Somebody else is signed in than before: on another device the player was deleted, or an account was linked at last. All that the game
/// knows is the former player's, so it starts anew.
/// </summary>
sealed class StartForNewPlayerCommand(Lazy<DeletePlayerAccountProcess> deletion, SceneService scenes, Stage stage)
    : ICommand<NewUserIdAction>
{
    public void Execute(AppState state, NewUserIdAction action)
    {
        if (state.userProfile?.serverUserId is not { } former || action.userId == null || action.userId == former) return;
        // A deletion, the loading screen and the login with Facebook lead to a new start by themselves.
        if (!deletion.Value.IsUnderWay && state.currentScene is not (SceneNames.Boot or SceneNames.FacebookLogin)) Start().Forget();
    }

    async Task Start()
    {
        while (scenes.IsBusy) await stage.NextFrame();
        scenes.Open(SceneNames.Boot, addToHistory: false);
    }
}
