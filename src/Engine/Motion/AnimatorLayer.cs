namespace GinRummy.Engine;

/// <summary>One layer of an animator: the state it is in, and the way to the next.</summary>
sealed class AnimatorLayer(Animator animator, MachineLayer table, ClipPlayer player)
{
    /// <summary>A state counts as ended when only this much of it is left. It still plays to its last moment.</summary>
    const float Tolerance = 0.05f;

    /// <summary>Counts the entries, so that a step notices when a listener has changed everything.</summary>
    int entries;

    bool hasEnded;

    public AnimatorState State { get; private set; } = table.States[0];

    public void Reset()
    {
        entries++;
        State = table.States[0];
        hasEnded = false;
        player.Start(null);
    }

    /// <summary>Shows the first state as if it had always been there.</summary>
    public void Begin()
    {
        player.Start(State.Motion);
        if (State.Motion is not { IsLoop: true }) player.Jump(State.Length);
        animator.Tell(animator.Entered, State);
    }

    /// <summary>False when nothing more will happen by itself.</summary>
    public bool Advance(float seconds)
    {
        var entry = entries;
        player.Advance(seconds);
        if (entry == entries && !hasEnded && State.Length - player.Time <= Tolerance) End();
        if (entry != entries) return true;
        var isLastMoment = hasEnded && player.Time < State.Length;
        if (isLastMoment) return true;
        if (WayOut() is not { } way) return !hasEnded || State.Motion is { IsLoop: true };
        var spare = way.Waits ? Math.Min(player.Time - State.Length, seconds) : 0;
        animator.Spend(way);
        Leave();
        if (entry == entries) Enter(table.Find(way.Target)!, spare);
        return true;
    }

    Way? WayOut()
    {
        foreach (var way in table.Anywhere)
            if (animator.Holds(way) && table.Find(way.Target) is { } target && (target != State || animator.IsFired(way))) return way;
        foreach (var way in State.Ways)
            if ((!way.Waits || player.Time >= State.Length) && animator.Holds(way) && table.Find(way.Target) != null) return way;
        return null;
    }

    void Enter(AnimatorState state, float spare)
    {
        entries++;
        (State, hasEnded) = (state, false);
        player.Start(state.Motion);
        player.Advance(spare);
        animator.Tell(animator.Entered, state);
    }

    void Leave()
    {
        var entry = entries;
        player.Settle();
        if (entry == entries && !hasEnded) End();
        if (entry == entries) animator.Tell(animator.Left, State);
    }

    void End()
    {
        hasEnded = true;
        animator.Tell(animator.Ended, State);
    }
}
