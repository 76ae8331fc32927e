using System.Collections.Concurrent;

namespace GinRummy.Engine;

/// <summary>Brings work from other threads, and the code after an await, to the main thread.</summary>
sealed class WorkQueue(Action wake) : SynchronizationContext
{
    readonly ConcurrentQueue<(SendOrPostCallback Callback, object? State)> queue = new();

    public int Count => queue.Count;

    public override void Post(SendOrPostCallback callback, object? state)
    {
        queue.Enqueue((callback, state));
        wake();
    }

    public override void Send(SendOrPostCallback callback, object? state)
    {
        if (Current == this)
        {
            callback(state);
            return;
        }
        using var done = new ManualResetEventSlim();
        Post(_ =>
        {
            try { callback(state); }
            finally { done.Set(); }
        }, null);
        done.Wait();
    }

    /// <summary>Returning itself lets an await that is already on the main thread go on without a detour.</summary>
    public override SynchronizationContext CreateCopy() => this;

    /// <summary>Runs the work that is there and any that it adds, up to a limit.</summary>
    public void Run(Stage stage)
    {
        for (var most = queue.Count + 1000; most > 0 && queue.TryDequeue(out var item); most--)
            try { item.Callback(item.State); }
            catch (Exception error) { stage.Report(error); }
    }

    public Entry Enter() => new(this);

    /// <summary>Makes the queue the current context until it is disposed.</summary>
    public readonly ref struct Entry
    {
        readonly SynchronizationContext? before = Current;

        public Entry(WorkQueue queue) => SetSynchronizationContext(queue);
        public void Dispose() => SetSynchronizationContext(before);
    }
}
