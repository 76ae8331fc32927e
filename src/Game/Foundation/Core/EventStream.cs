namespace GinRummy.Game;

/// <summary>The input side of the queue, for everyone.</summary>
interface IEventStreamDispatcher
{
    void Enqueue(Action action);
}

/// <summary>The output side of the queue, for the dispatcher.</summary>
interface IEventStreamListener
{
    /// <summary>Sets the callback for the next enqueue, which is called once; null for none.</summary>
    void Register(System.Action? callback);

    /// <summary>Null if no action is waiting.</summary>
    Action? Dequeue();
}

/// <summary>
/// The queue of actions. An enqueue wakes the dispatcher, which works until the queue is empty. Actions that are enqueued during that time
/// wait their turn, so no action is ever handled inside another.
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

    /// <summary>How many actions wait for their turn.</summary>
    public int CountEvents() => actions.Count;

    public Action? Dequeue() => actions.TryDequeue(out var action) ? action : null;
}
