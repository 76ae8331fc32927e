namespace GinRummy.Server;

sealed class Clock
{
    /// <summary>When the server last ran, in Unix seconds.</summary>
    public long Latest { get; set; }
}

/// <summary>Remembers the time, in case the machine forgets it.</summary>
sealed class Timekeeper(World world) : Feature
{
    public override void CatchUp()
    {
        world.Records.The<Clock>().Latest = world.Now;
        world.NoteTime();
    }
}

partial class World
{
    /// <summary>The latest time in the records, and the moment when this was.</summary>
    Reading last = new(default, 0);

    /// <summary>
    /// The machine's time, even if it may be wrong. Only before the first season its battery must be empty: at a start, or when the machine
    /// wakes up. Then time goes on from where the records left off, until the network has put the clock right.
    /// </summary>
    public DateTimeOffset UtcNow
    {
        get
        {
            var (time, known) = (Time.GetUtcNow(), last);
            return time < Settings.Leagues.Begin && time < known.Time ? known.Time + Time.GetElapsedTime(known.Moment) : time;
        }
    }

    /// <summary>In Unix seconds.</summary>
    public long Now => UtcNow.ToUnixTimeSeconds();

    /// <summary>A moment that is so long from now, in Unix seconds.</summary>
    public long In(TimeSpan time) => Now + (long)time.TotalSeconds;

    /// <summary>Counted from 1970. A day begins at the players' own midnight: the server runs on their machine.</summary>
    public long Today => DayOf(Now);

    public long DayOf(long time) => (time + (long)Time.LocalTimeZone.GetUtcOffset(DateTimeOffset.FromUnixTimeSeconds(time)).TotalSeconds) / Day;

    /// <summary>When a day begins, in Unix seconds.</summary>
    public long BeginOf(long day) =>
        day * Day - (long)Time.LocalTimeZone.GetUtcOffset(new DateTime(1970, 1, 1).AddDays(day)).TotalSeconds;

    /// <summary>
    /// A time from the records, or the latest that it can be: a time further ahead was saved while the machine's clock was wrong. Only a
    /// time for which players have to wait may be shortened for good, and none until which they have something.
    /// </summary>
    public long AtMost(long time, TimeSpan ahead) => Math.Min(time, In(ahead));

    /// <summary>
    /// Whether a time from the records is still to come. A time that is too far ahead was saved while the machine's clock was wrong, and
    /// doesn't count.
    /// </summary>
    public bool IsAhead(long time, TimeSpan most) => time > Now && time == AtMost(time, most);

    /// <summary>
    /// Whether something that has begun, as the records have it, is more than a day ahead: then the machine's clock was wrong. Some hours
    /// don't count. People put their clocks forward and back when they travel, and nothing should end because of that.
    /// </summary>
    public bool IsFarAhead(long begin) => begin > Now + Day;

    public void NoteTime() => last = new(DateTimeOffset.FromUnixTimeSeconds(Records.The<Clock>().Latest), Time.GetTimestamp());

    sealed record Reading(DateTimeOffset Time, long Moment);
}
