using System.Buffers;
using System.Net;
using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Framework;

/// <summary>
/// Sends HTTP requests, and retries them after growing pauses if the server can't be reached, is busy, or sends a damaged file.
/// </summary>
/// <param name="handler">Carries the requests instead of the network.</param>
public sealed class WebRequests(HttpMessageHandler? handler = null, TimeProvider? time = null) : IDisposable
{
    const int MaxRedirections = 5, MaxAnswer = 64 << 20, MinRoom = 4 << 10;

    static readonly TimeSpan MinRequestTimeout = TimeSpan.FromSeconds(2);

    /// <summary>
    /// A connection can be dead without any error, so it counts as dead when nothing arrives for this long. The attempt is then given up,
    /// unless it is the last one: the server may merely be slow.
    /// </summary>
    static readonly TimeSpan MaxSilence = TimeSpan.FromSeconds(10);

    readonly TimeProvider time = time ?? TimeProvider.System;
    HttpClient client = MakeClient(handler);

    /// <summary>Sockets use the same handler as requests.</summary>
    internal HttpMessageHandler? Carrier => handler;

    /// <summary>Failures are reported in the response. Only a cancelled call throws.</summary>
    public async Task<WebResponse> Send(WebRequest request, CancellationToken cancellation = default)
    {
        var left = request.Timeout;
        var pauses = new RequestDelay(minDelay: 1, maxDelay: 8, delayIncrement: 2);
        for (var retries = request.MaxRetries; ; retries--)
        {
            var start = time.GetTimestamp();
            var (response, isRetryable) = await Attempt(request, left, isLast: retries <= 0, cancellation);
            var pause = TimeSpan.FromSeconds(pauses.Delay());
            left -= time.GetElapsedTime(start) + pause;
            if (!isRetryable || retries <= 0 || left < MinRequestTimeout) return response;
            await Task.Delay(pause, time, cancellation);
        }
    }

