using System.Globalization;

namespace GinRummy.Game;

/// <summary>Abbreviates large numbers: 1.5K, 2.34M, 3B.</summary>
static class LocaleNumberFormatter
{
    /// <param name="format">"K", or "K8" to write numbers with fewer than eight digits in full.</param>
    public static string Format(string format, long value)
    {
        var digits = format.Trim().TrimStart('K');
        var isShort = int.TryParse(digits, CultureInfo.InvariantCulture, out var room) && CountDigits(value) < room;
        return isShort ? value.ToString("n0", CultureInfo.InvariantCulture) : Shorten(value);
    }

    public static string Shorten(long value)
    {
        var (unit, suffix) = Math.Abs((double)value) switch
        {
            > 999_999_999 => (1e9, "B"),
            > 999_999 => (1e6, "M"),
            >= 1000 => (1e3, "K"),
            _ => (1, ""),
        };
        return (value / unit).ToString("0.##", CultureInfo.InvariantCulture) + suffix;
    }

    public static int CountDigits(long value)
    {
        var digits = 1;
        while ((value /= 10) != 0) digits++;
        return digits;
    }
}
