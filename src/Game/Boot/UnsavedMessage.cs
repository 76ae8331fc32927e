namespace GinRummy.Game;

/// <summary>Tells the player as soon as settings can no longer be saved, so that they know before they leave.</summary>
sealed class UnsavedMessage(
    Preferences preferences, Stage stage, SceneService scenes, IPopupService popups, LocalizationService texts,
    IEventStreamDispatcher events) : IInitializable, IDisposable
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

    /// <summary>Waits until no screen is loading, since a popup shown during that time would be dropped.</summary>
    async Task Show()
    {
        while (scenes.currentSceneName == null || scenes.IsInProgress() || popups.IsVisible(PopupNames.GenericMessage))
            await stage.NextFrame();
        events.Enqueue(new ShowGenericMessageAction(GenericMessagePopupData.Read(texts, "unsaved")));
    }
}