    async Task<(WebResponse Response, bool IsRetryable)> Attempt(
        WebRequest request, TimeSpan limit, bool isLast, CancellationToken cancellation, int redirections = 0)
    {
        HttpRequestMessage message;
        try { message = MakeMessage(request); }
        catch (Exception error)
        {
            Log.Error(error.ToString());
            return (new(false, 0, null, false, error.Message), false);
        }
        using var _ = message;
        using var timeout = new CancellationTokenSource(limit, time);
        using var silent = new CancellationTokenSource(MaxSilence, time);
        using var either =
            CancellationTokenSource.CreateLinkedTokenSource(timeout.Token, isLast ? default : silent.Token, cancellation);
        var used = client;
        // When one connection is dead, those that are idle probably are too.
        using var leaving = silent.Token.Register(() => { if (client == used) LeaveConnections(); });
        try
        {
            using var answer = await used.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, either.Token).ConfigureAwait(false);
            var data = await Read(answer.Content, () => silent.CancelAfter(MaxSilence), either.Token).ConfigureAwait(false);
            var status = (int)answer.StatusCode;
            // Redirections are followed only without headers, since those could tell another server about the player.
            var mayFollow = request is { Method.Method: "GET", Headers: null } && redirections < MaxRedirections;
            if (status is >= 300 and < 400 && mayFollow && answer.Headers.Location is { } location
                && Uri.TryCreate(message.RequestUri, location, out var target) && !IsLured(message.RequestUri!, target))
            {
                var next = request with { Url = target.AbsoluteUri, Parameters = null };
                return await Attempt(next, limit, isLast, cancellation, redirections + 1).ConfigureAwait(false);
            }
            if (status >= 300)
            {
                var text = await Describe($"{answer.ReasonPhrase} ({status}/HttpError)", message).ConfigureAwait(false);
                return (new(false, status, data, false, text), IsRetryable(answer.StatusCode));
            }
            if (request.Md5Checksum == null || request.Md5Checksum == Convert.ToHexStringLower(MD5.HashData(data)))
                return (new(true, status, data, true), false);
            return (new(true, status, data, false, await Describe("Error invalid file", message).ConfigureAwait(false)), true);
        }
        catch (Exception error)
            when (error is HttpRequestException or IOException or OperationCanceledException && !cancellation.IsCancellationRequested)
        {
            var reason = either.IsCancellationRequested ? "Request timeout" : error.Message;
            var isTooLong = error is HttpRequestException { HttpRequestError: HttpRequestError.ConfigurationLimitExceeded };
            var text = await Describe($"{reason} (0/NetworkError)", message).ConfigureAwait(false);
            return (new(false, 0, null, false, text), !isTooLong);
        }
    }

    /// <summary>A picture from somewhere else mustn't make the game call a service on this machine.</summary>
    static bool IsLured(Uri from, Uri to) => to.IsLoopback && !from.IsLoopback;

    static HttpClient MakeClient(HttpMessageHandler? handler) =>
        new(handler ?? new SocketsHttpHandler { UseCookies = false, AllowAutoRedirect = false, Proxy = new OuterProxy() })
        {
            Timeout = Timeout.InfiniteTimeSpan,
        };

    /// <summary>From now on requests use new connections. Those already on their way go on.</summary>
    public void LeaveConnections() => client = MakeClient(handler);

    /// <param name="heard">Called whenever something has arrived.</param>
    static async Task<byte[]> Read(HttpContent content, Action heard, CancellationToken cancellation)
    {
        using var stream = await content.ReadAsStreamAsync(cancellation).ConfigureAwait(false);
        var data = new ArrayBufferWriter<byte>();
        while (true)
        {
            heard();
            var count = await stream.ReadAsync(data.GetMemory(MinRoom), cancellation).ConfigureAwait(false);
            if (count == 0) return data.WrittenSpan.ToArray();
            data.Advance(count);
            if (data.WrittenCount > MaxAnswer)
                throw new HttpRequestException(HttpRequestError.ConfigurationLimitExceeded, "The answer is too long");
        }
    }

    static bool IsRetryable(HttpStatusCode status) => status is HttpStatusCode.RequestTimeout or HttpStatusCode.TooManyRequests
        or HttpStatusCode.BadGateway or HttpStatusCode.ServiceUnavailable or HttpStatusCode.GatewayTimeout;

    static HttpRequestMessage MakeMessage(WebRequest request)
    {
        if (request.Method != HttpMethod.Get && request.Method != HttpMethod.Post && request.Method != HttpMethod.Delete)
            throw new InvalidOperationException($"Unsupported WebRequest method: '{request.Method}'");
        var headers = new Dictionary<string, string>(request.Headers ?? new Dictionary<string, string>(), StringComparer.OrdinalIgnoreCase);
        var isForm = request.Method != HttpMethod.Get && string.IsNullOrWhiteSpace(request.Body);
        HttpContent? content = null;
        if (isForm)
        {
            headers.Remove("Content-Type");
            if (request.Parameters is { Count: > 0 } fields)
                content = new FormUrlEncodedContent(fields.Select(field => KeyValuePair.Create(field.Key.Trim(), field.Value?.Trim())));
        }
        else if (request.Method != HttpMethod.Get)
        {
            headers.TryAdd("Content-Type", "application/json");
            headers.TryAdd("Accept", "application/json");
            content = new ByteArrayContent(Encoding.UTF8.GetBytes(request.Body!));
        }
        var url = isForm ? request.Url : UrlUtil.MakeUrl(request.Url, request.Parameters);
        var uri = new Uri(url);
        if (uri.Scheme != Uri.UriSchemeHttps && (uri.Scheme != Uri.UriSchemeHttp || !uri.IsLoopback && !request.MayBeUnencrypted))
            throw new InvalidOperationException(
                $"Only this machine is reached without encryption, not {uri.GetLeftPart(UriPartial.Authority)}");
        var message = new HttpRequestMessage(request.Method, uri) { Content = content };
        foreach (var (name, value) in headers)
            if (!message.Headers.TryAddWithoutValidation(name, value))
                (message.Content ??= new ByteArrayContent([])).Headers.TryAddWithoutValidation(name, value);
        return message;
    }

    /// <summary>Names the file and the server that failed. The query is left out, since it may identify the player.</summary>
    static async Task<string> Describe(string reason, HttpRequestMessage message)
    {
        var uri = message.RequestUri!;
        var text = $"{reason} {uri.GetLeftPart(UriPartial.Path)} (host IP: {await FindAddress(uri.Host).ConfigureAwait(false)})";
        Log.Trace(text);
        return text;
    }

    static async Task<string> FindAddress(string host)
    {
        try
        {
            var addresses = await Dns.GetHostAddressesAsync(host).WaitAsync(TimeSpan.FromSeconds(1)).ConfigureAwait(false);
            return addresses.Length > 0 ? addresses[0].ToString() : "empty DNS response";
        }
        catch (Exception error)
        {
            return $"Failed DNS: {error.Message}";
        }
    }

    public void Dispose() => client.Dispose();
}

/// <summary>The system's proxy, which can't reach servers on this machine.</summary>
sealed class OuterProxy : IWebProxy
{
    public ICredentials? Credentials
    {
        get => HttpClient.DefaultProxy.Credentials;
        set => throw new NotSupportedException();
    }

    public Uri? GetProxy(Uri destination) => HttpClient.DefaultProxy.GetProxy(destination);
    public bool IsBypassed(Uri host) => host.IsLoopback || HttpClient.DefaultProxy.IsBypassed(host);
}
