namespace GinRummy.Framework;

/// <summary>Passes each event to its category. Before the game knows its server, events are only kept.</summary>
sealed class TrackingService(
    Lazy<TrackingCategoryMain> main, Lazy<TrackingCategoryDev> development, Lazy<TrackingCategoryAnonymous> anonymous) : ITrackingService
{
    List<Action>? waiting = [], waitingAnonymously = [];

    public void Track(string eventName, int messageVersion, Dictionary<string, object?>? parameters) =>
        Do(waiting, () => main.Value.Track(eventName, messageVersion, parameters));

    public void TrackDev(string eventName, Dictionary<string, object?>? parameters) =>
        Do(waiting, () => development.Value.Track(eventName, 1, parameters));

    public void TrackAnonymously(string eventName, Dictionary<string, object?>? parameters) =>
        Do(waitingAnonymously, () => anonymous.Value.Track(eventName, 1, parameters));

    public void Configure(TrackingConfig config) => Do(waiting, () =>
    {
        main.Value.Configure(config.main);
        development.Value.Configure(config.dev);
        anonymous.Value.Configure(config.anonymous);
    });

    public void Activate()
    {
        // The categories are created before they get any events, so that they also send those left over from the last run.
        _ = (main.Value, development.Value);
        Release(ref waiting);
        ActivateAnonymous();
    }

    public void ActivateAnonymous()
    {
        _ = anonymous.Value;
        Release(ref waitingAnonymously);
    }

    static void Do(List<Action>? waiting, Action call)
    {
        if (waiting != null) waiting.Add(call);
        else call();
    }

    static void Release(ref List<Action>? waiting)
    {
        var calls = waiting;
        waiting = null;
        calls?.ForEach(call => call());
    }
}
