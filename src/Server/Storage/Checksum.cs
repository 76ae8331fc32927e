using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Server;

/// <summary>
/// The end of each stored record, written as comments: the number of the change that saved it, and a checksum. A damaged byte that leaves
/// valid JSON behind could otherwise turn 5,000 chips into 5 without anybody noticing.
/// </summary>
static class Checksum
{
    const int SumLength = 16;

    static ReadOnlySpan<byte> Mark => "//"u8;

    public static byte[] Add(string kind, string key, ReadOnlySpan<byte> state, int change)
    {
        byte[] numbered = [.. state, .. Encoding.UTF8.GetBytes(FormattableString.Invariant($"/*{change}*/"))];
        return [.. numbered, .. Mark, .. SumOf(kind, key, numbered)];
    }

    /// <summary>The record alone.</summary>
    public static byte[] Remove(byte[] stored) => Split(stored, out _).ToArray();

    /// <summary>The number of the change that saved the record. 0: it isn't known.</summary>
    public static int ChangeOf(byte[] stored)
    {
        Split(stored, out var change);
        return change;
    }

    static ReadOnlySpan<byte> Split(byte[] stored, out int change)
    {
        change = 0;
        var rest = WithoutSum(stored);
        var start = rest.EndsWith("*/"u8) ? rest.LastIndexOf("/*"u8) : -1;
        return start >= 0 && int.TryParse(rest[(start + 2)..^2], CultureInfo.InvariantCulture, out change) ? rest[..start] : rest;
    }

    static bool HasSum(ReadOnlySpan<byte> stored) =>
        stored.Length > SumLength + Mark.Length && stored[^(SumLength + Mark.Length)..].StartsWith(Mark);

    /// <summary>Whether the record is as it was written, and under this name.</summary>
    public static bool IsIntact(string kind, string key, byte[] stored) =>
        HasSum(stored) && SumOf(kind, key, WithoutSum(stored)).SequenceEqual(stored.AsSpan(^SumLength..));

    static ReadOnlySpan<byte> WithoutSum(ReadOnlySpan<byte> stored) =>
        HasSum(stored) ? stored[..^(SumLength + Mark.Length)] : stored;

    static byte[] SumOf(string kind, string key, ReadOnlySpan<byte> state) =>
        Encoding.UTF8.GetBytes(
            Convert.ToHexStringLower(SHA256.HashData([.. Encoding.UTF8.GetBytes($"{kind} {key} "), .. state]))[..SumLength]);
}
