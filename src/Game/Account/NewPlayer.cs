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
        if (state.userProfile?.serverUserId is not { } former || action.userId == null || action.userId == former) return;
        // Deleting the account, the loading screen and the Facebook login restart the game by themselves.
        if (!deletion.Value.IsUnderWay && state.currentScene is not (SceneNames.Boot or SceneNames.FacebookLogin)) Start().Forget();
    }

    async Task Start()
    {
        while (scenes.IsBusy) await stage.NextFrame();
        scenes.Open(SceneNames.Boot, addToHistory: false);
    }
}
