namespace GinRummy.Game;

/// <summary>
/// Plays what happens on the table in the order in which it was asked for: each animation waits for the end of the one before.
/// An asynchronous one also waits for its turn, but holds nobody up.
/// </summary>
/// <remarks>
/// Animations are methods that await their steps through <see cref="Until"/>. An animation that fails is reported, and the next one
/// plays: the table never stands still.
/// </remarks>
/// <param name="table">Once it is gone, nothing moves any more, whatever the server still says.</param>
sealed class CardAnimationRunnerService(SceneObject table)
{
    readonly Stage stage = table.Stage;
    readonly Queue<(Func<Task> Play, bool IsAsync)> queue = new();
    CancellationTokenSource running = new();
    bool isPlaying;
    int playing;

    /// <summary>Raised whenever nothing is left to play.</summary>
    public Signal onAnimationsDone { get; } = new();

    /// <summary>Whether all has come to its end, what holds nobody up included.</summary>
    public bool IsIdle => playing == 0 && queue.Count == 0;

    public void Run(Func<Task> animation) => Add(animation, isAsync: false);
    public void RunAsync(Func<Task> animation) => Add(animation, isAsync: true);

    /// <summary>Does something when all that was asked for before has been shown.</summary>
    public void Run(System.Action step) => Run(() =>
    {
        step();
        return Task.CompletedTask;
    });

    /// <summary>
    /// Waits within an animation. Whatever was waited for has ended, been cancelled, or left the table; after a stop nothing goes on.
    /// </summary>
    public async Task Until(params IEnumerable<Task> ends)
    {
        var stop = running.Token;
        var all = Task.WhenAll(ends);
        await all.ConfigureAwait(ConfigureAwaitOptions.ContinueOnCapturedContext | ConfigureAwaitOptions.SuppressThrowing);
        stop.ThrowIfCancellationRequested();
        if (all.IsFaulted) await all;
    }

    public Task Wait(float seconds) => Until(stage.Delay(seconds));

    /// <summary>Forgets what waits, and lets no animation take another step.</summary>
    public void Stop()
    {
        queue.Clear();
        running.Cancel();
        running = new();
        isPlaying = false;
    }

    void Add(Func<Task> animation, bool isAsync)
    {
        if (table.IsDestroyed) return;
        queue.Enqueue((animation, isAsync));
        if (!isPlaying) PlayQueue().Forget();
    }

    async Task PlayQueue()
    {
        var stop = running.Token;
        isPlaying = true;
        while (queue.TryDequeue(out var next))
        {
            var playing = Play(next.Play);
            if (!next.IsAsync) await playing;
            if (stop.IsCancellationRequested || table.IsDestroyed) return;
        }
        isPlaying = false;
        onAnimationsDone.Invoke();
    }

    async Task Play(Func<Task> animation)
    {
        playing++;
        try { await animation(); }
        catch (OperationCanceledException) { }
        catch (Exception error) { stage.Report(error); }
        finally { playing--; }
    }
}
