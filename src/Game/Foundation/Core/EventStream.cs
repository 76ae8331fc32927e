namespace GinRummy.Game;

/// <summary>The way into the queue, for everybody.</summary>
interface IEventStreamDispatcher
{
    void Enqueue(Action action);
}

/// <summary>The way out, for the dispatcher.</summary>
interface IEventStreamListener
{
    /// <summary>Sets what the next enqueue calls, once. Null: nothing.</summary>
    void Register(System.Action? callback);

    /// <summary>The oldest action, or null.</summary>
    Action? Dequeue();
}

/// <summary>
/// The queue of all that happens. An enqueue wakes the dispatcher, which works until the queue is empty;
/// what is enqueued meanwhile only waits its turn, so no action is ever handled inside another.
/// </summary>
sealed class EventStream : IEventStreamDispatcher, IEventStreamListener
{
    readonly Queue<Action> actions = new();
    System.Action? listener;

    public void Enqueue(Action action)
    {
        actions.Enqueue(action);
        var wake = listener;
        listener = null;
        wake?.Invoke();
    }

    public void Register(System.Action? callback) => listener = callback;

    public Action? Dequeue() => actions.TryDequeue(out var action) ? action : null;
}
