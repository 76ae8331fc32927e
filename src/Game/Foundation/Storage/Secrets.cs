using System.Buffers.Text;
using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Game;

/// <summary>Preferences that are encrypted in their file.</summary>
sealed class Secrets(Preferences preferences, Device device)
{
    const string Mark = "aes:";
    const int NonceSize = 12, TagSize = 16;

    public void Set(string key, string value)
    {
        var text = Encoding.UTF8.GetBytes(value);
        var (nonce, tag, hidden) = (RandomNumberGenerator.GetBytes(NonceSize), new byte[TagSize], new byte[text.Length]);
        using var aes = new AesGcm(device.SecretKey, TagSize);
        aes.Encrypt(nonce, text, hidden, tag, Encoding.UTF8.GetBytes(key));
        preferences.Set(key, Mark + Convert.ToBase64String([.. nonce, .. tag, .. hidden]));
    }

    /// <summary>Null if there is no value, or it can't be read any more.</summary>
    public string? Get(string key)
    {
        if (!preferences.Has(key)) return null;
        var stored = preferences.GetText(key, preferences.GetFloat(key).ToString(CultureInfo.InvariantCulture));
        if (stored.StartsWith(Mark, StringComparison.Ordinal)) return Reveal(key, stored[Mark.Length..]);
        // The first versions of the game stored the values unencrypted.
        Set(key, stored);
        preferences.SaveForGood();
        return stored;
    }

    string? Reveal(string key, string stored)
    {
        try
        {
            if (Base64.IsValid(stored, out var size) && size >= NonceSize + TagSize)
            {
                var bytes = Convert.FromBase64String(stored);
                var text = new byte[size - NonceSize - TagSize];
                using var aes = new AesGcm(device.SecretKey, TagSize);
                aes.Decrypt(bytes[..NonceSize], bytes[(NonceSize + TagSize)..], bytes[NonceSize..][..TagSize], text,
                    Encoding.UTF8.GetBytes(key));
                return Encoding.UTF8.GetString(text);
            }
        }
        catch (AuthenticationTagMismatchException)
        {
            // The key was lost, or something else has changed the value.
        }
        Log.Warn("A stored login can't be read any more, such as on another computer. The game signs in anew.");
        preferences.Delete(key);
        return null;
    }
}
