namespace GinRummy.Game;

static class TimerUtil
{
    /// <summary>The days until a time, rounded up. Both times are in Unix seconds.</summary>
    public static int TimeSpanInDays(long targetTime, double currentTime) =>
        (int)Math.Ceiling(Math.Max(0, targetTime - currentTime) / 86_400);
}
