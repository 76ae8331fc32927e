namespace GinRummy.Framework;

/// <summary>The current date and time.</summary>
public sealed class DateTimeProvider(TimeProvider? time = null)
{
    readonly TimeProvider time = time ?? TimeProvider.System;

    public DateTime Now => time.GetUtcNow().LocalDateTime;
    public DateTime UtcNow => time.GetUtcNow().UtcDateTime;

    /// <summary>In the clock's own time zone. In tests, that isn't the machine's.</summary>
    public DayOfWeek DayOfWeek => time.GetLocalNow().DayOfWeek;

    /// <summary>The time since 1970, as the servers count it.</summary>
    public TimeSpan TimestampNow => UtcNow.ToTimestamp();
}

/// <summary>Dates as the servers write them, and comparisons of dates whatever their time zones.</summary>
public static class TimeExtensions
{
    /// <summary>Tells the unit of a timestamp: a smaller number counts seconds, a larger one milliseconds.</summary>
    static readonly double TimestampMaxValueInSeconds = (DateTime.MaxValue - DateTime.UnixEpoch).TotalSeconds + 86_400;

    public static TimeSpan ToTimestamp(this DateTime date) => date.ToUniversalTime() - DateTime.UnixEpoch;

    /// <summary>
    /// The local date of a timestamp in seconds or milliseconds. One beyond all dates, such as that of what never ends, gives the nearest.
    /// </summary>
    public static DateTime ToDateTime(this double timestamp)
    {
        var seconds = timestamp < TimestampMaxValueInSeconds ? timestamp : timestamp / 1000;
        return seconds >= (DateTime.MaxValue - DateTime.UnixEpoch).TotalSeconds ? DateTime.MaxValue
            : seconds <= (DateTime.MinValue - DateTime.UnixEpoch).TotalSeconds ? DateTime.MinValue
            : DateTime.UnixEpoch.AddSeconds(seconds).ToLocalTime();
    }

    public static DateTime ToDateTime(this long timestamp) => ToDateTime((double)timestamp);
    public static DateTime ToDateTime(this int timestamp) => ToDateTime((double)timestamp);

    public static bool IsBefore(this DateTime a, DateTime b) => a.ToUniversalTime() < b.ToUniversalTime();
    public static bool IsAfter(this DateTime a, DateTime b) => a.ToUniversalTime() > b.ToUniversalTime();
    public static bool IsEqual(this DateTime a, DateTime b, TimeSpan tolerance = default) =>
        (a.ToUniversalTime() - b.ToUniversalTime()).Duration() <= tolerance;
}
