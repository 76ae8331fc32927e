using System.Runtime.CompilerServices;

namespace GinRummy.Framework;

/// <summary>
/// A state: it reacts to events, and runs callbacks when it is entered and left and activities in between. It is complete when its
/// activities are; without activities, when the region within it has reached a final vertex; with neither, at once.
/// </summary>
public sealed class FsmState : FsmVertex
{
    readonly List<Action<FsmArgs>> entries = [], exits = [];
    readonly List<Action<FsmActivity>> activities = [];
    FsmEditor? region;
    FsmActivity.Group? running;
    FsmVertex? waitsAt;
    bool isComposite, isSubFsmOpen, isChecked;

    internal FsmState(Fsm fsm, FsmState? parent, string? name) : base(fsm, parent, name) { }

    /// <summary>Where its region starts.</summary>
    internal FsmVertex? Initial { get; set; }

    /// <summary>The inner state that was entered last, and the event that led there. Null once the region has finished.</summary>
    internal (FsmState State, FsmEvent? Event)? History { get; set; }

    /// <summary>Called when the state is entered, in the order in which they were added.</summary>
    public FsmState Entry(Action<FsmArgs> callback)
    {
        entries.Add(callback);
        return this;
    }

    [OverloadResolutionPriority(1)]
    public FsmState Entry(Action callback) => Entry(_ => callback());

    /// <summary>Called when the state is left.</summary>
    public FsmState Exit(Action<FsmArgs> callback)
    {
        exits.Add(callback);
        return this;
    }

    [OverloadResolutionPriority(1)]
    public FsmState Exit(Action callback) => Exit(_ => callback());

    /// <summary>
    /// Starts some work once the state has been entered. It runs until it is completed, or aborted because the state is left.
    /// </summary>
    public FsmState Do(Action<FsmActivity> activity)
    {
        activities.Add(activity);
        return this;
    }

    /// <summary>
    /// Work that is complete when its task is. The token is cancelled if the state is left before that: pass it on to everything that is
    /// awaited.
    /// </summary>
    public FsmState Do(Func<CancellationToken, Task> activity) => Do(handle => handle.Run(activity));

    public FsmTransition Event(FsmEvent trigger, string? name = null) => Events([trigger], name);

    /// <summary>
    /// A transition for any of the events. If there are several for the same event, the first whose conditions hold is taken.
    /// </summary>
    public FsmTransition Events(IReadOnlyList<FsmEvent> triggers, string? name = null)
    {
        foreach (var trigger in triggers) trigger.AddUser(Fsm);
        return new(this, name, triggers);
    }

    /// <summary>The region within this state.</summary>
    public FsmEditor Nest()
    {
        Require(!isChecked, "Error, the state is closed for editing");
        Require(!isSubFsmOpen, "Error, can't add sub-state to the state with sub-FSM");
        return region ??= new(Fsm, this);
    }

    /// <summary>A chart that runs within this state. It can still be defined until the state is first entered.</summary>
    public FsmEditor SubFsm()
    {
        Require(!isChecked, "Error, the state is closed for editing");
        Require(region == null || isSubFsmOpen, "Error, can't add sub-FSM to the state with sub-state");
        isSubFsmOpen = true;
        return region ??= new(Fsm, this);
    }

    internal void SetComposite() => isComposite = true;

    internal override void Check()
    {
        if (isChecked || isSubFsmOpen) return;
        var completions = 0;
        foreach (var transition in Transitions)
        {
            if (transition.Events.Count > 0)
            {
                Require(!transition.DoesNothing, "Error, must have effect");
                continue;
            }
            Require(++completions == 1, "Error, can't have more then 1 completion");
            Require(transition.End != null, "Error, must have target");
        }
        isChecked = true;
        region?.Close();
        Fsm.CheckRegion(this);
        base.Check();
    }

    /// <summary>A completed state takes every event. One that is busy or waiting at a join takes all except its own completion.</summary>
    internal override bool Accepts(FsmEvent trigger) =>
        Status == FsmStatus.Done || Status is FsmStatus.Doing or FsmStatus.SyncExiting && trigger != Fsm.Completion;

    /// <summary>Whether an event has to wait in this state. Only decided if the state has a transition for it.</summary>
    internal FsmDeferral DeferralOf(FsmEvent trigger)
    {
        var deferral = FsmDeferral.None;
        if (!IsOpen || Status is not (FsmStatus.Done or FsmStatus.Doing)) return deferral;
        foreach (var transition in Transitions)
        {
            if (!transition.IsFor(trigger)) continue;
            // The states around this one are no longer asked about the event.
            Shield();
            if (deferral == FsmDeferral.None) deferral = transition.Deferral;
        }
        return deferral;
    }

