using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>
/// Does things later, on the server's clock, each in a transaction of its own. What must happen even if the server is off by then belongs
/// to <see cref="Feature.CatchUp()"/>.
/// </summary>
sealed class Timers(World world) : IDisposable
{
    static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    readonly World world = world;
    readonly HashSet<Alarm> ahead = [];

    /// <summary>The delay begins at the end of the transaction. Disposing the result cancels it.</summary>
    public IDisposable Set(TimeSpan delay, Action act)
    {
        var alarm = new Alarm(this, act);
        world.AfterSave(() =>
        {
            ahead.Add(alarm);
            alarm.Timer.Change(delay, Timeout.InfiniteTimeSpan);
        });
        return alarm;
    }

    void Ring(Alarm alarm)
    {
        try
        {
            world.Transact(() =>
            {
                if (!ahead.Contains(alarm)) return;
                alarm.Act();
                world.AfterSave(() => End(alarm));
            });
        }
        catch (ObjectDisposedException) { } // The server has ended in the meantime.
        catch (SqliteException error)
        {
            // The disk may be full, so this is tried again until there is room.
            world.Log.Error($"The outcome of a timer can't be saved yet: {error.Message}");
            world.AfterSave(() => alarm.Timer.Change(Pause, Timeout.InfiniteTimeSpan));
        }
        catch (Exception error)
        {
            world.Log.Error(error.ToString());
            world.AfterSave(() => End(alarm));
        }
    }

    void End(Alarm alarm)
    {
        ahead.Remove(alarm);
        alarm.Timer.Dispose();
    }

    public void Dispose() => world.AfterSave(() =>
    {
        foreach (var alarm in ahead.ToArray()) End(alarm);
    });

    sealed class Alarm : IDisposable
    {
        readonly Timers timers;

        public Alarm(Timers timers, Action act)
        {
            (this.timers, Act) = (timers, act);
            Timer = timers.world.Time.CreateTimer(_ => timers.Ring(this), null, Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        }

        public Action Act { get; }
        public ITimer Timer { get; }

        public void Dispose() => timers.world.AfterSave(() => timers.End(this));
    }
}
