namespace GinRummy.Game;

/// <summary>
/// The desk where players get help. Nobody sits there in this version: what it would be told stands in the log, and the player
/// reads the answers on the web.
/// </summary>
sealed class HelpshiftService(Browser browser)
{
    readonly LoggedService desk = new("Helpshift");
    readonly List<string> tags = [];

    /// <summary>What the desk shall know about the player and their question. It remembers all until the game ends.</summary>
    public void AddTags(params IEnumerable<string> more)
    {
        var count = tags.Count;
        tags.AddRange(more.Distinct().Except(tags).ToArray());
        if (tags.Count > count) desk.Tell("knows", new() { ["tags"] = string.Join(" + ", tags) });
    }

    public void Login(UserProfile? player) =>
        desk.Tell("knows the player", new() { ["name"] = player?.name, ["userId"] = player?.serverUserId });

    /// <param name="what">A page, or a talk with somebody.</param>
    public void Open(string what, string? page)
    {
        desk.Tell("opens " + what);
        browser.Open(page);
    }
}
