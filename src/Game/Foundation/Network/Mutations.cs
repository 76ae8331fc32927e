using System.Runtime.CompilerServices;
using System.Text.Json;

namespace GinRummy.Game;

/// <summary>
/// An answer was lost, late or unusable. The server may know of changes that the game doesn't, so everything that the player has is
/// reloaded.
/// </summary>
sealed record OutOfStepAction : Action;

/// <summary>The change was made long ago, and the server has forgotten its answer. What it brought is reloaded.</summary>
sealed class ForgottenAnswerException() : OperationCanceledException("The change was made long ago");

/// <summary>
/// The one way to ask the server for something that changes what the player has, such as buying an item, opening a box or founding a club.
/// A call ends when the server has reported the outcome, however late that is. Until then the request is repeated under the same id, so
/// that the change happens only once. A call fails only if the server refuses it. Screens that wait for one do so with
/// <see cref="AnswerTimeout"/>.
/// </summary>
/// <remarks>If the same change is requested twice, both wait for a single call. After that the second is cancelled, and only the first
/// continues with the answer.</remarks>
sealed class Mutations(Lazy<IBackendService> backend, Lazy<IAccountService> accounts, IEventStreamDispatcher events, Stage stage)
{
    const float LongestPause = 8;

    /// <summary>An answer that takes longer than this may have been overtaken by others.</summary>
    static readonly TimeSpan Quick = TimeSpan.FromSeconds(3);

    readonly Dictionary<string, Task> running = [];
    TaskCompletionSource networkIsBack = new();

    /// <summary>Whose game this is. Between the moment another player is signed in and their game, nothing is changed in their name.</summary>
    string? Player => field ??= accounts.Value.UserId.Value;

    /// <summary>Counts the changes whose outcome the game knows. Answers from before the last change may be out of date.</summary>
    public int Heard { get; private set; }

    public void Hear() => Heard++;

    /// <summary>Asks for one change, and takes the part of the answer that matters.</summary>
    /// <exception cref="ResponseException">The server has refused it.</exception>
    public async Task<T> Ask<TData, T>(GraphQlRequest request, Func<TData, T?> part, [CallerMemberName] string name = "") where T : class
    {
        var answer = await Send(new(NetworkInstaller.GraphQl) { body = request.Write() }, name);
        try { return Queries.Read(answer, part, name); }
        catch (ResponseException)
        {
            events.Enqueue(new OutOfStepAction());
            throw;
        }
    }

    /// <summary>Asks for one change, and takes the whole answer.</summary>
    /// <exception cref="ResponseException">The server has refused it.</exception>
    public Task<T> Ask<T>(Mutation<T> mutation, object? variables = null, [CallerMemberName] string name = "") where T : class =>
        Ask(mutation, answer => answer, variables, name);

    /// <summary>Asks for one change, and takes the part of the answer that matters. Without it the change counts as refused.</summary>
    /// <exception cref="ResponseException">The server has refused it.</exception>
    public Task<T> Ask<TAnswer, T>(Mutation<TAnswer> mutation, Func<TAnswer, T?> part, object? variables = null,
        [CallerMemberName] string name = "") where TAnswer : class where T : class =>
        Ask(new($"{mutation}", variables),
            (Dictionary<string, TAnswer?> data) => data.Values.FirstOrDefault() is { } answer ? part(answer) : null, name);

    /// <summary>Asks for one change whose answer says nothing. It is done if there are no errors, even if the answer is empty.</summary>
    /// <exception cref="ResponseException">The server has refused it.</exception>
    public async Task Order(GraphQlRequest request, [CallerMemberName] string name = "")
    {
        var answer = await Send(new(NetworkInstaller.GraphQl) { body = request.Write() }, name);
        try
        {
            if (Json.Read<GraphQlReply<object>>(answer) is { errors: [var error, ..] })
                throw new ResponseException(error.message ?? "", 200, answer);
        }
        catch (JsonException error) { throw new ResponseException($"Could not parse response data {error.Message}", 200, answer); }
    }

