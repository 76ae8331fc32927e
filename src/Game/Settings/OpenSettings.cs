namespace GinRummy.Game;

partial class SceneNames
{
    public const string Settings = "Settings";
}

sealed record SettingsButtonClickedAction : Action;

sealed class OpenSettingsCommand(SceneService scenes, ITrackingService tracking) : ICommand<SettingsButtonClickedAction>
{
    public void Execute(AppState state, SettingsButtonClickedAction action)
    {
        tracking.Track("Open_Settings", 1, new() { ["ingame_settings"] = false });
        scenes.Open(SceneNames.Settings, addToHistory: state.currentScene != SceneNames.Challenges);
    }
}
