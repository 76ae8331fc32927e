namespace GinRummy.Game;

/// <summary>Reports which explanations are read.</summary>
abstract class TrackInfoCommand(ITrackingService tracking, string feature) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => tracking.Track("Open_Info", 1, new() { ["feature"] = feature });
}