    /// <summary>
    /// Asks for one change with a request that isn't GraphQL, and returns the answer as the server wrote it. A request with an id of its
    /// own is distinct from others with the same content, and keeps its identity when the program is restarted.
    /// </summary>
    /// <exception cref="ResponseException">The server has refused it.</exception>
    public async Task<string> Send(Request request, [CallerMemberName] string name = "")
    {
        var isFirst = false;
        var answer = Once(request.url + request.body + request.id, () =>
        {
            isFirst = true;
            return Insist(request, name);
        });
        if (isFirst)
            try { return await answer; }
            finally { Hear(); }
        await Task.WhenAny(answer);
        throw new OperationCanceledException($"{name}: the same request is already on its way");
    }

    /// <summary>
    /// Runs the steps of a change that takes several, or that does something with the answer. They run only once: if the same change is
    /// requested before they have finished, it gets the same outcome. The steps go on after the screen has been closed, so they must not
    /// use anything that belongs to it.
    /// </summary>
    /// <param name="wish">Names the change, with everything that makes it a different one, such as the item that is bought.</param>
    public Task<T> Once<T>(string wish, Func<Task<T>> steps)
    {
        foreach (var (known, _) in running.Where(entry => entry.Value.IsCompleted).ToArray()) running.Remove(known);
        if (running.TryGetValue(wish, out var same)) return (Task<T>)same;
        var task = steps();
        running[wish] = task;
        return task;
    }

    /// <summary>Whether <see cref="Once{T}"/> would join a change that hasn't finished yet.</summary>
    public bool IsUnderWay(string wish) => running.TryGetValue(wish, out var change) && !change.IsCompleted;

    /// <inheritdoc cref="Once{T}"/>
    public Task Once(string wish, Func<Task> steps) => Once(wish, async () =>
    {
        await steps();
        return true;
    });

    /// <summary>Repeats the request until the server answers.</summary>
    /// <exception cref="ResponseException">The server has refused it.</exception>
    public async Task<string> Insist(Request request, string name)
    {
        request = request with
        {
            id = request.id ?? $"{Guid.NewGuid()}",
            player = Player,
            retries = 0,
            timeout = TimeSpan.FromMinutes(2),
        };
        var start = stage.Time.GetTimestamp();
        var outcome = new TaskCompletionSource<string>();
        var pauses = new RequestDelay(minDelay: 1, LongestPause, delayIncrement: 2);
        using var end = new CancellationTokenSource();
        while (!outcome.Task.IsCompleted)
        {
            var attempt = Try();
            // An attempt without an answer goes on, but after a while another one is started in parallel, which may be quicker.
            await Task.WhenAny(attempt, outcome.Task, Pause(LongestPause));
            if (attempt.IsCompleted && !outcome.Task.IsCompleted) await Task.WhenAny(outcome.Task, Pause(pauses.Delay()));
        }
        end.Cancel();
        if (outcome.Task.IsFaulted || stage.Time.GetElapsedTime(start) > Quick) events.Enqueue(new OutOfStepAction());
        return await outcome.Task;

        async Task Try()
        {
            try { outcome.TrySetResult((await backend.Value.MakeRequest(request, end.Token)).Data); }
            catch (OperationCanceledException) { outcome.TrySetCanceled(); }
            catch (ResponseException error) when (error.StatusCode == 410) { outcome.TrySetException(new ForgottenAnswerException()); }
            catch (ResponseException error) when (error.StatusCode is 0 or 408 or 429 or 502 or 503 or 504)
            {
                Log.Info($"{name}: no answer yet: {error.Message}");
            }
            catch (Exception error)
            {
                error.Log(name + ": refused: {0}");
                outcome.TrySetException(error);
            }
        }
    }

    Task Pause(float seconds) => Task.WhenAny(stage.Delay(seconds), networkIsBack.Task);

    /// <summary>Makes the next attempts right away, since the network is back.</summary>
    public void Hurry()
    {
        var waiting = networkIsBack;
        networkIsBack = new();
        waiting.SetResult();
    }
}

sealed class HurryMutationsCommand(Mutations mutations) : ICommand<OnlineAction>
{
    public void Execute(AppState state, OnlineAction action) => mutations.Hurry();
}
