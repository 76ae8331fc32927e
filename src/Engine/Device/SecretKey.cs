using System.Buffers.Text;
using System.Security.Cryptography;

namespace GinRummy.Engine;

/// <summary>
/// A random key for this user on this machine. The system's key store holds it, or else a file that only its owner can read.
/// </summary>
static class SecretKey
{
    const string Name = "GinRummy";

    public static byte[] Load(string file, bool usesKeyStore)
    {
        if (File.Exists(file) && Decode(SafeFile.ReadText(file)) is { } known) return known;
        if (usesKeyStore && FromKeyStore() is { } kept) return kept;
        var made = Make();
        SafeFile.Write(file, made);
        return Decode(made)!;
    }

    /// <summary>This may take a while: some key stores first ask their user for a password.</summary>
    static byte[]? FromKeyStore()
    {
        try
        {
            if (KeyStore.Find(Name) is { } kept) return Decode(kept);
            var made = Make();
            return KeyStore.Keep(Name, made) ? Decode(made) : null;
        }
        catch (Exception error) when (error is TypeLoadException or BadImageFormatException)
        {
            return null; // This system lacks the library.
        }
    }

    static string Make() => Convert.ToBase64String(RandomNumberGenerator.GetBytes(32));

    static byte[]? Decode(string text) =>
        Base64.IsValid(text, out var length) && length == 32 ? Convert.FromBase64String(text) : null;
}
