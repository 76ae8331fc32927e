namespace GinRummy.Game;

/// <summary>The last screens the player has seen, so that a feature can ask where the player came from. The way back is <see cref="SceneService"/>'s.</summary>
sealed class NavigationHistory
{
    const int MaxEntries = 10;

    readonly List<string> history = [], sceneHistory = [];

    /// <summary>Full scenes only, oldest first.</summary>
    public IReadOnlyList<string> mainSceneHistory => sceneHistory;

    /// <summary>Notes what is on top now: a scene or a popup.</summary>
    public void Add(string? entry)
    {
        if (entry != null && entry != GetLast()) Append(history, entry);
    }

    public void AddNonPopup(string? entry)
    {
        if (entry != null) Append(sceneHistory, entry);
    }

    public string GetLast() => FromEnd(history, 1);
    public string GetPrevious() => FromEnd(history, 2);
    public string GetPreviousNonPopup() => FromEnd(sceneHistory, 2);

    static void Append(List<string> list, string entry)
    {
        list.Add(entry);
        if (list.Count > MaxEntries) list.RemoveAt(0);
    }

    static string FromEnd(List<string> list, int place) => list.Count >= place ? list[^place] : "";
}
