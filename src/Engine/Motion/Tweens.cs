using System.Numerics;
using System.Runtime.CompilerServices;

namespace GinRummy.Engine;

/// <summary>
/// Moves values over time, on the stage's clock. Screens mostly start tweens on their objects (see <see cref="Moving"/>) and use this class
/// for plain numbers and delayed calls.
/// </summary>
/// <remarks>
/// A movement that begins takes its object over from an older one of the same kind. The older one moves nothing any more but still ends at
/// its usual time, so that code waiting for it goes on. Likewise, no tween moves an object that is <see cref="SceneObject.IsHeld"/>.
/// </remarks>
public sealed class Tweens(Stage stage)
{
    readonly List<TweenRun> running = [];
    readonly Stack<TweenRun> spare = new();
    int lastId;

    public int Count => running.Count;

    /// <summary>Brings a number from one value to another.</summary>
    /// <param name="owner">An object or component. When it leaves the stage, the tween ends.</param>
    public Tween Value(float from, float to, float seconds, Action<float> update, object? owner = null)
    {
        var run = Start(owner, seconds);
        (run.From, run.To, run.Update) = (new(from, 0), new(to, 0), update);
        return new(run);
    }

    /// <summary>Counts from one whole number to another, evenly and exactly, however large they are.</summary>
    public Tween CountUp(long from, long to, float seconds, Action<long> update, object? owner = null) =>
        Value(0, 1, seconds, t => update(t >= 1 ? to : from + (long)Math.Round((to - from) * (double)t)), owner).Ease(Easing.Linear);

    /// <summary>Calls back after some time.</summary>
    public Tween Call(float seconds, Action action, object? owner = null) => new Tween(Start(owner, seconds)).Then(action);

    internal Tween Move(SceneObject node, Channel channel, Vector2 to, float seconds, SceneObject? target = null)
    {
        var run = Start(node, seconds);
        (run.Channel, run.To, run.Target) = (channel, to, target);
        return new(run);
    }

    /// <summary>Whether an object is on its way to another place, size or angle, or will be.</summary>
    public bool IsMoving(IPlaced it)
    {
        foreach (var run in running)
            if (run.Node == it.Object && run.Channel is { Part: not (Moved.Nothing or Moved.Opacity) }) return true;
        return false;
    }

    /// <summary>Stops all tweens of an owner where they are, without calling back.</summary>
    public void Cancel(object owner)
    {
        owner = (owner as IPlaced)?.Object ?? owner;
        for (var i = 0; i < running.Count; i++)
            if (running[i].Owner == owner) new Tween(running[i]).Cancel();
    }

    TweenRun Start(object? owner, float seconds)
    {
        var run = spare.TryPop(out var used) ? used : new TweenRun();
        run.Id = ++lastId;
        run.Node = (owner as IPlaced)?.Object;
        run.Owner = run.Node ?? owner;
        run.Begins = stage.Now;
        run.Seconds = seconds;
        running.Add(run);
        return run;
    }

    /// <summary>Ends the movements that the next tween takes over from.</summary>
    internal void TakeOver(TweenRun next)
    {
        var part = next.Channel!.Part;
        for (var i = 0; i < running.Count; i++)
        {
            var run = running[i];
            if (run.Node == next.Node && run.Began && run != next && run.Channel is { Part: not Moved.Nothing } channel
                && (channel.Part & ~part) == 0)
                run.LetGo();
        }
    }

    internal void Advance()
    {
        var count = running.Count;
        for (var i = 0; i < count; i++)
            try { running[i].Advance(this, stage.Now); }
            catch (Exception error)
            {
                running[i].End();
                stage.Report(error);
            }
        var kept = 0;
        for (var i = 0; i < running.Count; i++)
        {
            var run = running[i];
            if (run.Id != 0) running[kept++] = run;
            else spare.Push(run);
        }
        running.RemoveRange(kept, running.Count - kept);
    }

    /// <summary>Seconds until something moves or is called; infinity if nothing does.</summary>
    internal double UntilNext()
    {
        var next = double.PositiveInfinity;
        foreach (var run in running) next = Math.Min(next, run.Due - stage.Now);
        return next / Math.Max(stage.TimeScale, 0.001);
    }
}

