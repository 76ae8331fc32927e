namespace GinRummy.Game;

/// <summary>
/// Customer service. This version of the game isn't connected to it: what it would be told is written to the
/// log, and players find their answers on the web.
/// </summary>
sealed class HelpshiftService(Browser browser)
{
    readonly LoggedService desk = new("Helpshift");
    readonly List<string> tags = [];

    /// <summary>Adds what customer service should know about the player and their question. It is kept while they play.</summary>
    public void AddTags(params IEnumerable<string> more)
    {
        var count = tags.Count;
        tags.AddRange(more.Distinct().Except(tags).ToArray());
        if (tags.Count > count) desk.Tell($"tags {string.Join(" + ", tags)}");
    }

    public void Login(UserProfile? player) =>
        desk.Tell("player signed in", new() { ["name"] = player?.name, ["userId"] = player?.serverUserId });

    /// <param name="what">A page, or a conversation.</param>
    public void Open(string what, string? page)
    {
        desk.Tell("opened " + what);
        browser.Open(page);
    }
}
