namespace GinRummy.Game;

partial class SceneNames
{
    public const string Settings = "Settings";
}

sealed record SettingsButtonClickedAction : Action;

/// <summary>The button that opens the settings also leads back from there.</summary>
sealed class OpenSettingsCommand(SceneService scenes, ITrackingService tracking, IEventStreamDispatcher events) : ICommand<SettingsButtonClickedAction>
{
    public void Execute(AppState state, SettingsButtonClickedAction action)
    {
        if (state.currentScene == SceneNames.Settings)
        {
            events.Enqueue(new BackButtonAction());
            return;
        }
        tracking.Track("Open_Settings", 1, new() { ["ingame_settings"] = false });
        scenes.Open(SceneNames.Settings, addToHistory: state.currentScene != SceneNames.Challenges);
    }
}
