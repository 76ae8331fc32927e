using System.Text.Json;
using System.Text.Json.Nodes;

namespace GinRummy.Framework;

/// <summary>
/// The events of a category that the server doesn't have yet, oldest first. They are numbered, and no number is reused, so that the server
/// can tell which are missing and which arrive twice.
/// </summary>
sealed class TrackingStorage
{
    const string EventIdKey = "client_event_id";

    readonly IPreferenceStore? preferences;
    readonly string eventsKey, nextIdKey;
    readonly List<JsonObject> events = [];
    int nextEventId;

    /// <param name="preferences">Where the events are kept when the program ends; null if they aren't.</param>
    /// <param name="category">Part of the keys.</param>
    public TrackingStorage(IPreferenceStore? preferences = null, string category = "")
    {
        this.preferences = preferences;
        (eventsKey, nextIdKey) = ($"Pending{category}TrackingEvents", $"Next{category}TrackingEventId");
        if (preferences == null) return;
        nextEventId = preferences.GetInt(nextIdKey);
        if (preferences.HasKey(eventsKey)) Load(preferences.GetString(eventsKey));
    }

    public int Count => events.Count;

    public void Add(JsonObject record)
    {
        record[EventIdKey] = nextEventId++;
        events.Add(record);
    }

    /// <summary>Uses up the number of an event that is dropped.</summary>
    public void WasteEventId() => nextEventId++;

    public JsonObject[] First(int count) => [.. events.Take(count)];
    public void Remove(JsonObject[] batch) => events.RemoveAll(batch.Contains);

    public void Save()
    {
        if (preferences == null) return;
        if (events.Count > 0) preferences.SetString(eventsKey, JsonSerializer.Serialize(events));
        else preferences.DeleteKey(eventsKey);
        preferences.SetInt(nextIdKey, nextEventId);
        preferences.Save();
    }

    void Load(string text)
    {
        // All are read before any is added, since a damaged one makes the others doubtful too.
        try { events.AddRange([.. JsonNode.Parse(text)!.AsArray().Select(record => record!.DeepClone().AsObject())]); }
        catch (Exception error) when (error is JsonException or InvalidOperationException or NullReferenceException)
        {
            Log.Warn($"Storage read error: {error.Message} ({eventsKey})");
            return;
        }
        // The next number may have been lost, and so may those of the events.
        foreach (var record in events)
            if (IdOf(record) is { } id) nextEventId = Math.Max(nextEventId, id + 1);
        foreach (var record in events)
            if (IdOf(record) == null) record[EventIdKey] = nextEventId++;
    }

    static int? IdOf(JsonObject record) => record[EventIdKey] is JsonValue value && value.TryGetValue(out int id) ? id : null;
}
