using System.Globalization;
using System.Text;

namespace GinRummy.Server;

/// <summary>What players may call themselves and their clubs.</summary>
static class Names
{
    /// <summary>Letters that are invisible, though they don't count as white space.</summary>
    static readonly Rune[] Blank = [new(0x115F), new(0x1160), new(0x2800), new(0x3164), new(0xFFA0)];

    /// <summary>A single line with something visible in it, which doesn't change the direction of the text around it.</summary>
    public static bool IsSound(string name) =>
        !TurnsWriting(name) && !name.Any(letter => char.IsControl(letter) || letter is '\u2028' or '\u2029')
            && name.EnumerateRunes().Any(IsVisible);

    /// <summary>Whether a text has marks that change the direction of writing, even in the text around it.</summary>
    public static bool TurnsWriting(string text) =>
        text.Any(letter => letter is '\u061C' or '\u200E' or '\u200F' or >= '\u202A' and <= '\u202E' or >= '\u2066' and <= '\u2069');

    /// <summary>
    /// With the same letter in place of the i with and the i without a dot. In Turkish they are two letters, each with its own capital, but
    /// many keyboards have only one, and for a search or a blocked word it should make no difference.
    /// </summary>
    public static string WithOneI(string text) => text.Replace('ı', 'i').Replace('İ', 'I');

    static bool IsVisible(Rune letter) => !Blank.Contains(letter) && !Rune.IsWhiteSpace(letter)
        && Rune.GetUnicodeCategory(letter) is not (UnicodeCategory.Format or UnicodeCategory.Control or UnicodeCategory.NonSpacingMark
            or UnicodeCategory.EnclosingMark or UnicodeCategory.PrivateUse or UnicodeCategory.Surrogate);
}
