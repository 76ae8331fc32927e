using System.Collections;

namespace GinRummy.Engine;

/// <summary>What a routine can yield to wait for something. Yielding null waits for the next frame.</summary>
public static class Wait
{
    /// <summary>Seconds of game time.</summary>
    public static object Seconds(float seconds) => new Delay(seconds, Real: false);

    /// <summary>Seconds of real time, however fast the game runs.</summary>
    public static object RealSeconds(float seconds) => new Delay(seconds, Real: true);

    public static IWait Until(Func<bool> condition) => new Condition(condition);

    internal sealed record Delay(float Time, bool Real);

    sealed class Condition(Func<bool> met) : IWait
    {
        public bool KeepWaiting => !met();
    }
}

/// <summary>A custom condition to wait for, checked once a frame.</summary>
public interface IWait
{
    bool KeepWaiting { get; }
}

/// <summary>A running routine. Yield it in another one to wait for its end.</summary>
public sealed class Routine
{
    internal readonly Stack<IEnumerator> steps = new();
    internal object? waitsFor;
    internal double due;

    readonly Routines runner;

    internal Routine(Routines runner, IEnumerator steps, object? owner)
    {
        this.runner = runner;
        this.steps.Push(steps);
        Owner = Routines.Own(owner);
    }

    internal object? Owner { get; }
    internal bool Advancing { get; set; }
    internal bool Stopped { get; set; }

    public bool IsDone { get; internal set; }
    public Exception? Error { get; internal set; }

    public void Stop() => runner.Stop(this);
}

/// <summary>
/// Runs methods that yield between their steps. A step can yield null (next frame), a <see cref="Wait"/>, an <see cref="IWait"/>,
/// a task, another routine, or an enumerator, which runs as part of it.
/// </summary>
public sealed class Routines(Stage stage)
{
    readonly List<Routine> running = [];

    /// <summary>Runs the first step at once. The routine ends with its owner, if it has one.</summary>
    public Routine Start(IEnumerator steps, object? owner = null)
    {
        var routine = new Routine(this, steps, owner);
        running.Add(routine);
        Step(routine);
        return routine;
    }

    /// <summary>Stops a routine where it is waiting; its finally blocks run.</summary>
    public void Stop(Routine routine)
    {
        if (routine.IsDone || routine.Stopped) return;
        routine.Stopped = true;
        if (!routine.Advancing) End(routine);
    }

    public void StopAll(object owner)
    {
        foreach (var routine in running.ToArray())
            if (routine.Owner == Own(owner)) Stop(routine);
    }

    /// <summary>What a component starts belongs to its object, and ends with it.</summary>
    internal static object? Own(object? owner) => (owner as IPlaced)?.Object ?? owner;

    internal void Advance()
    {
        var count = running.Count;
        for (var i = 0; i < count; i++)
            try
            {
                if (!running[i].IsDone && !Waits(running[i])) Step(running[i]);
            }
            catch (Exception failure)
            {
                // Its condition failed.
                Fail(running[i], failure);
            }
        running.RemoveAll(static routine => routine.IsDone);
    }

    /// <summary>Seconds until a routine has to run; infinity if none are waiting.</summary>
    internal double UntilNext()
    {
        var next = double.PositiveInfinity;
        foreach (var routine in running)
        {
            if (routine.IsDone) continue;
            var seconds = routine.waitsFor switch
            {
                Wait.Delay { Real: true } => routine.due - stage.RealTime,
                Wait.Delay => (routine.due - stage.Now) / Math.Max(stage.TimeScale, 0.001),
                Task { IsCompleted: false } or Routine { IsDone: false } => double.PositiveInfinity,
                _ => 0,
            };
            next = Math.Min(next, seconds);
        }
        return next;
    }

    bool Waits(Routine routine) => routine.waitsFor switch
    {
        null => false,
        Wait.Delay delay => (delay.Real ? stage.RealTime : stage.Now) < routine.due - 1e-6,
        IWait wait => wait.KeepWaiting,
        Task task => !task.IsCompleted,
        Routine other => !other.IsDone,
        _ => false,
    };

    void Step(Routine routine)
    {
        if (routine.waitsFor is Task { IsFaulted: true } task)
        {
            Fail(routine, task.Exception.InnerException!);
            return;
        }
        if (routine.waitsFor is Routine { Error: { } error })
        {
            End(routine, error);
            return;
        }
        routine.Advancing = true;
        try
        {
            while (!routine.Stopped && routine.steps.TryPeek(out var steps))
            {
                if (!steps.MoveNext())
                {
                    routine.steps.Pop();
                    (steps as IDisposable)?.Dispose();
                    continue;
                }
                if (steps.Current is IEnumerator nested)
                {
                    routine.steps.Push(nested);
                    continue;
                }
                routine.waitsFor = steps.Current;
                if (routine.waitsFor is Wait.Delay delay) routine.due = (delay.Real ? stage.RealTime : stage.Now) + delay.Time;
                if (routine.waitsFor is Task { IsCompletedSuccessfully: true } or Routine { IsDone: true, Error: null }) continue;
                break;
            }
        }
        catch (Exception failure)
        {
            Fail(routine, failure);
            return;
        }
        finally
        {
            routine.Advancing = false;
        }
        if (routine.Stopped || routine.steps.Count == 0) End(routine);
        else if (routine.waitsFor is Task pending)
            pending.ContinueWith(_ => stage.Window.Wake(), TaskContinuationOptions.ExecuteSynchronously);
    }

    void Fail(Routine routine, Exception error)
    {
        End(routine, error);
        stage.Report(error);
    }

    void End(Routine routine, Exception? error = null)
    {
        if (routine.IsDone) return;
        routine.Error = error;
        routine.IsDone = true;
        while (routine.steps.TryPop(out var steps))
        {
            try { (steps as IDisposable)?.Dispose(); }
            catch (Exception failure) { stage.Report(failure); }
        }
    }
}