    private protected override bool FireTransition(FsmEvent trigger, FsmStep step)
    {
        if (!base.FireTransition(trigger, step)) return false;
        // The transition leads into the state's own region, so the completed state stays active. It is complete again only when that region
        // has finished once more; otherwise it would take the same transition forever.
        if (trigger == Fsm.Completion && Status == FsmStatus.Done) Status = FsmStatus.Doing;
        return true;
    }

    private protected override bool LeaveFor(FsmVertex target, bool isLocal, FsmStep step)
    {
        switch (Status)
        {
            case FsmStatus.Done when !isLocal:
                break;
            case FsmStatus.Doing when !isLocal:
                Status = FsmStatus.Aborting;
                Abort();
                break;
            case FsmStatus.SyncExiting when target != waitsAt:
                Exit(step, isInner: false);
                return true;
            default:
                return false;
        }
        if (target is FsmSynchronization) (waitsAt, Status) = (target, FsmStatus.SyncExiting);
        else Exit(step, isInner: false);
        return true;
    }

    internal override void Leave(FsmStep step, bool isInner)
    {
        if (Status == FsmStatus.Doing) Abort();
        else if (Status is not (FsmStatus.Done or FsmStatus.SyncExiting)) return;
        Exit(step, isInner);
    }

    /// <summary>The join at which it was waiting is complete, so it can be left.</summary>
    internal void Synchronized(FsmStep step)
    {
        if (Status == FsmStatus.SyncExiting) Exit(step, isInner: false);
    }

    void Exit(FsmStep step, bool isInner)
    {
        waitsAt = null;
        Status = FsmStatus.Exiting;
        // Inner states were defined later and are left first.
        step.Exits.Insert(isInner ? 0 : step.Exits.Count, this);
        Status = FsmStatus.Inactive;
    }

    internal override void Prepare()
    {
        if (Status != FsmStatus.Inactive) return;
        CloseSubFsm();
        Status = FsmStatus.EnteringRelated;
        for (var around = Parent; around != null; around = around.Parent) around.PrepareAround();
        Initial?.Prepare();
        Status = FsmStatus.Entering;
    }

    /// <summary>Prepares a state one of whose inner states is the target, so that its region doesn't start at the beginning.</summary>
    void PrepareAround()
    {
        if (Status != FsmStatus.Inactive) return;
        CloseSubFsm();
        Status = FsmStatus.Entering;
    }

    void CloseSubFsm()
    {
        if (!isSubFsmOpen) return;
        isSubFsmOpen = false;
        Check();
    }

    internal override void Enter(FsmStep step)
    {
        if (Status != FsmStatus.Entering) return;
        Status = FsmStatus.Entered;
        if (Parent != null) Parent.History = (this, Fsm.Args.Event);
        ActivityMeter++;
        step.Entries.Add(this);
        Status = FsmStatus.Doing;
        if (activities.Count == 0 && !isComposite) Status = FsmStatus.Done;
    }

    internal void FinishRegion()
    {
        if (Status == FsmStatus.Doing && activities.Count == 0) Status = FsmStatus.Done;
    }

    /// <summary>False if the state has already been left.</summary>
    internal bool Finish(FsmActivity.Group ended)
    {
        if (running != ended) return false;
        ended.Error?.Throw();
        running = null;
        Status = FsmStatus.Done;
        Fsm.Telemetry.Log(2, $"[ DO-ACTIVITY ] '{this}' [DONE]");
        return true;
    }

    internal override void Stop()
    {
        var isBusy = Status == FsmStatus.Doing;
        Status = FsmStatus.Inactive;
        if (isBusy) Abort();
    }

    void Abort()
    {
        if (running == null) return;
        Fsm.Telemetry.Log(0, $"[ DO-ACTIVITY ] '{this}' [ABORTED]");
        var aborted = running;
        running = null;
        aborted.Abort();
    }

    internal void CallEntries(FsmArgs args) => Call("ENTRY", entries, args);
    internal void CallExits(FsmArgs args) => Call("EXIT", exits, args);

    internal void StartActivities(FsmArgs args)
    {
        // A callback may have stopped the chart.
        if (activities.Count == 0 || Status != FsmStatus.Doing) return;
        Fsm.Telemetry.Log(3, $"[ DO-ACTIVITY ] '{this}'...");
        running = new(this, args.Event);
        running.Start(activities);
        Fsm.Telemetry.Log(4, $"[ DO-ACTIVITY ] '{this}'...[ end ]");
    }

    void Call(string kind, List<Action<FsmArgs>> callbacks, FsmArgs args)
    {
        Fsm.Telemetry.Log(3, $"[ {kind} ] '{this}'...");
        foreach (var callback in callbacks) callback(args);
        Fsm.Telemetry.Log(4, $"[ {kind} ] '{this}'...[ end ]");
    }
}
