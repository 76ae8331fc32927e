using System.Runtime.InteropServices;
using System.Text;

namespace GinRummy.Engine;

/// <remarks>
/// Letters are kept in the order in which they are read, so that lines break and end where a reader expects it. Arabic and Hebrew are read
/// from right to left. Once the lines are known, this puts their letters where they are seen.
/// </remarks>
partial class TextLayout
{
    /// <summary>In pairs. From right to left, each looks like the other.</summary>
    const string Mirrored = "()[]{}<>«»";

    /// <summary>The level of the text as a whole. See <see cref="Letter.Level"/>.</summary>
    byte ground;

    bool hasLevels;

    /// <summary>
    /// Gives letters that belong together their common shape. Arabic letters change beside each other, and several signs can make one flag,
    /// or one family.
    /// </summary>
    void Join()
    {
        for (var start = 0; start < letters.Count; start++)
        {
            if (letters[start].Glyph is not { } first) continue;
            var (end, isWord) = (start + 1, WritesLeft(letters[start]));
            while (end < letters.Count && (isWord ? WritesLeft(letters[end]) : IsPartOfSign(start, end))) end++;
            if (end == start + 1 && !isWord) continue;
            var joined = Join(first.Face, letters[start..end], isWord);
            letters.RemoveRange(start, end - start);
            letters.InsertRange(start, joined);
            start += joined.Count - 1;
        }
    }

    static List<Letter> Join(Face face, List<Letter> parts, bool isWord)
    {
        List<Letter> joined =
            [.. face.Join(parts.Select(letter => letter.Code)).Select(one => parts[one.Index] with { Glyph = one.Glyph })];
        if (isWord) joined.Reverse();
        // This machine has no such flag or family, and shows what it is made of.
        else if (joined.Count != 1) joined = [parts[0], .. parts.Skip(1).Where(letter => !JoinsSigns(letter.Code))];
        return joined;
    }

    static bool WritesLeft(in Letter letter) => letter.Glyph?.Face.WritesLeft(letter.Code) == true;

    bool IsPartOfSign(int start, int index) => JoinsSigns(letters[index].Code) || letters[index - 1].Code == 0x200D
        || index == start + 1 && IsHalfFlag(letters[start].Code) && IsHalfFlag(letters[index].Code);

    static bool IsHalfFlag(int code) => code is >= 0x1F1E6 and <= 0x1F1FF;

    /// <summary>What changes the sign before it, such as the colour of a skin, or joins it to the next one.</summary>
    static bool JoinsSigns(int code) => code is 0x200D or 0xFE0F or 0x20E3 or >= 0x1F3FB and <= 0x1F3FF or >= 0xE0020 and <= 0xE007F;

    /// <summary>Finds out which letters are read in which direction.</summary>
    /// <param name="isPlayers">
    /// What a player has written is read in the direction in which it begins. Our texts are read as our own words are, whatever names they
    /// begin with, and so are the numbers and signs beside a name in them.
    /// </param>
    void FindLevels(bool isPlayers)
    {
        ground = 0;
        if (!(hasLevels = letters.Exists(letter => WritesLeft(letter)))) return;
        var all = CollectionsMarshal.AsSpan(letters);
        if (isPlayers) ground = GroundOf(all);
        else if (letters.Exists(letter => letter.Quote == 0 && WritesLeft(letter))) ground = 1;
        for (int from = 0, to; from < all.Length; from = to)
        {
            for (to = from + 1; to < all.Length && all[to].Quote == all[from].Quote && !all[to - 1].IsBreak; to++) { }
            var part = all[from..to];
            Bidi.Find(part, ground == 0 && all[from].Quote > 0 ? GroundOf(part) : ground);
        }
        foreach (ref var letter in all)
            if (letter is { Level: 1, Glyph: { } glyph } && Mirrored.IndexOf((char)letter.Code) is >= 0 and var sign)
                letter.Glyph = glyph.Face.Find(Mirrored[sign ^ 1], false);
    }

    static byte GroundOf(ReadOnlySpan<Letter> text)
    {
        foreach (var letter in text)
            if (WritesLeft(letter)) return 1;
            else if (Rune.IsValid(letter.Code) && Rune.IsLetter(new(letter.Code))) return 0;
        return 0;
    }

    void Order()
    {
        if (!hasLevels) return;
        var shown = CollectionsMarshal.AsSpan(Shown);
        for (var line = 0; line < lines.Count; line++)
        {
            var (start, end, _) = lines[line];
            // The space at which a line was broken hangs over its edge.
            while (line < lines.Count - 1 && end > start && shown[end - 1].IsSpace) end--;
            var seen = Enumerable.Range(start, end - start).ToArray();
            for (var level = 2; level > 0; level--)
                for (int from = 0, to; from < seen.Length; from = to + 1)
                {
                    for (to = from; to < seen.Length && shown[seen[to]].Level >= level; to++) { }
                    Array.Reverse(seen, from, to - from);
                }
            var x = 0f;
            foreach (var index in seen)
            {
                shown[index].X = x;
                x += shown[index].Width * Scale;
            }
        }
    }
}
