namespace GinRummy.Game;

/// <summary>The popup behind an "i", which explains a feature.</summary>
/// <param name="feature">What reports call it: they say which explanations are read.</param>
abstract class InfoPopup<TView>(string feature) : PopupScreen<TView> where TView : class
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, TrackInfoCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();

    protected override void Install(Bindings bindings) => bindings.Instance(new ExplainedFeature(feature));
}

sealed record ExplainedFeature(string Name);

sealed class TrackInfoCommand(ExplainedFeature feature, ITrackingService tracking) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => tracking.Track("Open_Info", 1, new() { ["feature"] = feature.Name });
}
