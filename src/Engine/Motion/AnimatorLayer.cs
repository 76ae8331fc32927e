using System.Numerics;

namespace GinRummy.Engine;

/// <summary>One layer of an animator: the state it is in, and how far that has been played.</summary>
sealed class AnimatorLayer(Animator animator, MachineLayer table)
{
    /// <summary>A state has ended when this is left of it. It still plays to its last moment.</summary>
    const float Tolerance = 0.05f;

    readonly Line[] lines = new Line[table.States.Max(state => state.Motion?.tracks.Count ?? 0)];
    float time;
    int calls;

    /// <summary>Counts the entries, so that a step notices when a listener has changed everything.</summary>
    int entry;

    public AnimatorState State { get; private set; } = table.States[0];
    public bool HasEnded { get; private set; }
    public AnimatorState Upcoming => WayOut() is { } way ? table.Find(way.Target)! : State;

    public void Reset()
    {
        entry++;
        State = table.States[0];
        HasEnded = false;
        time = 0;
    }

    /// <summary>Shows the first state as if it had always been there.</summary>
    public void Begin()
    {
        Bind();
        (time, calls) = State.Motion switch
        {
            { IsLoop: true } => (0, 0),
            { } motion => (State.Length, motion.calls.Count),
            _ => (State.Length, 0),
        };
        Show(time);
        animator.Tell(animator.Entered, State);
    }

    /// <summary>False when nothing will happen any more by itself.</summary>
    public bool Advance(float seconds)
    {
        var now = entry;
        Play(seconds);
        if (now == entry && !HasEnded && State.Length - time <= Tolerance) End();
        if (now != entry) return true;
        var isLastMoment = HasEnded && time < State.Length;
        if (isLastMoment) return true;
        if (WayOut() is not { } way) return !HasEnded || State.Motion is { IsLoop: true };
        var spare = way.Waits ? Math.Min(time - State.Length, seconds) : 0;
        animator.Spend(way);
        Leave();
        if (now == entry) Enter(table.Find(way.Target)!, spare);
        return true;
    }

    Way? WayOut()
    {
        foreach (var way in table.Anywhere)
            if (animator.Holds(way) && table.Find(way.Target) is { } target && (target != State || animator.IsFired(way))) return way;
        foreach (var way in State.Ways)
            if ((!way.Waits || time >= State.Length) && animator.Holds(way) && table.Find(way.Target) != null) return way;
        return null;
    }

    void Enter(AnimatorState state, float spare)
    {
        entry++;
        (State, HasEnded, time, calls) = (state, false, 0, 0);
        Bind();
        Play(spare);
        animator.Tell(animator.Entered, state);
    }

    void Leave()
    {
        var now = entry;
        Call(float.PositiveInfinity);
        if (now == entry && !HasEnded) End();
        if (now == entry) animator.Tell(animator.Left, State);
    }

    void End()
    {
        HasEnded = true;
        animator.Tell(animator.Ended, State);
    }

    void Play(float seconds)
    {
        var before = time;
        time += seconds;
        if (State.Motion is not { } motion) return;
        if (!motion.IsLoop)
        {
            Show(time);
            Call(time);
            return;
        }
        if ((int)(time / motion.Length) > (int)(before / motion.Length))
        {
            Call(float.PositiveInfinity);
            calls = 0;
            for (var i = 0; i < motion.tracks.Count; i++) lines[i].IsDone = false;
        }
        Show(time % motion.Length);
        Call(time % motion.Length);
    }

    void Call(float until)
    {
        var now = entry;
        if (State.Motion is not { } motion) return;
        while (now == entry && calls < motion.calls.Count && motion.calls[calls].Time <= until)
            try { motion.calls[calls++].Action(animator.Object); }
            catch (Exception error) { animator.Stage.Report(error); }
    }

    void Bind()
    {
        if (State.Motion is not { } motion) return;
        for (var i = motion.tracks.Count - 1; i >= 0; i--)
        {
            var track = motion.tracks[i];
            lines[i] = new() { Node = animator.Bind(track) };
            if (track.From is { } from && lines[i].Node is { } node) track.Channel.Set(node, from);
        }
    }

    void Show(float at)
    {
        if (State.Motion is not { } motion) return;
        var now = entry;
        for (var i = 0; i < motion.tracks.Count && now == entry; i++)
        {
            ref var line = ref lines[i];
            var track = motion.tracks[i];
            if (line.IsDone || at < track.Start || line.Node is not { IsDestroyed: false } node) continue;
            if (!line.HasBegun) (line.HasBegun, line.From) = (true, track.From ?? track.Channel.Get(node));
            line.IsDone = at >= track.Start + track.Seconds;
            track.Channel.Set(node, track.At(at, line.From));
        }
    }

    /// <summary>What one line of the clip moves, and from where.</summary>
    struct Line
    {
        public SceneObject? Node;
        public Vector2 From;
        public bool HasBegun, IsDone;
    }
}
