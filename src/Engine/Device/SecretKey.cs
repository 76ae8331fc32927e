using System.Buffers.Text;
using System.Security.Cryptography;

namespace GinRummy.Engine;

/// <summary>
/// A random key for this user on this machine. The system's key store holds it, or else a file that only its owner can read.
/// </summary>
static class SecretKey
{
    const string Name = "GinRummy";

    /// <summary>A key store may ask its user for a password first. The game doesn't wait for that.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(2);

    public static byte[] Load(string file, bool usesKeyStore)
    {
        if (File.Exists(file) && Decode(SafeFile.ReadText(file)) is { } known) return known;
        if (usesKeyStore && FromKeyStore() is { } kept) return kept;
        if (Decode(SafeFile.ReadOrMake(file, Make)) is { } shared) return shared;
        var made = Make();
        SafeFile.Write(file, made);
        return Decode(made)!;
    }

    static byte[]? FromKeyStore()
    {
        var search = Task.Run(() =>
        {
            if (KeyStore.Find(Name) is { } kept) return Decode(kept);
            var made = Make();
            return KeyStore.Keep(Name, made) ? Decode(made) : null;
        });
        try { return search.Wait(patience) ? search.Result : null; }
        catch (AggregateException) { return null; } // This system lacks the library.
    }

    static string Make() => Convert.ToBase64String(RandomNumberGenerator.GetBytes(32));

    static byte[]? Decode(string text) =>
        Base64.IsValid(text, out var length) && length == 32 ? Convert.FromBase64String(text) : null;
}
