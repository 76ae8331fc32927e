using System.Net;
using System.Text;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Framework.Tests;

public sealed class WebRequestTests
{
    const string Url = "http://127.0.0.1/file";

    readonly FakeTimeProvider time = new();
    readonly FakeServer server = new();
    readonly WebRequests web;

    public WebRequestTests() => web = new(server, time);

    [Theory]
    [InlineData(503, 11)]
    [InlineData(408, 11)]
    [InlineData(0, 11)]
    [InlineData(500, 1)]
    [InlineData(401, 1)]
    public async Task Retries_only_temporary_failures(int status, int attempts)
    {
        server.Answer = _ =>
            status == 0 ? throw new HttpRequestException("no route") : new((HttpStatusCode)status) { Content = new StringContent("why") };
        var start = time.GetUtcNow();

        var response = await Finish(web.Send(new(Url), TestContext.Current.CancellationToken));

        Assert.Equal((false, status, status == 0 ? null : "why"), (response.Success, response.StatusCode, response.Text));
        Assert.Equal(attempts, server.Requests.Count);
        Assert.Equal(attempts == 1 ? 0 : 1 + 3 + 5 + 7 + 6 * 8, (time.GetUtcNow() - start).TotalSeconds);
    }

    [Fact]
    public async Task Stays_within_its_time_limit()
    {
        server.Answer = _ =>
        {
            time.Advance(TimeSpan.FromSeconds(7));
            throw new HttpRequestException("no route");
        };
        var response = await Finish(web.Send(new(Url) { Timeout = TimeSpan.FromSeconds(10) }, TestContext.Current.CancellationToken));
        Assert.Equal((false, 2), (response.Success, server.Requests.Count));
    }

