using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Engine;

/// <summary>
/// A short text that nothing could replace, such as who the player is. It is stored twice, the second time with a checksum, so that a
/// damaged file is noticed and restored.
/// </summary>
public sealed class SureText(string file)
{
    const int SumLength = 16;

    readonly string copy = file + ".copy";

    public bool Exists => File.Exists(file) || File.Exists(copy);

    public void Write(string text)
    {
        WriteCopy(text);
        SafeFile.Write(file, text);
    }

    void WriteCopy(string text) => SafeFile.Write(copy, SumOf(text) + text);

    /// <summary>The text, which is made if there is none. Empty if nothing is left of it.</summary>
    public string ReadOrMake(Func<string> make)
    {
        var spare = ReadCopy();
        // A damaged disk may return zeros. Taken for an id, they would be the same for everybody.
        var text = SafeFile.ReadOrMake(file, () => spare ?? make()).Replace("\0", "").Trim();
        if (spare == null && text != "") WriteCopy(text);
        if (spare == null || spare == text) return text;
        SafeFile.Write(file, spare);
        return spare;
    }

    /// <summary>Null if it isn't there, or damaged too.</summary>
    string? ReadCopy() =>
        File.Exists(copy) && SafeFile.ReadText(copy) is { Length: > SumLength } sealedText
        && sealedText[SumLength..] is var text && sealedText[..SumLength] == SumOf(text) ? text : null;

    static string SumOf(string text) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..SumLength];

    /// <summary>The copy goes first: without the file, nobody would find it again.</summary>
    public void Delete()
    {
        SafeFile.Delete(copy);
        SafeFile.Delete(file);
    }
}
