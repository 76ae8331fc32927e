using System.Security.Cryptography;

namespace GinRummy.Server;

/// <summary>
/// Whole numbers up to a limit, from the system's secure source: whoever has seen some of them can't work out the others.
/// </summary>
sealed class SecureRandom : Random
{
    public override int Next(int maxValue) => RandomNumberGenerator.GetInt32(maxValue);

    public override int Next(int minValue, int maxValue) => RandomNumberGenerator.GetInt32(minValue, maxValue);
}