    [Fact]
    public async Task A_silent_server_is_given_up_and_a_cancelled_call_ends()
    {
        server.Answer = null;
        var response = await Finish(web.Send(new(Url + "?player=7") { MaxRetries = 0 }, TestContext.Current.CancellationToken));
        Assert.Equal("Request timeout (0/NetworkError) http://127.0.0.1/file (host IP: 127.0.0.1)", response.ErrorMessage);

        using var cancellation = new CancellationTokenSource();
        var call = web.Send(new(Url), cancellation.Token);
        cancellation.Cancel();
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => call);
    }

    [Theory]
    [InlineData(9, true, 1)]
    [InlineData(11, true, 2)]
    [InlineData(11, false, 1)]
    public async Task A_dead_connection_is_replaced_but_a_slow_one_may_take_its_time(int pause, bool isRepeated, int requests)
    {
        server.Answer = _ => new(HttpStatusCode.OK)
        {
            Content = server.Requests.Count == 1 ? new StreamContent(new Trickle(pause, time)) : new StringContent("aaaa"),
        };
        var response = await Finish(web.Send(new(Url) { MaxRetries = isRepeated ? 1 : 0 }, TestContext.Current.CancellationToken));
        Assert.Equal(("aaaa", requests), (response.Text, server.Requests.Count));
    }

    /// <summary>Four letters, with a pause before each.</summary>
    sealed class Trickle(int pause, TimeProvider time) : MemoryStream("aaaa"u8.ToArray())
    {
        public override async ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellation = default)
        {
            // A cancelled Task.Delay continues on another thread, and the test's clock would run on in the meantime.
            var over = new TaskCompletionSource();
            using var timer = time.CreateTimer(_ => over.TrySetResult(), null, TimeSpan.FromSeconds(pause), Timeout.InfiniteTimeSpan);
            using var end = cancellation.Register(() => over.TrySetCanceled(cancellation));
            await over.Task;
            return Read(buffer.Span[..1]);
        }
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public async Task If_one_connection_is_dead_the_others_are_not_trusted_either(bool isReported, int tried)
    {
        using var web = new WebRequests(time: time);
        using var server = new RawServer();
        var request = new WebRequest(server.Url.Replace("ws", "http"));
        var first = new[] { web.Send(request, Cancel), web.Send(request, Cancel) };
        using var one = await server.AcceptClient();
        using var two = await server.AcceptClient();
        // An answer that comes before both are asked would let the first connection take the second request as well.
        foreach (var client in new[] { one, two }) Assert.NotEqual(0, await client.GetStream().ReadAsync(new byte[1000], Cancel));
        foreach (var client in new[] { one, two })
            await client.GetStream().WriteAsync("HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n"u8.ToArray(), Cancel);
        await Task.WhenAll(first);

        // From now on, nobody answers on these two.
        if (isReported) web.LeaveConnections();
        _ = web.Send(request, Cancel);
        var fresh = server.AcceptClient();
        for (; !fresh.IsCompleted; await Task.Delay(5, Cancel)) time.Advance(TimeSpan.FromSeconds(0.2));
        (await fresh).Dispose();
        Assert.Equal(tried, new[] { one, two }.Count(client => client.Available > 0));
    }

    static CancellationToken Cancel => TestContext.Current.CancellationToken;

    [Fact]
    public async Task A_sign_in_is_never_redirected()
    {
        using var web = new WebRequests();
        using var server = new RawServer();
        using var other = new RawServer();
        var call = web.Send(new(server.Url.Replace("ws", "http")) { Body = "secret", MaxRetries = 0 }, Cancel);
        using var client = await server.AcceptClient();
        Assert.NotEqual(0, await client.GetStream().ReadAsync(new byte[1000], TestContext.Current.CancellationToken));
        await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes(
            $"HTTP/1.1 307 There\r\nLocation: {other.Url.Replace("ws", "http")}\r\nContent-Length: 0\r\n\r\n"),
            TestContext.Current.CancellationToken);
        var response = await call;
        Assert.Equal((false, 307), (response.Success, response.StatusCode));
    }

    [Theory]
    [InlineData("https://media.example/b", true)]
    [InlineData("/b", true)]
    [InlineData("http://media.example/b", false)]
    [InlineData("/file", false)]
    [InlineData("//media.example:b", false)]
    public async Task A_picture_may_have_moved(string location, bool isFound)
    {
        server.Answer = request => request.RequestUri!.AbsolutePath == "/b"
            ? new(HttpStatusCode.OK)
            : new(HttpStatusCode.Found) { Headers = { Location = new(location, UriKind.RelativeOrAbsolute) } };
        var response = await Finish(web.Send(new(Url) { Method = HttpMethod.Get }, TestContext.Current.CancellationToken));
        Assert.Equal(isFound, response.Success);
        Assert.InRange(server.Requests.Count, 1, 6);
    }

    [Fact]
    public async Task A_picture_from_elsewhere_leads_to_nothing_on_this_machine()
    {
        server.Answer = _ => new(HttpStatusCode.Found) { Headers = { Location = new("http://127.0.0.1/b") } };
        Assert.False((await Finish(web.Send(new("https://media.example/a") { Method = HttpMethod.Get }, Cancel))).Success);
        Assert.Single(server.Requests);
    }

    [Fact]
    public async Task An_endless_answer_is_given_up()
    {
        server.Answer = _ => new(HttpStatusCode.OK) { Content = new StreamContent(new Endless()) };
        Assert.False((await Finish(web.Send(new(Url), TestContext.Current.CancellationToken))).Success);
        Assert.Single(server.Requests);
    }

    sealed class Endless : MemoryStream
    {
        public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellation = default) => new(buffer.Length);
        public override Task CopyToAsync(Stream target, int size, CancellationToken cancellation) => CopyTo(target, cancellation);

        static async Task CopyTo(Stream target, CancellationToken cancellation)
        {
            for (var part = new byte[1 << 20]; ;) await target.WriteAsync(part, cancellation);
        }
    }

    [Fact]
    public async Task A_damaged_file_is_downloaded_again()
    {
        var answers = new Queue<string>(["hel", "hello"]);
        server.Answer = _ => new(HttpStatusCode.OK) { Content = new StringContent(answers.Dequeue()) };
        var request = new WebRequest(Url) { Method = HttpMethod.Get, Md5Checksum = "5d41402abc4b2a76b9719d911017c592" };
        Assert.True(await Finish(web.Send(request, TestContext.Current.CancellationToken)) is { ChecksumPassed: true, Text: "hello" });

        answers.Enqueue("hel");
        Assert.True(await Finish(web.Send(request with { MaxRetries = 0 }, TestContext.Current.CancellationToken))
            is { Success: true, ChecksumPassed: false });
    }

    [Theory]
    [InlineData("GET", null, "GET /file?a=x+y%2fz&b= Accept-Encoding= Content-Type=text/json ")]
    [InlineData("POST", "{}", "POST /file?a=x+y%2fz&b= Accept-Encoding= Accept=application/json Content-Type=text/json {}")]
    [InlineData("DELETE", null, "DELETE /file Accept-Encoding= Content-Type=application/x-www-form-urlencoded a=x+y%2Fz&b=")]
    public async Task Sends_parameters_and_headers(string method, string? body, string expected)
    {
        var request = new WebRequest(Url)
        {
            Method = new(method),
            Body = body,
            Parameters = new Dictionary<string, string?> { ["a "] = " x y/z ", ["b"] = null },
            Headers = new Dictionary<string, string> { ["Accept-Encoding"] = "", ["Content-Type"] = "text/json" },
        };
        await Finish(web.Send(request, TestContext.Current.CancellationToken));
        Assert.Equal(expected, server.Requests.Single());
    }

    [Theory]
    [InlineData("PUT", Url, "Unsupported WebRequest method: 'PUT'")]
    [InlineData("GET", "http://media.example/a.png", "Only this machine is reached without encryption, not http://media.example")]
    [InlineData("GET", "file:///etc/passwd", "Only this machine is reached without encryption, not file://")]
    [InlineData("GET", "not a url", "Invalid URI: The format of the URI could not be determined.")]
    public async Task An_impossible_request_is_a_failed_one(string method, string url, string message)
    {
        var response = await web.Send(new(url) { Method = new(method) }, TestContext.Current.CancellationToken);
        Assert.Equal((false, 0, message), (response.Success, response.StatusCode, response.ErrorMessage));
    }

    [Fact]
    public async Task What_anybody_may_read_can_do_without_encryption()
    {
        var request = new WebRequest("http://network.example") { MayBeUnencrypted = true };
        Assert.True((await web.Send(request, TestContext.Current.CancellationToken)).Success);
    }

    [Fact]
    public void Joins_urls()
    {
        Assert.Equal("https://a/b?c=1&d=2",
            UrlUtil.MakeUrl("https://a/b?c=1", new Dictionary<string, string?> { ["d"] = "2", [" "] = "3" }));
        Assert.Equal("https://a/b", UrlUtil.AddSchema(UrlUtil.Combine("a/", "/b/")));
        Assert.Equal("http://a", UrlUtil.AddSchema("http://a"));
    }

    /// <summary>Lets time pass until the answer has arrived.</summary>
    async Task<WebResponse> Finish(Task<WebResponse> call)
    {
        for (; !call.IsCompleted; await Task.Yield()) time.Advance(TimeSpan.FromSeconds(1));
        return await call;
    }

    sealed class FakeServer : HttpMessageHandler
    {
        public List<string> Requests { get; } = [];

        /// <summary>Without one the server never answers.</summary>
        public Func<HttpRequestMessage, HttpResponseMessage>? Answer { get; set; } = _ => new(HttpStatusCode.OK);

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellation)
        {
            var text = new StringBuilder($"{request.Method} {request.RequestUri!.PathAndQuery}");
            foreach (var header in request.Headers.Concat(request.Content?.Headers.AsEnumerable() ?? []))
                text.Append($" {header.Key}={string.Join(',', header.Value)}");
            if (request.Content != null) text.Append($" {await request.Content.ReadAsStringAsync(cancellation)}");
            Requests.Add(text.ToString());
            if (Answer == null) await Task.Delay(-1, cancellation);
            return Answer!(request);
        }
    }
}
