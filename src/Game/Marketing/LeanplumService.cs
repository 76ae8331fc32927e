namespace GinRummy.Game;

/// <summary>Tells the people who write messages to players what those players do.</summary>
sealed class LeanplumService(RunTimeConfigService settings, ILocalStorage storage)
{
    readonly LoggedService line = new("Leanplum");
    readonly Dictionary<string, Queue<LeanplumEvent>> eventStore = [];

    sealed record LeanplumEvent(string eventType, Dictionary<string, object?>? parameters);

    public void Start() => line.Start(settings.CurrentConfig.leanplumAppId, settings.CurrentConfig.leanplumKey);

    /// <summary>Reports an event, unless a tester has switched these reports off.</summary>
    public void Track(string eventName, Dictionary<string, object?>? parameters = null)
    {
        if (storage.Get(WorldSettings.CrmMessages)) line.Tell(eventName, parameters);
    }

    /// <summary>Keeps an event until <see cref="TrackStored"/> reports its group.</summary>
    public void StoreEvent(string group, string eventName, Dictionary<string, object?>? parameters = null)
    {
        if (!eventStore.TryGetValue(group, out var events)) eventStore.Add(group, events = new());
        events.Enqueue(new(eventName, parameters));
    }

    public void TrackStored(string group)
    {
        while (eventStore.GetValueOrDefault(group)?.TryDequeue(out var stored) == true) Track(stored.eventType, stored.parameters);
    }

    public void ClearStoredEvents(string group) => eventStore.Remove(group);

    public void SetUserId(string userId) => line.Tell("player signed in", new() { ["userId"] = userId });
    public void SetUserAttributes(Dictionary<string, object?> attributes) => line.Tell("attributes of the player", attributes);

    /// <summary>Reports a purchase without its receipt, because receipts don't belong in a log.</summary>
    public void TrackPurchase(string item, double price, string currency) =>
        line.Tell("purchase", new()
        {
            ["item"] = item,
            ["priceInMicros"] = (long)((decimal)price * 1_000_000),
            ["currency"] = currency,
        });
}

/// <summary>Events that are kept together; see <see cref="LeanplumService.StoreEvent"/>.</summary>
static class LeanplumGroup
{
    public const string WinStreakResult = "WinStreakResult", LeagueSeasonEnd = "LeagueSeasonEnd";
}
