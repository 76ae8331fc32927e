using System.Web;

namespace GinRummy.Framework;

public static class UrlUtil
{
    /// <summary>The URL with the parameters added to its query.</summary>
    public static string MakeUrl(string url, IReadOnlyDictionary<string, string?>? parameters)
    {
        var query = MakeQueryString(parameters);
        return url == "" || query == "" ? url : $"{url}{(url.Contains('?') ? '&' : '?')}{query}";
    }

    /// <summary>Leaves out parameters without a name; one without a value is sent empty.</summary>
    public static string MakeQueryString(IReadOnlyDictionary<string, string?>? parameters) => string.Join('&',
        from parameter in parameters ?? new Dictionary<string, string?>()
        where !string.IsNullOrWhiteSpace(parameter.Key)
        select $"{HttpUtility.UrlEncode(parameter.Key.Trim())}={HttpUtility.UrlEncode(parameter.Value?.Trim())}");

    public static string Combine(params string[] parts) => string.Join('/', parts.Select(part => part.Trim('/')));

    /// <summary>An address without a scheme is reached over HTTPS.</summary>
    public static string AddSchema(string url) =>
        url.StartsWith("https://", StringComparison.Ordinal) || url.StartsWith("http://", StringComparison.Ordinal)
            ? url : "https://" + url;
}
