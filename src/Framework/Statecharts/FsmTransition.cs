using System.Runtime.CompilerServices;

namespace GinRummy.Framework;

/// <summary>What happens to an event that can't be taken now, but may be taken later.</summary>
enum FsmDeferral { None, All, LastOnly, FirstOnly }

/// <summary>
/// Leads from one vertex to another. It is taken on its events or, if it has none, as soon as its source is complete. Without a target it
/// only runs its effects, and its source stays as it is.
/// </summary>
public sealed class FsmTransition
{
    readonly List<Func<FsmArgs, bool>> conditions = [];
    readonly List<Action<FsmArgs>> effects = [];
    readonly string? name;

    internal FsmTransition(FsmVertex source, string? name, IReadOnlyList<FsmEvent> events)
    {
        (Source, this.name, Events) = (source, name, events);
        source.Transitions.Add(this);
    }

    internal FsmVertex Source { get; }
    internal FsmVertex? End { get; private set; }
    internal IReadOnlyList<FsmEvent> Events { get; }
    internal FsmDeferral Deferral { get; private set; }
    internal bool IsGuarded => conditions.Count > 0;
    internal bool DoesNothing => End == null && effects.Count == 0 && Deferral == FsmDeferral.None;

    /// <summary>All conditions must hold.</summary>
    public FsmTransition Condition(Func<FsmArgs, bool> condition)
    {
        conditions.Add(condition);
        return this;
    }

    public FsmTransition Condition(Func<bool> condition) => Condition(_ => condition());

    public FsmTransition Effect(Action<FsmArgs> effect)
    {
        effects.Add(effect);
        return this;
    }

    // The priority lets "Effect(done.Trigger)" mean the call without data.
    [OverloadResolutionPriority(1)]
    public FsmTransition Effect(Action effect) => Effect(_ => effect());

    public FsmTransition Target(FsmVertex vertex)
    {
        if (End != null) throw new InvalidOperationException("Duplicated transition target");
        End = vertex;
        if (vertex is FsmSynchronization synchronization) synchronization.AddSource(Source);
        return this;
    }

    /// <summary>While the source is active, its events wait for a state that takes them.</summary>
    public void Defer() => Deferral = FsmDeferral.All;

    /// <summary>Like <see cref="Defer"/>, but a new occurrence replaces those that are waiting.</summary>
    public void DeferLastOnly() => Deferral = FsmDeferral.LastOnly;

    /// <summary>Like <see cref="Defer"/>, but an event that is already waiting is not kept twice.</summary>
    public void DeferFirstOnly() => Deferral = FsmDeferral.FirstOnly;

    internal bool IsFor(FsmEvent trigger)
    {
        if (trigger == Fsm.Completion) return Events.Count == 0;
        foreach (var own in Events)
            if (own.Is(trigger)) return true;
        return false;
    }

    internal bool Fire(FsmEvent trigger, FsmStep step)
    {
        if (!IsFor(trigger)) return false;
        var args = step.Fsm.Args;
        foreach (var condition in conditions)
            if (!condition(args)) return false;
        Report(step.Fsm.Telemetry, trigger);
        if (End == null) step.EventEffects.AddRange(effects);
        else
        {
            End.Shield();
            // The effects of a transition to a join run when all the states that the join waits for have arrived.
            AddEffects(End is FsmSynchronization synchronization ? synchronization.WaitingEffects : step.Effects, args);
            Source.MoveTo(End, step);
        }
        return true;
    }

    internal void AddEffects(List<(Action<FsmArgs> Callback, FsmArgs Args)> list, FsmArgs args)
    {
        foreach (var effect in effects) list.Add((effect, args));
    }

    void Report(FsmTelemetry telemetry, FsmEvent trigger)
    {
        if (End == null) telemetry.Log(2, $"[ {Source} ] event: '{trigger}'");
        else if (trigger == Fsm.Completion) telemetry.Log(2, $"[ TRANSITION ] [ {Source} ]------{name}------>[ {End} ]");
        else telemetry.Log(2, $"[ TRANSITION ] [ {Source} ]----{name}:{trigger}--->[ {End} ]");
    }

    public override string ToString() => name ?? "";
}
