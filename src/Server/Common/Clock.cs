namespace GinRummy.Server;

/// <summary>What the records know about the machine's clock, in Unix seconds.</summary>
sealed class Clock
{
    /// <summary>The latest time there has been, to the minute.</summary>
    public long Latest { get; set; }

    /// <summary>The last pause of more than a day. Perhaps nobody played, or perhaps the clock was put forward.</summary>
    public long PauseBegin { get; set; }
    public long PauseEnd { get; set; }

    /// <summary>By how much the clock is behind.</summary>
    public long Behind { get; set; }
}

partial class World
{
    TimeSpan behind;

    /// <summary>
    /// The machine's time. If its clock has been put back, time goes on from where the records left off, until the clock is right again:
    /// otherwise albums, jokers and seasons would be over by then.
    /// </summary>
    public DateTimeOffset UtcNow => Time.GetUtcNow() + behind;

    /// <summary>In Unix seconds.</summary>
    public long Now => UtcNow.ToUnixTimeSeconds();

    /// <summary>Counted from 1970.</summary>
    public long Today => Now / Day;

    /// <summary>Finds out whether the machine's clock can be right.</summary>
    void ReadClock()
    {
        var (clock, time) = (Records.The<Clock>(), Time.GetUtcNow().ToUnixTimeSeconds());
        // Earlier versions only remember until when the clubs have played.
        if (clock.Latest == 0) clock.Latest = Records.Find<ClubHouse>("")?.Until ?? 0;
        // Some hours don't count, since people put their clocks back when they travel.
        if (time >= clock.Latest - Day) clock.Behind = 0;
        // Within a pause, the clock was probably ahead, and is right again. Before the first season, its battery is empty.
        else if (time >= clock.PauseBegin && time < clock.PauseEnd && time >= Settings.Leagues.Begin.ToUnixTimeSeconds())
            (clock.Latest, clock.Behind) = (time, 0);
        else if (time + clock.Behind < clock.Latest - Day) clock.Behind = clock.Latest - time;

        var now = time + clock.Behind;
        if (clock.Latest > 0 && now > clock.Latest + Day) (clock.PauseBegin, clock.PauseEnd) = (clock.Latest, now);
        if (now > clock.Latest + 60) clock.Latest = now;
        behind = TimeSpan.FromSeconds(clock.Behind);
    }

    /// <summary>
    /// A time from the records, or the latest that it can be: a time further ahead was saved while the machine's clock was ahead, unless
    /// the clock is behind now. So only a time for which players have to wait may be shortened for good, and none until which they have
    /// something.
    /// </summary>
    public long AtMost(long time, TimeSpan ahead) => Math.Min(time, Now + (long)ahead.TotalSeconds);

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
}