/// <summary>A running tween. It can be kept for any length of time: once the tween is over, nothing here has any effect.</summary>
public readonly struct Tween
{
    readonly TweenRun? run;
    readonly int id;

    internal Tween(TweenRun run) => (this.run, id) = (run, run.Id);

    public bool IsRunning => run != null && run.Id == id;

    /// <summary>Chooses one of <see cref="Easing"/>, or a <see cref="Curve"/>.</summary>
    public Tween Ease(Func<float, float> easing)
    {
        if (IsRunning) run!.Easing = easing;
        return this;
    }

    /// <summary>Waits before it begins; the movement starts from where the object is then.</summary>
    public Tween After(float seconds)
    {
        if (IsRunning) run!.Begins += seconds;
        return this;
    }

    public Tween OnStart(Action action)
    {
        if (IsRunning) run!.OnStart += action;
        return this;
    }

    /// <summary>Calls back at the end, unless the tween is cancelled or its object leaves the stage before that.</summary>
    public Tween Then(Action action)
    {
        if (IsRunning) run!.OnEnd += action;
        return this;
    }

    /// <summary>Begins again at each end, until it is cancelled.</summary>
    public Tween Repeat()
    {
        if (IsRunning) run!.Repeats = true;
        return this;
    }

    /// <summary>Stops the tween where it is, without calling back. Awaiting it then throws, as with any cancelled task.</summary>
    public void Cancel()
    {
        if (!IsRunning) return;
        var waiting = run!.Waiting;
        run.Clear();
        waiting?.TrySetCanceled();
    }

    /// <summary>Done when the tween has ended, even if that is because its object left the stage, so nobody waits forever.</summary>
    public Task Task => IsRunning ? (run!.Waiting ??= new()).Task : Task.CompletedTask;

    public TaskAwaiter GetAwaiter() => Task.GetAwaiter();
}

/// <summary>The inner state of a tween. It is reused for other tweens, each time with a new id; 0 means that the tween is over.</summary>
sealed class TweenRun
{
    public int Id;
    public object? Owner;
    public SceneObject? Node, Target;
    public Channel? Channel;
    public Vector2 From, To;
    public Action<float>? Update;
    public Func<float, float> Easing = Engine.Easing.Default;
    public double Begins;
    public float Seconds;
    public bool Began, Repeats;
    public Action? OnStart, OnEnd;
    public TaskCompletionSource? Waiting;

    /// <summary>Whether it changes something on its way; a delayed call doesn't.</summary>
    bool Moves => Channel != null || Update != null;

    /// <summary>When it next has something to do. If its object is gone that is at once, so that waiting code goes on.</summary>
    public double Due => Node is { IsDestroyed: true } ? 0 : Moves ? Begins : Begins + Seconds;

    public void Advance(Tweens all, double now)
    {
        if (Id == 0) return;
        if (Node is { IsDestroyed: true })
        {
            End();
            return;
        }
        if (now < Begins) return;
        var id = Id;
        if (!Began)
        {
            if (Channel != null)
            {
                all.TakeOver(this);
                From = Channel.Get(Node!);
            }
            Began = true;
            OnStart?.Invoke();
        }
        if (Channel != null && Node!.IsHeld && (Channel.Part & Moved.Place) != 0) LetGo();
        var progress = Seconds > 0 ? Math.Min((float)((now - Begins) / Seconds), 1) : 1;
        if (Id == id && Moves) Show(Easing(progress));
        if (Id != id || progress < 1) return;
        if (Repeats)
        {
            Begins = Math.Max(Begins + Seconds, now - Seconds);
            OnEnd?.Invoke();
        }
        else
        {
            var onEnd = OnEnd;
            var waiting = Waiting;
            Clear();
            try { onEnd?.Invoke(); }
            finally { waiting?.TrySetResult(); }
        }
    }

    void Show(float part)
    {
        if (Target is { IsDestroyed: false }) To = Target.WorldPosition;
        var value = Vector2.Lerp(From, To, part);
        if (Channel != null) Channel.Set(Node!, value);
        else Update!(value.X);
    }

    /// <summary>Stops moving anything, but still ends at its usual time.</summary>
    public void LetGo()
    {
        Channel = null;
        if (Repeats) End();
    }

    /// <summary>Ends it and completes its task, without calling back.</summary>
    public void End()
    {
        var waiting = Waiting;
        Clear();
        waiting?.TrySetResult();
    }

    public void Clear()
    {
        (Id, Owner, Node, Target, Channel, Update, OnStart, OnEnd, Waiting) = (0, null, null, null, null, null, null, null, null);
        (Easing, Began, Repeats) = (Engine.Easing.Default, false, false);
    }
}
