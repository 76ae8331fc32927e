namespace GinRummy.Game;

/// <summary>
/// Where the player has been lately: a feature can ask which screen led to it. Going back is handled by <see cref="SceneService"/>.
/// </summary>
sealed class NavigationHistory
{
    const int MaxEntries = 10;

    readonly CircularQueue<string> history = new(MaxEntries), sceneHistory = new(MaxEntries);

    /// <summary>The last scenes without popups, oldest first.</summary>
    public IEnumerable<string> mainSceneHistory => sceneHistory;

    /// <summary>Records the scene or popup that is now on top.</summary>
    public void Add(string? entry)
    {
        if (entry != null && entry != GetLast()) history.Enqueue(entry);
    }

    public void AddNonPopup(string? entry)
    {
        if (entry != null) sceneHistory.Enqueue(entry);
    }

    public string GetLast() => FromEnd(history, 1);
    public string GetPrevious() => FromEnd(history, 2);
    public string GetPreviousNonPopup() => FromEnd(sceneHistory, 2);

    static string FromEnd(CircularQueue<string> entries, int place) => entries.Reverse().ElementAtOrDefault(place - 1) ?? "";
}
