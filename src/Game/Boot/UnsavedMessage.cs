namespace GinRummy.Game;

/// <summary>The server can't save what the player does.</summary>
sealed record ChangesNotSavedAction : Action;

/// <summary>
/// Tells the player as soon as nothing can be saved any more, so that they know before they leave. On a full disk, neither the settings nor
/// the server can save anything, and one message is enough for both.
/// </summary>
sealed class UnsavedMessage(
    Preferences preferences, Stage stage, SceneService scenes, LocalizationService texts, IEventStreamDispatcher events)
    : IInitializable, IDisposable, ICommand<ChangesNotSavedAction>
{
    public void Initialize()
    {
        preferences.Unsaved += Tell;
        // The former player may not have read it any more.
        if (preferences.Trouble is { } error) Tell(error);
    }

    public void Dispose() => preferences.Unsaved -= Tell;

    void Tell(Exception error)
    {
        Log.Warn($"The settings can't be saved: {error.Message}");
        stage.Post(() => Show().Forget());
    }

    public void Execute(AppState state, ChangesNotSavedAction action) => Show().Forget();

    /// <summary>Waits until the game has started, since its first scene closes before anybody could have read this.</summary>
    async Task Show()
    {
        while (scenes.currentSceneName is null or SceneNames.Boot) await stage.NextFrame();
        events.Enqueue(new ShowGenericMessageAction(GenericMessagePopupData.Read(texts, "unsaved")));
    }
}
