namespace GinRummy.Framework;

/// <summary>Events that a chart can't take now, and keeps until its states have changed.</summary>
partial class Fsm
{
    readonly List<FsmEvent> deferred = [];

    /// <summary>Whether a certain event is waiting, or any at all.</summary>
    public bool HasDeferred(FsmEvent? trigger = null)
    {
        lock (interaction) return deferred.Exists(waiting => trigger == null || trigger.Is(waiting));
    }

    public void CancelDeferred() => CancelDeferred(_ => true);
    public void CancelDeferred(FsmEvent trigger) => CancelDeferred(trigger.Is);

    public void CancelDeferred(Predicate<FsmEvent> exclude)
    {
        lock (interaction)
        {
            var count = deferred.RemoveAll(exclude);
            Telemetry.Log(2, $"[ RECALL ] removed {count} events");
        }
    }

    /// <summary>True if the event has to wait. The innermost state that has a transition for it decides.</summary>
    bool Defer(FsmEvent trigger)
    {
        OpenVertices();
        var deferral = FsmDeferral.None;
        for (var i = vertices.Count - 1; i >= 0 && deferral == FsmDeferral.None; i--)
            if (vertices[i] is FsmState state) deferral = state.DeferralOf(trigger);
        if (deferral == FsmDeferral.None) return false;
        if (deferral == FsmDeferral.LastOnly) deferred.RemoveAll(trigger.Is);
        if (deferral == FsmDeferral.FirstOnly && deferred.Contains(trigger)) return true;
        trigger.Deferrals++;
        deferred.Add(trigger);
        return true;
    }

    void RecallDeferred()
    {
        foreach (var trigger in deferred) queue.Enqueue(trigger);
        deferred.Clear();
    }

    /// <summary>Lets every vertex react to the next event.</summary>
    void OpenVertices()
    {
        foreach (var vertex in vertices) vertex.IsOpen = true;
    }
}
