namespace GinRummy.Framework;

/// <summary>What a vertex is doing. Most of these last only for part of a step.</summary>
enum FsmStatus
{
    Inactive,

    /// <summary>To be entered in this step.</summary>
    Entering,
    Finalizing,

    /// <summary>On the way to another vertex.</summary>
    WaitingCompletion,
    Done,
    Aborting,

    /// <summary>An activity is running, or an inner region is active.</summary>
    Doing,
    Entered,
    Exiting,

    /// <summary>Waits at a join, and is left when the join is complete.</summary>
    SyncExiting,
    EnteringRelated,
    Synchronizing,
}

/// <summary>A place in a statechart: a state, or one of the vertices that connect states and are left again at once.</summary>
public abstract class FsmVertex
{
    readonly int id;
    string? path;

    private protected FsmVertex(Fsm fsm, FsmState? parent, string? name)
    {
        (Fsm, Parent, Name) = (fsm, parent, name);
        id = fsm.NextVertexId();
    }

    public string? Name { get; set; }

    /// <summary>How often it was entered.</summary>
    public int ActivityMeter { get; private protected set; }

    internal Fsm Fsm { get; }
    internal FsmState? Parent { get; }
    internal List<FsmTransition> Transitions { get; } = [];

    internal FsmStatus Status
    {
        get;
        private protected set
        {
            if (field == value) return;
            field = value;
            Fsm.Telemetry.ReportChange(this);
        }
    }

    /// <summary>False once the vertex, or one within it, has reacted to the current event.</summary>
    internal bool IsOpen { get; set; }

    /// <summary>A transition that is taken as soon as this vertex is complete.</summary>
    public virtual FsmTransition Transition(string? name = null) => new(this, name, []);

    internal bool IsWithin(FsmVertex other) => Parent != null && (Parent == other || Parent.IsWithin(other));

    /// <summary>Hides the current event from this vertex and from those around it.</summary>
    internal void Shield()
    {
        for (var vertex = this; vertex != null; vertex = vertex.Parent) vertex.IsOpen = false;
    }

    /// <summary>Takes the first of its transitions that is for the event and may be taken.</summary>
    internal bool Take(FsmEvent trigger, FsmStep step)
    {
        if (!IsOpen && trigger != Fsm.Completion || !Accepts(trigger) || !FireTransition(trigger, step)) return false;
        Shield();
        return true;
    }

    private protected virtual bool FireTransition(FsmEvent trigger, FsmStep step)
    {
        foreach (var transition in Transitions)
            if (transition.Fire(trigger, step)) return true;
        return false;
    }

    /// <summary>Leaves this vertex, with those around and within it that don't contain the target, and prepares the target.</summary>
    internal void MoveTo(FsmVertex target, FsmStep step)
    {
        if (target is not FsmTerminate)
        {
            var isLocal = target.IsWithin(this);
            if (!LeaveFor(target, isLocal, step) && !isLocal) return;
            if (target is not FsmSynchronization)
            {
                for (var around = Parent; around != null && !target.IsWithin(around); around = around.Parent)
                    around.Leave(step, isInner: false);
                foreach (var vertex in Fsm.Vertices)
                    if (vertex.IsWithin(this) && !target.IsWithin(vertex)) vertex.Leave(step, isInner: true);
            }
        }
        target.Prepare();
    }

    internal abstract bool Accepts(FsmEvent trigger);

    /// <summary>Leaves the vertex on one of its own transitions; false if it stays.</summary>
    /// <param name="isLocal">The target is within this vertex.</param>
    private protected virtual bool LeaveFor(FsmVertex target, bool isLocal, FsmStep step) => false;

    /// <summary>Leaves the vertex because one within it, or one around it, is left.</summary>
    internal virtual void Leave(FsmStep step, bool isInner) { }

    /// <summary>Marks the vertex to be entered in this step.</summary>
    internal abstract void Prepare();

    /// <summary>Completes a fork or a join if all its sources have arrived.</summary>
    internal virtual void Synchronize(FsmStep step) { }

    /// <summary>Enters the vertex, if it was prepared.</summary>
    internal virtual void Enter(FsmStep step) { }

    /// <summary>Whether the vertex should have passed on, but couldn't.</summary>
    internal virtual bool IsStuck => false;

    internal virtual void Stop() => Status = FsmStatus.Inactive;

    /// <summary>Checks whether the definition is complete.</summary>
    internal virtual void Check()
    {
        foreach (var transition in Transitions)
        {
            if (transition.Deferral == FsmDeferral.None) continue;
            Require(!transition.IsGuarded, "Error, deferred even can't have condition");
            Require(transition.End == null, "Error, deferred even can't have target");
        }
    }

    /// <summary>
    /// Checks that the number of transitions leading out of it is within the limits, and that none of them has conditions.
    /// </summary>
    private protected void CheckTransitions(int least, int most)
    {
        Require(Transitions.Count >= least && Transitions.Count <= most, "Error, invalid number of transitions");
        foreach (var transition in Transitions)
        {
            Require(!transition.IsGuarded, "Error, can't have condition");
            Require(transition.End != null, "Error, must have target");
        }
    }

    private protected static void Require(bool isMet, string problem)
    {
        if (!isMet) throw new InvalidOperationException(problem);
    }

    /// <summary>The names of the states around it, and its own.</summary>
    public sealed override string ToString() => path ??= (Parent == null ? "" : $"{Parent}/") + (Name ?? $"Vertex_{id}");
}
