using System.Globalization;

namespace GinRummy.Framework;

/// <summary>The game's version as one number, as the servers want it: "2.15.3" is 2015003.</summary>
public sealed class ClientVersionService(string version)
{
    const int Fallback = 1003;

    readonly int number = ConvertToVersionNumber(version, Fallback);

    public int GetClientVersion() => number;

    public static int ConvertToVersionNumber(string version, int fallback)
    {
        var parts = version.Split('.');
        if (parts.Length > 3) return fallback;
        var sum = 0;
        foreach (var part in parts)
        {
            if (!int.TryParse(part, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number)) return fallback;
            sum = sum * 1000 + number;
        }
        return sum;
    }
}
