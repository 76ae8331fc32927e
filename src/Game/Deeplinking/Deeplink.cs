using System.Text.RegularExpressions;
using System.Web;

namespace GinRummy.Game;

/// <summary>
/// A link into the game, such as com.velloran.cardgame://?goto=shop&amp;section=SHOP_GEMS. Only the words after the question mark count;
/// "goto", "open" and "action" say what to do, the others say more about it.
/// </summary>
/// <param name="isFromOutside">Anybody may have written it. It can show the player things, but not buy them.</param>
sealed record ParsedDeeplink(string originalLink, Dictionary<string, string> arguments, bool isFromOutside)
{
    /// <summary>The value that the link gives a word; null: the word isn't in the link.</summary>
    public string? this[string word] => arguments.GetValueOrDefault(word);

    /// <summary>The link also asks for an explanation of the place that it leads to.</summary>
    public bool OpensInfo => this["action"] == "openInfo";

    /// <summary>
    /// The link in a form that is safe to log. With a player's id from the other game, anybody could take over that player. The id of a
    /// friend who has sent an invitation is no secret. If a <see cref="WrappedLink"/> is damaged, all that it wraps is hidden.
    /// </summary>
    public static string Veil(string link) => link.Contains("action=referral", StringComparison.OrdinalIgnoreCase)
        ? link : Regex.Replace(link, "(?<=userid=|referrer=)[^&]+", "…");

    /// <returns>Null if the link asks for nothing.</returns>
    /// <exception cref="FormatException">The text isn't a link, or gives a word twice.</exception>
    public static ParsedDeeplink? Parse(string link, bool isFromOutside)
    {
        if (!Uri.TryCreate(link, UriKind.Absolute, out var uri)) throw new FormatException("it isn't a URL");
        if (string.IsNullOrWhiteSpace(uri.Query) || uri.Query == "?") return null;

        var (arguments, seen) = (new Dictionary<string, string>(), new HashSet<string>());
        foreach (var pair in uri.Query[1..].Split('&'))
        {
            var parts = pair.Split('=');
            if (!seen.Add(parts[0])) throw new FormatException($"it contains \"{parts[0]}\" twice");
            if (parts.Length > 1) arguments.Add(parts[0], HttpUtility.UrlDecode(parts[1]));
        }
        // A link that names a campaign doesn't need an "action" as well.
        if (seen.Contains("campaign")) arguments["action"] = "campaign";
        return new(link, arguments, isFromOutside);
    }
}
