namespace GinRummy.Game;

partial class SceneNames
{
    public const string Settings = "Settings";
}

sealed record SettingsButtonClickedAction : Action, ISingleAction;

/// <summary>The button on the top bar that leads to the settings.</summary>
sealed class SettingsButton(IEventStreamDispatcher events) : ITopBarItem
{
    public void Join(TopMenuBarView bar, DispatcherConfig screen)
    {
        bar.Place.AddIconButton("Settings").Size(46, 46).At(Corner.Right, -14)
            .OnClick(() => events.Enqueue(new SettingsButtonClickedAction()));
        screen.AddCommand<SettingsButtonClickedAction, OpenSettingsCommand>();
    }
}

/// <summary>The button that opens the settings also leads back from there.</summary>
sealed class OpenSettingsCommand(SceneService scenes, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<SettingsButtonClickedAction>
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
