using System.Runtime.CompilerServices;
using System.Text.Json.Serialization;

namespace GinRummy.Framework;

/// <summary>
/// Calls the backend. Answers arrive on the main thread. A call that fails throws a <see cref="ResponseException"/>. Calls can be
/// cancelled.
/// </summary>
public interface IBackendService
{
    Task<IResponse> MakeRequest(Request request, CancellationToken cancellation = default);
}

/// <param name="url">A full address, or a path within the backend. "{serverUserId}" stands for the player's id.</param>
public sealed record Request(string url)
{
    public HttpMethod method = HttpMethod.Post;

    /// <summary>JSON.</summary>
    public string? body;

    /// <summary>Added to the address; without a body they are sent as a form.</summary>
    public Dictionary<string, string?>? parameters;

    public Dictionary<string, string>? headers;

    /// <summary>How often to try again if the server can't be reached or is busy.</summary>
    public int retries = 2;

    /// <summary>Whether the call is made on behalf of the player, and so waits until somebody is signed in.</summary>
    public bool authenticate = true;

    /// <summary>Tells the server which requests are the same. If null, every call gets its own id.</summary>
    public string? id;

    /// <summary>
    /// The server's id of the player who makes the call. It is dropped if somebody else has signed in since. If null, it is made for
    /// whoever is signed in.
    /// </summary>
    public string? player;

    /// <summary>For the whole call, signing in included.</summary>
    public TimeSpan timeout = TimeSpan.FromMinutes(5);
}

/// <summary>
/// Sends GraphQL queries to the backend. Answers arrive on the main thread as the server wrote them; it is up to the caller to read them,
/// errors included. A call that fails throws a <see cref="ResponseException"/>. Calls can be cancelled.
/// </summary>
public interface IGraphQlService
{
    /// <summary>A query that needs no player.</summary>
    Task<IResponse> MakePublicRequest(object data, CancellationToken cancellation = default);

    /// <summary>
    /// A query on behalf of the player who is signed in. They may be waiting for the answer, so the call fails if it takes long.
    /// </summary>
    Task<IResponse> MakePrivateRequest(object data, CancellationToken cancellation = default);

    /// <summary>A query without variables, on behalf of the player who is signed in.</summary>
    Task<IResponse> MakePrivateRequest(string query, CancellationToken cancellation = default);

    /// <param name="url">A full address, or a path that is added to the address of private requests.</param>
    Task<IResponse> MakeRequest(object data, string url, CancellationToken cancellation = default);

    /// <summary>
    /// Repeats the request until an answer passes the check or the strategy gives up. The caller only learns of answers through the check.
    /// </summary>
    void MakePrivateRequest(object data, IRetryStrategy retryStrategy, Func<IResponse, bool> check);
}

/// <summary>The usual body of a query; a request may also be a record of its own.</summary>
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

/// <param name="statusCode">Of the HTTP answer; 0 if there was none.</param>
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
    /// <summary>Logs a failed call: as information if the network or a busy server is to blame, else as a warning.</summary>
    /// <param name="message">With "{0}" where the error goes.</param>
    public static void Log(
        this Exception error, string message = "Response error: {0}", [CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
    {
        var expected = error is ResponseException { StatusCode: not (400 or 401 or 403 or 404 or 405 or 406 or 500 or 501) };
        Framework.Log.Add(expected ? LogLevel.Info : LogLevel.Warn, string.Format(message, error), file, line);
    }
}
