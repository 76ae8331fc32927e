using System.Collections.Immutable;

namespace GinRummy.Framework;

/// <summary>
/// Something that statecharts react to. Any thread may trigger it; all running charts that use it receive it, one after the other.
/// </summary>
public class FsmEvent
{
    static int count;

    readonly FsmEvent original;
    readonly object? data;
    readonly string text;
    ImmutableList<Fsm> users = [];

    public FsmEvent(string? name = null)
    {
        original = this;
        text = name ?? $"event_{Interlocked.Increment(ref count)}";
    }

    /// <summary>The same event, with data.</summary>
    internal FsmEvent(FsmEvent original, object? data) => (this.original, this.data, text) = (original.original, data, original.text);

    /// <summary>How often this particular occurrence had to wait.</summary>
    internal int Deferrals { get; set; }

    /// <summary>The data it was triggered with, if it is a T.</summary>
    public T? Data<T>() => data is T value ? value : default;

    /// <summary>Whether both are the same event, whatever their data.</summary>
    public bool Is(FsmEvent other) => original == other.original;

    public void Trigger() => Fire(this);
    public void Trigger(object data) => Fire(new FsmEvent(this, data));

    private protected virtual void Fire(FsmEvent occurrence)
    {
        foreach (var fsm in original.users)
            if (fsm.Started) fsm.Trigger(occurrence);
    }

    internal void AddUser(Fsm fsm) => ImmutableInterlocked.Update(ref original.users, list => list.Contains(fsm) ? list : list.Add(fsm));
    internal void RemoveUser(Fsm fsm) => ImmutableInterlocked.Update(ref original.users, list => list.Remove(fsm));

    /// <summary>Numbers and other simple values are shown; other data only by its type, since it may contain secrets.</summary>
    public override string ToString() => data switch
    {
        null => text,
        _ when data.GetType() is { IsPrimitive: true } or { IsEnum: true } => $"{text}({data.GetType().Name}:{data})",
        _ => $"{text}({data.GetType().Name})",
    };
}

/// <summary>The arguments of a callback.</summary>
/// <param name="Event">The event that led to the call; null at the start of a chart.</param>
public readonly record struct FsmArgs(Fsm Fsm, FsmEvent? Event)
{
    /// <summary>The data the event was triggered with, if it is a T.</summary>
    public T? Data<T>() => Event == null ? default : Event.Data<T>();
}
