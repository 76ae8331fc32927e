namespace GinRummy.Framework;

/// <summary>
/// The heart of a statechart: takes one event after the other, each with everything that follows from it, until nothing is left to do.
/// Events that callbacks trigger in the meantime go to the end of the queue.
/// </summary>
partial class Fsm
{
    /// <summary>Triggers the transitions out of vertices that are complete. Never in the queue.</summary>
    internal static readonly FsmEvent Completion = new("completion");

    readonly Queue<FsmEvent> queue = new();
    readonly Queue<FsmActivity.Group> ended = new();

    void RunToCompletion()
    {
        do
        {
            FinishActivities();
            if (queue.Count == 0) RecallDeferred();
            Telemetry.Begin("[ PROCESSING ] [ Event Queue ]");
            Telemetry.ReportActive();
            while (queue.TryDequeue(out var trigger)) Take(trigger);
            Telemetry.End("[ PROCESSING ] [ Event Queue ]");
            Telemetry.ReportActive();
        }
        while (ended.Count > 0);
    }

    void Take(FsmEvent trigger)
    {
        Telemetry.Begin("[ PROCESSING ] [ TRIGGER ]");
        if (Defer(trigger)) return;
        OpenVertices();
        Current = trigger;
        if (Step(trigger))
        {
            if (trigger.Deferrals > 0) Telemetry.Log(2, $"[ RECALLED ] {trigger}");
            // One step for each region that takes the event.
            while (Step(trigger)) { }
            TakeCompletions();
            if (queue.Count == 0) RecallDeferred();
            Current = null;
        }
        else
        {
            Current = null;
            EventRejectedEvent?.Invoke(trigger);
            Telemetry.Warn($"TRIGGER '{trigger}' REJECTED");
            Telemetry.ReportTriggerable();
        }
        Telemetry.End("[ PROCESSING ] [ TRIGGER ]");
        Telemetry.ReportTriggerable();
    }

    /// <summary>Takes the transitions out of all vertices that are complete.</summary>
    void TakeCompletions()
    {
        bool hasMoved;
        do
        {
            hasMoved = Step(Completion);
            if (HasTerminated || HasFinished) return;
        }
        while (hasMoved);
        Telemetry.ReportDoing();
        Telemetry.ReportActive();
    }

    /// <summary>
    /// Takes one transition, with all the vertices that it leaves and enters. First the vertices change, then the callbacks are called.
    /// False if no vertex reacts to the event.
    /// </summary>
    bool Step(FsmEvent trigger)
    {
        Telemetry.Log(5, $"[ EXECUTING TRIGGER ] {trigger}");
        var step = new FsmStep(this);
        lock (context)
            if (vertices.FindLast(vertex => vertex.Take(trigger, step)) == null) return false;
        Call("[ SYNC ]", vertices, vertex => vertex.Synchronize(step));
        foreach (var vertex in vertices) vertex.Enter(step);

        Call("[ EVENT ACTIONS ]", step.EventEffects, effect => effect(Args));
        if (!HasTerminated) Call("[ EXIT ACTIONS ]", step.Exits, state => state.CallExits(Args));
        Call("[ TRANSITION ACTIONS ]", step.Effects, effect => effect.Callback(effect.Args));
        Call("[ ENTRY ACTIONS ]", step.Entries, state => state.CallEntries(Args));
        Call("[ DO ACTIONS ]", step.Entries, state => state.StartActivities(Args));
        FinishActivities();
        return true;
    }

    void Call<T>(string part, List<T> items, Action<T> call)
    {
        Telemetry.Begin(part);
        foreach (var item in items) call(item);
        Telemetry.End(part);
    }

    /// <summary>Completes the states whose activities have ended, including those that ended in a callback of this step.</summary>
    void FinishActivities()
    {
        var isAnyComplete = false;
        while (ended.TryDequeue(out var activity)) isAnyComplete |= activity.State.Finish(activity);
        if (isAnyComplete) TakeCompletions();
    }
}

/// <summary>The callbacks that result from one step.</summary>
sealed class FsmStep(Fsm fsm)
{
    public Fsm Fsm => fsm;
    public List<Action<FsmArgs>> EventEffects { get; } = [];
    public List<FsmState> Exits { get; } = [];
    public List<(Action<FsmArgs> Callback, FsmArgs Args)> Effects { get; } = [];
    public List<FsmState> Entries { get; } = [];
}
