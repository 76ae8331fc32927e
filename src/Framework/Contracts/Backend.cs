using System.Runtime.CompilerServices;
using System.Text.Json.Serialization;

namespace GinRummy.Framework;

/// <summary>
/// Calls the backend. Answers come on the main thread. A call that fails throws a <see cref="ResponseException"/>; cancelling gives it up.
/// </summary>
public interface IBackendService
{
    Task<IResponse> MakeRequest(Request request, CancellationToken cancellation = default);
}

/// <param name="url">A whole address, or one within the backend. "{serverUserId}" stands for the player's id.</param>
public sealed record Request(string url)
{
    public HttpMethod method = HttpMethod.Post;

    /// <summary>JSON.</summary>
    public string? body;

    /// <summary>Added to the address; without a body they are sent as a form.</summary>
    public Dictionary<string, string?>? parameters;

    public Dictionary<string, string>? headers;

    /// <summary>Repeats while the server can't be reached or is busy.</summary>
    public int retries = 2;

    /// <summary>Whether the call is the player's, and so waits until somebody is signed in.</summary>
    public bool authenticate = true;

    /// <summary>The server does only once what it is asked for under one id. None: every call has its own.</summary>
    public string? id;

    /// <summary>
    /// Whose call it is, by the id on the server. It is dropped if somebody else is signed in by now. None: that of whoever is.
    /// </summary>
    public string? player;

    /// <summary>For the whole call, signing in included.</summary>
    public TimeSpan timeout = TimeSpan.FromMinutes(5);
}

/// <summary>
/// Asks the backend questions in GraphQL. Answers come on the main thread as the server wrote them; what they say, errors included,
/// is for the caller to read. A call that fails throws a <see cref="ResponseException"/>; cancelling gives it up.
/// </summary>
public interface IGraphQlService
{
    /// <summary>A question that anybody may ask.</summary>
    Task<IResponse> MakePublicRequest(object data, CancellationToken cancellation = default);

    /// <summary>A question of the player who is signed in. They may be waiting for the answer, so there is one soon, or none.</summary>
    Task<IResponse> MakePrivateRequest(object data, CancellationToken cancellation = default);

    /// <summary>A question without variables of the player who is signed in.</summary>
    Task<IResponse> MakePrivateRequest(string query, CancellationToken cancellation = default);

    /// <param name="url">A whole address, or what follows that of the private requests.</param>
    Task<IResponse> MakeRequest(object data, string url, CancellationToken cancellation = default);

    /// <summary>
    /// Repeats the request until an answer passes the check or the strategy gives up. The caller hears of it through the check only.
    /// </summary>
    void MakePrivateRequest(object data, IRetryStrategy retryStrategy, Func<IResponse, bool> check);
}

/// <summary>The usual body of a question; requests may also be records of their own.</summary>
public sealed record GraphQlRequest(
    string query, [property: JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] object? variables = null)
{
    /// <summary>The JSON that is sent.</summary>
    public string Write() => Json.Write(this);
}

public interface IResponse
{
    string Data { get; }
}

/// <param name="StatusCode">Of the HTTP answer; 0 if there was none.</param>
public sealed class ResponseException(string message, int statusCode = 0, string? response = null) : Exception(message)
{
    public int StatusCode => statusCode;
    public string? Response => response;
}

public interface IRetryStrategy
{
    /// <summary>Counts a failed attempt.</summary>
    void Next();

    bool TryAgain();
    float GetDelayInSeconds();
}

public static class BackendErrors
{
    /// <summary>Logs a failed call: as news if the network or a busy server is to blame, else as a warning.</summary>
    /// <param name="message">With "{0}" where the error goes.</param>
    public static void Log(
        this Exception error, string message = "Response error: {0}", [CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
    {
        var expected = error is ResponseException { StatusCode: not (400 or 401 or 403 or 404 or 405 or 406 or 500 or 501) };
        Framework.Log.Add(expected ? LogLevel.Info : LogLevel.Warn, string.Format(message, error), file, line);
    }
}
