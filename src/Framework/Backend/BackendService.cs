using System.Threading.Channels;
using R3;

namespace GinRummy.Framework;

/// <summary>Where the backend is. The other two addresses are within the first.</summary>
public sealed record BackendConfig(string BaseUrl, string GraphQlPrivateUrl, string GraphQlPublicUrl);

/// <summary>
/// Sends calls on behalf of the player, or of this device if a call needs no player. When the server refuses the player's token, the call
/// is repeated with a new one, and the caller doesn't notice.
/// </summary>
sealed class BackendService(
    Lazy<BackendConfig> config, Lazy<IAuthenticationService> authentication, WebRequests web, Device device, Stage stage) : IBackendService
{
    /// <summary>How many refused tokens are replaced in one call.</summary>
    const int MaxRenewals = 3;

    public async Task<IResponse> MakeRequest(Request request, CancellationToken cancellation = default)
    {
        using var end = new CancellationTokenSource(request.timeout, stage.Time);
        using var either = CancellationTokenSource.CreateLinkedTokenSource(end.Token, cancellation);
        try { return await Ask(request, either.Token); }
        catch (OperationCanceledException) when (end.IsCancellationRequested && !cancellation.IsCancellationRequested)
        {
            throw new ResponseException("No answer in time");
        }
    }

    async Task<IResponse> Ask(Request request, CancellationToken cancellation)
    {
        // All attempts carry the same id, so that the server carries out the request only once.
        var id = request.id ?? Guid.NewGuid().ToString();
        if (!request.authenticate) return Read(await Send(request, id, null, cancellation));
        var loans = Channel.CreateUnbounded<IAuthentication>();
        using var subscription = authentication.Value.Authenticate().Subscribe(loan => loans.Writer.TryWrite(loan));
        for (var renewals = 0; ; renewals++)
        {
            var loan = await loans.Reader.ReadAsync(cancellation);
            if (request.player is { } player && player != loan.Token.ServerUserId)
                throw new OperationCanceledException("Another player has signed in");
            var refusal = loan.WhenRejected;
            var response = await Send(request, id, loan.Token, cancellation);
            if (!response.IsUnauthorized)
            {
                loan.SetCompleted();
                return Read(response);
            }
            // Another call may already have reported the same token.
            if (!refusal.IsCompleted) loan.SetRejected();
            // Nobody has decided about the request itself, so it counts as unanswered.
            if (renewals == MaxRenewals) throw new ResponseException("Not authenticated");
            (await refusal).Retry();
        }
    }

    Task<WebResponse> Send(Request request, string id, IToken? token, CancellationToken cancellation)
    {
        var url = request.url.Replace("{serverUserId}", token?.ServerUserId);
        var parameters = new Dictionary<string, string?>(request.parameters ?? []);
        parameters.TryAdd("guest_id", device.Id);
        var headers = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase) { ["X-Request-ID"] = id };
        if (token == null) headers["X-Device-ID"] = device.Id;
        else headers["Authorization"] = $"{token.Authorization} {token.Data}";
        foreach (var (name, value) in request.headers ?? []) headers[name] = value;
        return web.Send(new(url.StartsWith("http", StringComparison.Ordinal) ? url : config.Value.BaseUrl + url)
        {
            Method = request.method,
            Body = request.body,
            Parameters = parameters,
            Headers = headers,
            MaxRetries = request.retries,
        }, cancellation);
    }

    internal static IResponse Read(WebResponse response) => response.Success
        ? new Response(response.Text!)
        : throw new ResponseException(response.ErrorMessage!, response.StatusCode, response.Text);

    sealed record Response(string Data) : IResponse;
}
