using System.Text;
using System.Web;

namespace GinRummy.Game;

/// <summary>
/// A web page that wraps a link into the game, so that it also works for somebody who has yet to install it. Players bring friends along with
/// it.
/// </summary>
static class WrappedLink
{
    const string Path = "/media/applink";

    /// <param name="words">What the link asks for.</param>
    public static string Make(string host, string words) =>
        $"https://{host}{Path}?referrer={HttpUtility.UrlEncode(Convert.ToBase64String(Encoding.UTF8.GetBytes(words)))}";

    /// <summary>The link into the game that a page of our web site wraps, if there is one; otherwise the link itself.</summary>
    public static string Unwrap(string link)
    {
        if (!Uri.TryCreate(link, UriKind.Absolute, out var page) || page.Scheme is not ("http" or "https")) return link;
        if (HttpUtility.ParseQueryString(page.Query)["referrer"] is not { } wrapped) return link;
        try
        {
            var words = Encoding.UTF8.GetString(Convert.FromBase64String(wrapped));
            // Other pages name their visitors' origin in this way, and "facebook" can be decoded, too.
            return words.Contains('=') ? $"com.velloran.cardgame://{page.Authority}{Path}?{words}" : link;
        }
        catch (FormatException) { return link; }
    }
}
