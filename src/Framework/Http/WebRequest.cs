using System.Text;

namespace GinRummy.Framework;

/// <summary>One HTTP call; <see cref="WebRequests"/> sends it.</summary>
public sealed record WebRequest(string Url)
{
    /// <summary>GET, POST or DELETE.</summary>
    public HttpMethod Method { get; init; } = HttpMethod.Post;

    /// <summary>JSON, unless the headers say otherwise.</summary>
    public string? Body { get; init; }

    /// <summary>Added to the URL; a POST or DELETE without a body sends them as a form.</summary>
    public IReadOnlyDictionary<string, string?>? Parameters { get; init; }

    public IReadOnlyDictionary<string, string>? Headers { get; init; }

    /// <summary>The MD5 hash that the answer must have, in lowercase hexadecimal digits.</summary>
    public string? Md5Checksum { get; init; }

    /// <summary>
    /// Whether other machines may be reached without encryption. Anybody on the way can read the request and forge the answer.
    /// </summary>
    public bool MayBeUnencrypted { get; init; }

    /// <summary>For the whole call, including all retries and pauses.</summary>
    public TimeSpan Timeout { get; init; } = TimeSpan.FromMinutes(5);

    /// <summary>The number of retries after the first attempt.</summary>
    public int MaxRetries { get; init; } = 10;
}

/// <summary>How a call ended.</summary>
/// <param name="Success">The server answered, and not with an error.</param>
/// <param name="StatusCode">0 without an answer.</param>
/// <param name="ChecksumPassed">The answer matches the expected checksum. For a file that arrived damaged, only this is false.</param>
public sealed record WebResponse(bool Success, int StatusCode, byte[]? Data, bool ChecksumPassed, string? ErrorMessage = null)
{
    public string? Text => Data == null ? null : new StreamReader(new MemoryStream(Data), Encoding.UTF8).ReadToEnd();
    public bool IsUnauthorized => StatusCode == 401;
}
