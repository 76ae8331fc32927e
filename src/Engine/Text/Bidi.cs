using System.Globalization;
using System.Text;

namespace GinRummy.Engine;

/// <summary>
/// Bidirectional text: finds out in which direction each letter is read, where Arabic or Hebrew meets other scripts. The rules are those of
/// Unicode, so that a text looks as it did where the player wrote it.
/// </summary>
static class Bidi
{
    /// <summary>What a letter does to the signs beside it.</summary>
    enum Kind : byte { Sign, Left, Right, Arabic, Number, ArabicNumber, Unit, Comma, Plus, Accent }

    const string Brackets = "()[]{}";

    /// <summary>Whether a letter is written to the left of the one before it. Numbers never are.</summary>
    public static bool WritesLeft(int code) => IsHebrew(code) || IsArabic(code) && KindOf(code) is Kind.Arabic or Kind.Accent;

    static bool IsHebrew(int code) => code is >= 0x590 and < 0x600 or >= 0x7C0 and < 0x860 or >= 0xFB1D and < 0xFB50;

    static bool IsArabic(int code) =>
        code is >= 0x600 and < 0x7C0 or >= 0x860 and < 0x900 or >= 0xFB50 and < 0xFE00 or >= 0xFE70 and < 0xFEFF;

    /// <summary>Gives each letter its <see cref="Letter.Level"/>.</summary>
    /// <param name="ground">The level of the text as a whole: 1 if it is read from right to left.</param>
    public static void Find(Span<Letter> letters, byte ground)
    {
        var kinds = new Kind[letters.Length];
        var edge = ground == 1 ? Kind.Right : Kind.Left;
        for (var i = 0; i < kinds.Length; i++)
        {
            kinds[i] = KindOf(letters[i].Code);
            if (kinds[i] == Kind.Accent) kinds[i] = i > 0 ? kinds[i - 1] : edge;
        }
        ReadNumbers(kinds, edge);
        ReadBrackets(letters, kinds, edge);
        ReadSigns(kinds, edge);
        for (var i = 0; i < kinds.Length; i++)
            letters[i].Level = (byte)(kinds[i] == Kind.Right ? 1 : kinds[i] == Kind.Left && ground == 0 ? 0 : 2);
    }

    static Kind KindOf(int code) => code switch
    {
        >= '0' and <= '9' or >= 0x6F0 and <= 0x6F9 => Kind.Number,
        >= 0x660 and <= 0x669 or 0x66B or 0x66C => Kind.ArabicNumber,
        '+' or '-' or '−' => Kind.Plus,
        ',' or '.' or ':' or '/' or 0xA0 or '،' => Kind.Comma,
        '%' or '#' or '°' or '‰' or '٪' => Kind.Unit,
        _ => (Rune.IsValid(code) ? Rune.GetUnicodeCategory(new(code)) : UnicodeCategory.OtherNotAssigned) switch
        {
            UnicodeCategory.NonSpacingMark or UnicodeCategory.EnclosingMark or UnicodeCategory.Format => Kind.Accent,
            _ when IsHebrew(code) => Kind.Right,
            _ when IsArabic(code) => Kind.Arabic,
            UnicodeCategory.CurrencySymbol => Kind.Unit,
            <= UnicodeCategory.LetterNumber => Kind.Left,
            _ => Kind.Sign,
        },
    };

    /// <summary>A number keeps its commas and units: "1,000.50", "3:2" and "50%" stay as they are.</summary>
    static void ReadNumbers(Span<Kind> kinds, Kind edge)
    {
        var last = edge;
        foreach (ref var kind in kinds)
            if (kind is Kind.Left or Kind.Right or Kind.Arabic) last = kind;
            else if (kind == Kind.Number && last == Kind.Arabic) kind = Kind.ArabicNumber;
        for (var i = 1; i < kinds.Length - 1; i++)
        {
            var joins = (kinds[i], kinds[i - 1]) is (Kind.Comma, Kind.Number or Kind.ArabicNumber) or (Kind.Plus, Kind.Number);
            if (joins && kinds[i - 1] == kinds[i + 1]) kinds[i] = kinds[i - 1];
        }
        for (var i = 1; i < kinds.Length; i++)
            if (kinds[i] == Kind.Unit && kinds[i - 1] == Kind.Number) kinds[i] = Kind.Number;
        for (var i = kinds.Length - 2; i >= 0; i--)
            if (kinds[i] == Kind.Unit && kinds[i + 1] == Kind.Number) kinds[i] = Kind.Number;
        last = edge;
        foreach (ref var kind in kinds)
        {
            if (kind == Kind.Arabic) kind = Kind.Right;
            else if (kind == Kind.Number && last == Kind.Left) kind = Kind.Left;
            else if (kind is Kind.Unit or Kind.Comma or Kind.Plus) kind = Kind.Sign;
            if (kind is Kind.Left or Kind.Right) last = kind;
        }
    }

    /// <summary>Both brackets of a pair belong to the text as a whole, or to what is between and before them.</summary>
    static void ReadBrackets(ReadOnlySpan<Letter> letters, Span<Kind> kinds, Kind edge)
    {
        var (open, pairs) = (new List<(int Place, int Closing)>(), new List<(int Start, int End)>());
        for (var i = 0; i < kinds.Length; i++)
        {
            var bracket = kinds[i] == Kind.Sign ? Brackets.AsSpan().IndexOf((char)letters[i].Code) : -1;
            if (bracket < 0) continue;
            if (bracket % 2 == 0) open.Add((i, Brackets[bracket + 1]));
            else if (open.FindLastIndex(one => one.Closing == Brackets[bracket]) is >= 0 and var match)
            {
                pairs.Add((open[match].Place, i));
                open.RemoveRange(match, open.Count - match);
            }
        }
        pairs.Sort();
        foreach (var (start, end) in pairs)
        {
            var (hasSame, hasOther) = (false, false);
            foreach (var kind in kinds[(start + 1)..end])
                if (kind != Kind.Sign) _ = SideOf(kind) == edge ? hasSame = true : hasOther = true;
            if (!hasSame && !hasOther) continue;
            var before = start - 1;
            while (before >= 0 && kinds[before] == Kind.Sign) before--;
            kinds[start] = kinds[end] = hasSame || before < 0 ? edge : SideOf(kinds[before]);
        }
    }

    /// <summary>Signs and spaces belong to what is on both sides of them, or else to the text as a whole.</summary>
    static void ReadSigns(Span<Kind> kinds, Kind edge)
    {
        for (int from = 0, to; from < kinds.Length; from = to + 1)
        {
            for (to = from; to < kinds.Length && kinds[to] == Kind.Sign; to++) { }
            var before = from > 0 ? SideOf(kinds[from - 1]) : edge;
            var after = to < kinds.Length ? SideOf(kinds[to]) : edge;
            kinds[from..to].Fill(before == after ? before : edge);
        }
    }

    static Kind SideOf(Kind kind) => kind == Kind.Left ? Kind.Left : Kind.Right;
}
