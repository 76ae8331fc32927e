namespace GinRummy.Game;

/// <summary>
/// Plays the animations of the table in the order in which they were requested: each one waits for the end of the previous one.
/// Asynchronous ones also wait for their turn, but nothing waits for them.
/// </summary>
/// <remarks>
/// Animations are methods that await their steps through <see cref="Until"/>. If an animation fails, this is reported and the next one
/// plays, so the table never gets stuck.
/// </remarks>
/// <param name="table">Once it has been destroyed, nothing is animated any more, whatever the server still sends.</param>
sealed class CardAnimationRunnerService(SceneObject table)
{
    readonly Stage stage = table.Stage;
    readonly Queue<(Func<Task> Play, bool IsAsync)> queue = new();
    CancellationTokenSource running = new();
    bool isPlaying;
    int playing;

    /// <summary>Raised whenever the queue is empty. Asynchronous animations may still be playing.</summary>
    public Signal onAnimationsDone { get; } = new();

    /// <summary>Whether everything has finished, including the asynchronous animations.</summary>
    public bool IsIdle => playing == 0 && queue.Count == 0;

    public void Run(Func<Task> animation) => Add(animation, isAsync: false);
    public void RunAsync(Func<Task> animation) => Add(animation, isAsync: true);

    /// <summary>Does something when everything requested before has been shown.</summary>
    public void Run(System.Action step) => Run(() =>
    {
        step();
        return Task.CompletedTask;
    });

    /// <summary>
    /// Waits within an animation, until all of the given tasks have ended or been cancelled. After a stop, the animation doesn't continue.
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

    /// <summary>Clears the queue, and lets no animation take another step.</summary>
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

    /// <summary>Plays an animation at once, such as the rest of one for which the next ones needn't wait.</summary>
    public async Task Play(Func<Task> animation)
    {
        playing++;
        try { await animation(); }
        catch (OperationCanceledException) { }
        catch (Exception error) { stage.Report(error); }
        finally { playing--; }
    }
}
