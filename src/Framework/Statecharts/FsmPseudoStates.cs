namespace GinRummy.Framework;

/// <summary>
/// An initial vertex, a junction or a choice: it is left in the same run in which it is entered. If that isn't possible, the chart ends.
/// </summary>
class FsmPseudoState(Fsm fsm, FsmState? parent, string? name, bool isChoice) : FsmVertex(fsm, parent, name)
{
    internal override bool IsStuck => Status != FsmStatus.Inactive;

    internal override void Prepare()
    {
        if (Status == FsmStatus.Inactive) Status = FsmStatus.Entering;
    }

    internal override void Enter(FsmStep step)
    {
        if (Status != FsmStatus.Entering) return;
        ActivityMeter++;
        Status = FsmStatus.WaitingCompletion;
    }

    internal override bool Accepts(FsmEvent trigger) => trigger == Fsm.Completion && Status == FsmStatus.WaitingCompletion;

    private protected override bool LeaveFor(FsmVertex target, bool isLocal, FsmStep step)
    {
        Status = FsmStatus.Inactive;
        return true;
    }

    internal override void Check()
    {
        if (isChoice) PutElseLast();
        else CheckTransitions(least: 1, most: 1);
        base.Check();
    }

    void PutElseLast()
    {
        Require(Transitions.Count >= 2, "Error, invalid number of transitions");
        FsmTransition? other = null;
        foreach (var transition in Transitions)
        {
            Require(transition.IsGuarded || other == null, "Error, can't have more than 1 transition without condition");
            Require(transition.End != null, "Error, must have target");
            if (!transition.IsGuarded) other = transition;
        }
        if (other == null) return;
        Transitions.Remove(other);
        Transitions.Add(other);
    }
}

/// <summary>
/// Leads back to the state of its region that was entered last. If there is none, it leads to its own target or the region's start.
/// </summary>
sealed class FsmShallowHistory(Fsm fsm, FsmState parent, string? name) : FsmPseudoState(fsm, parent, name, isChoice: false)
{
    readonly FsmState region = parent;

    private protected override bool FireTransition(FsmEvent trigger, FsmStep step)
    {
        var target = Recall();
        target.Shield();
        MoveTo(target, step);
        return true;
    }

    FsmVertex Recall()
    {
        if (region.History is var (state, trigger))
        {
            Fsm.Current = trigger;
            Fsm.Telemetry.Log(2, $"[ TRANSITION ] [ {this} ]-----[history]----->[ {state} ]");
            return state;
        }
        if (Transitions is [var usual])
        {
            Fsm.Telemetry.Log(2, $"[ TRANSITION ] [ {this} ]------[default history]:{usual}------>[ {usual.End} ]");
            return usual.End!;
        }
        Fsm.Telemetry.Log(2, $"[ TRANSITION ] [ {this} ]-----[no history]----->[ {region} ]");
        return region;
    }

    internal override void Check()
    {
        CheckTransitions(least: 0, most: 1);
        foreach (var transition in Transitions)
            Require(transition.End!.Parent == region,
                "Error, default shallow history vertex must be at same level as the history vertex itself");
    }
}

/// <summary>The end of a region, which completes the state around it, or of the whole chart.</summary>
sealed class FsmFinal(Fsm fsm, FsmState? parent, string? name) : FsmVertex(fsm, parent, name)
{
    public override FsmTransition Transition(string? name = null) => throw new InvalidOperationException("Error, can't have transition");

    internal override bool Accepts(FsmEvent trigger) => false;

    internal override void Prepare()
    {
        if (Status != FsmStatus.Inactive) return;
        ActivityMeter++;
        Status = FsmStatus.Entering;
    }

    internal override void Enter(FsmStep step)
    {
        if (Status != FsmStatus.Entering) return;
        Status = FsmStatus.Finalizing;
        if (Parent == null) Fsm.HasFinished = true;
        else
        {
            Parent.History = null;
            Parent.FinishRegion();
        }
        Status = FsmStatus.Inactive;
    }
}

/// <summary>Ends the whole chart at once, without calling any exit callbacks.</summary>
sealed class FsmTerminate(Fsm fsm, string? name) : FsmVertex(fsm, null, name)
{
    public override FsmTransition Transition(string? name = null) => throw new InvalidOperationException("Error, can't have transition");

    internal override bool Accepts(FsmEvent trigger) => false;
    internal override void Prepare() => Fsm.HasTerminated = true;
}

/// <summary>A fork or a join: waits until all states that lead here have arrived, then enters all its targets at once.</summary>
sealed class FsmSynchronization(Fsm fsm, FsmState? parent, string? name, int least, int most) : FsmVertex(fsm, parent, name)
{
    readonly List<FsmVertex> sources = [];

    /// <summary>The effects of the transitions that have arrived here so far.</summary>
    internal List<(Action<FsmArgs> Callback, FsmArgs Args)> WaitingEffects { get; } = [];

    internal void AddSource(FsmVertex source)
    {
        if (!sources.Contains(source)) sources.Add(source);
    }

    internal override bool Accepts(FsmEvent trigger) => false;

    internal override void Prepare()
    {
        if (Status != FsmStatus.Inactive) return;
        ActivityMeter++;
        Status = FsmStatus.Synchronizing;
    }

    internal override void Synchronize(FsmStep step)
    {
        if (Status != FsmStatus.Synchronizing) return;
        var isComplete = sources.Count < 2 || sources.TrueForAll(source => source.Status == FsmStatus.SyncExiting);
        if (isComplete) Pass(step);
        else if (sources.Exists(source => source.Status != FsmStatus.Inactive)) return;
        Stop();
    }

    void Pass(FsmStep step)
    {
        step.Effects.AddRange(WaitingEffects);
        var args = new FsmArgs(Fsm, Transitions.Count > 1 ? Fsm.Args.Event : null);
        foreach (var transition in Transitions)
        {
            transition.AddEffects(step.Effects, args);
            Fsm.Telemetry.Log(2, $"[ TRANSITION ] [ {this} ]----{transition}:[sync]--->[ {transition.End} ]");
            transition.End!.Prepare();
        }
        foreach (var source in sources) (source as FsmState)?.Synchronized(step);
    }

    internal override void Stop()
    {
        WaitingEffects.Clear();
        base.Stop();
    }

    internal override void Check()
    {
        CheckTransitions(least, most);
        base.Check();
    }
}
