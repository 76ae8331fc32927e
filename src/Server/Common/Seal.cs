using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Server;

/// <summary>
/// The checksum at the end of each stored record, written as a comment. A damaged byte that leaves valid JSON behind could otherwise turn
/// 5,000 chips into 5 without anybody noticing. Records of earlier versions have none.
/// </summary>
static class Seal
{
    const int SumLength = 16;

    static ReadOnlySpan<byte> Mark => "//"u8;

    public static byte[] Close(string kind, string key, ReadOnlySpan<byte> state) => [.. state, .. Mark, .. SumOf(kind, key, state)];

    /// <summary>The record without its checksum.</summary>
    public static byte[] Open(byte[] stored) => IsClosed(stored) ? stored[..^(SumLength + Mark.Length)] : stored;

    public static bool IsClosed(ReadOnlySpan<byte> stored) =>
        stored.Length > SumLength + Mark.Length && stored[^(SumLength + Mark.Length)..].StartsWith(Mark);

    /// <summary>Whether the record is as it was written, and under this name.</summary>
    public static bool IsIntact(string kind, string key, byte[] stored) =>
        IsClosed(stored) && SumOf(kind, key, Open(stored)).SequenceEqual(stored.AsSpan(^SumLength..));

    static byte[] SumOf(string kind, string key, ReadOnlySpan<byte> state) =>
        Encoding.UTF8.GetBytes(
            Convert.ToHexStringLower(SHA256.HashData([.. Encoding.UTF8.GetBytes($"{kind} {key} "), .. state]))[..SumLength]);
}
