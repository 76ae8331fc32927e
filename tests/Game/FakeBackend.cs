using System.Text.Json;

namespace GinRummy.Game.Tests;

/// <summary>A backend that waits until the test answers. It remembers the requests, and a player is signed in.</summary>
sealed class FakeBackend : IGraphQlService, IBackendService, IAccountService
{
    readonly ObservableProperty<string?> player = new("1001");
    readonly List<(string Body, TaskCompletionSource<IResponse> Answer)> open = [];

    public List<string> Requests { get; } = [];

    /// <summary>The ids of the requested changes.</summary>
    public List<string> Ids { get; } = [];

    public IObservableProperty<string?> UserId => player;

    public Task<bool> HasAccount() => Task.FromResult(true);

    public void SignIn(string id) => player.OnNext(id);

    /// <summary>Answers the oldest open request that contains the text.</summary>
    public void Answer(string request, string answer) => Take(request).SetResult(new Response(answer));

    public void Fail(string request, string message = "down", int status = 503) =>
        Take(request).SetException(new ResponseException(message, status));

    TaskCompletionSource<IResponse> Take(string request)
    {
        var found = open.Find(entry => entry.Body.Contains(request));
        Assert.True(open.Remove(found),
            $"Nobody asked for {request}. Without an answer are: {string.Join('\n', open.Select(entry => entry.Body))}");
        return found.Answer;
    }

    public Task<IResponse> MakeRequest(Request request, CancellationToken cancellation = default)
    {
        if (request.player is { } owner && owner != player.Value) return Task.FromCanceled<IResponse>(new(canceled: true));
        if (request.id != null) Ids.Add(request.id);
        return Ask(request.url + request.body, cancellation);
    }

    // Texts stay readable, without JSON's escapes, so that tests can look for them.
    public Task<IResponse> MakePrivateRequest(object data, CancellationToken cancellation = default) =>
        Ask(JsonSerializer.Serialize(data,
            new JsonSerializerOptions { Encoder = System.Text.Encodings.Web.JavaScriptEncoder.UnsafeRelaxedJsonEscaping }), cancellation);

    Task<IResponse> Ask(string body, CancellationToken cancellation)
    {
        var answer = new TaskCompletionSource<IResponse>();
        Requests.Add(body);
        open.Add((body, answer));
        cancellation.Register(() =>
        {
            open.RemoveAll(entry => entry.Answer == answer);
            answer.TrySetCanceled(cancellation);
        });
        return answer.Task;
    }

    public Task<IResponse> MakePublicRequest(object data, CancellationToken cancellation = default) =>
        MakePrivateRequest(data, cancellation);
    public Task<IResponse> MakePrivateRequest(string query, CancellationToken cancellation = default) =>
        MakePrivateRequest(new GraphQlRequest(query), cancellation);
    public Task<IResponse> MakeRequest(object data, string url, CancellationToken cancellation = default) =>
        MakePrivateRequest(data, cancellation);
    public void MakePrivateRequest(object data, IRetryStrategy retryStrategy, Func<IResponse, bool> check) =>
        throw new NotSupportedException();

    sealed record Response(string Data) : IResponse;
}
