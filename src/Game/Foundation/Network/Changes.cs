using System.Runtime.CompilerServices;

namespace GinRummy.Game;

/// <summary>
/// An answer got lost, came late, or was none. The server may have what the game doesn't know of, so all that the player has is read anew.
/// </summary>
sealed record OutOfStepAction : Action;

/// <summary>
/// The one way to ask the server for something that changes what the player has: to buy, to open, to found. A call ends when the server has
/// said what came of it, however late that is. Until then it is asked for again, under the same id, so that it happens once. Only what the
/// server refuses fails. Who waits on a screen does so with <see cref="Patience"/>.
/// </summary>
/// <remarks>When another player signs in, the calls of the player before are cancelled. If the same change is asked for twice, both wait
/// for the one call, and the second is cancelled then: only the first goes on with the answer.</remarks>
sealed class Changes(Lazy<IBackendService> backend, Lazy<IAccountService> accounts, IEventStreamDispatcher events, Stage stage)
{
    const float LongestPause = 8;

    /// <summary>An answer after so many seconds may have been overtaken by others.</summary>
    static readonly TimeSpan quick = TimeSpan.FromSeconds(3);

    readonly Dictionary<string, Task> running = [];
    TaskCompletionSource networkIsBack = new();

    string? UserId => accounts.Value.UserId.Value;

    /// <summary>
    /// Counts the changes that the game has heard of. What the server answered before the last one may not be true any more.
    /// </summary>
    public int Heard { get; private set; }

    public void Hear() => Heard++;

    /// <summary>Asks for one change, and takes the part of the answer that matters.</summary>
    /// <exception cref="ResponseException">The server has refused it.</exception>
    public async Task<T> Ask<TData, T>(GraphQlRequest request, Func<TData, T?> part, [CallerMemberName] string name = "") where T : class
    {
        var answer = await Send(new(NetworkInstaller.GraphQl) { body = request.Write() }, name);
        try { return Questions.Read(answer, part, name); }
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

    /// <summary>
    /// Asks for one change by a request that isn't GraphQL. The answer comes as the server wrote it. A request that has an id of its own is
    /// another wish than its likes, and stays the same one when the program runs again.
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
        throw new OperationCanceledException($"{name}: who has asked first goes on");
    }

    /// <summary>
    /// Takes several steps to one change, or does something with its answer, and that once: whoever wishes the same before it is through
    /// gets the same outcome. The steps go on when the screen is gone, so they use nothing of it.
    /// </summary>
    public Task<T> Once<T>(string wish, Func<Task<T>> steps)
    {
        foreach (var (known, _) in running.Where(entry => entry.Value.IsCompleted).ToArray()) running.Remove(known);
        wish = $"{UserId} {wish}";
        if (running.TryGetValue(wish, out var same)) return (Task<T>)same;
        var task = steps();
        running[wish] = task;
        return task;
    }

    /// <inheritdoc cref="Once{T}"/>
    public Task Once(string wish, Func<Task> steps) => Once(wish, async () =>
    {
        await steps();
        return true;
    });

    /// <summary>Goes on asking until the server says something.</summary>
    /// <exception cref="ResponseException">It has refused.</exception>
    public async Task<string> Insist(Request request, string name)
    {
        request = request with
        {
            id = request.id ?? $"{Guid.NewGuid()}",
            player = UserId,
            retries = 0,
            timeout = TimeSpan.FromMinutes(2),
        };
        var start = stage.Time.GetTimestamp();
        var outcome = new TaskCompletionSource<string>();
        var pauses = new RequestDelay(minDelay: 1, LongestPause, delayIncrement: 2);
        using var end = new CancellationTokenSource();
        while (!outcome.Task.IsCompleted && !IsForgotten())
        {
            var attempt = Try();
            // An attempt without an answer goes on, but after a while another one starts beside it and may be quicker.
            await Task.WhenAny(attempt, outcome.Task, Pause(LongestPause));
            if (attempt.IsCompleted && !outcome.Task.IsCompleted) await Task.WhenAny(outcome.Task, Pause(pauses.Delay()));
        }
        end.Cancel();
        if (IsForgotten()) throw new OperationCanceledException($"{name}: somebody else is signed in");
        if (!outcome.Task.IsCompletedSuccessfully || stage.Time.GetElapsedTime(start) > quick) events.Enqueue(new OutOfStepAction());
        return await outcome.Task;

        bool IsForgotten() => request.player is { } player && player != UserId;

        async Task Try()
        {
            try { outcome.TrySetResult((await backend.Value.MakeRequest(request, end.Token)).Data); }
            catch (OperationCanceledException) { outcome.TrySetCanceled(); }
            catch (ResponseException error) when (error.StatusCode is 0 or 408 or 429 or 502 or 503 or 504)
            {
                Log.Info($"{name}: not known yet: {error.Message}");
            }
            catch (Exception error)
            {
                error.Log(name + ": refused: {0}");
                outcome.TrySetException(error);
            }
        }
    }

    Task Pause(float seconds) => Task.WhenAny(stage.Delay(seconds), networkIsBack.Task);

    /// <summary>Makes the next attempts at once, since the network is back.</summary>
    public void Hurry()
    {
        var waiting = networkIsBack;
        networkIsBack = new();
        waiting.SetResult();
    }
}

sealed class HurryChangesCommand(Changes changes) : ICommand<OnlineAction>
{
    public void Execute(AppState state, OnlineAction action) => changes.Hurry();
}
