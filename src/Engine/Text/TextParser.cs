using System.Globalization;
using System.Text;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>One letter or inline picture of a text, and where it is.</summary>
struct Letter
{
    public int Code;
    public Glyph? Glyph;
    public Picture? Picture;
    public float Size;
    public SKColor? Colour;

    /// <summary>Where the letter begins in the original text, tags included.</summary>
    public int Index;

    /// <summary>The name, or other text of a player, that it belongs to within a text of ours; 0 if it is ours.</summary>
    public int Quote;

    /// <summary>
    /// Odd if it is read from right to left, as Arabic and Hebrew are; even if not. A number between Arabic words has level 2.
    /// </summary>
    public byte Level;

    /// <summary>From the left end of its line, before alignment.</summary>
    public float X;
    public float Width;

    public readonly bool IsBreak => Code == '\n';
    public readonly bool IsSpace => Code is ' ' or '\n' or '\t';
}

/// <summary>Reads the tags of a text: color, b, size, br, and sprite for an inline picture. Anything else in brackets stays text.</summary>
ref struct TextParser(ReadOnlySpan<char> text, TextStyle style, Func<string, Picture?> pictures)
{
    /// <summary>Around what a player has written, where it may be read from right to left.</summary>
    public const char QuoteStart = '\u0002', QuoteEnd = '\u0003';

    readonly ReadOnlySpan<char> text = text;
    readonly Stack<SKColor> colours = new();
    readonly Stack<float> sizes = new();
    int bold, quote;

    /// <param name="pictures">Finds inline pictures by number or name.</param>
    public static void Parse(ReadOnlySpan<char> text, TextStyle style, Func<string, Picture?> pictures, List<Letter> letters) =>
        new TextParser(text, style, pictures).Parse(letters);

    /// <summary>Takes every character literally, for texts that players have written.</summary>
    public static void ParseLiteral(ReadOnlySpan<char> text, TextStyle style, List<Letter> letters)
    {
        var face = Fonts.Get(style.Weight);
        for (var i = 0; i < text.Length;)
        {
            Rune.DecodeFromUtf16(text[i..], out var rune, out var length);
            Add(letters, rune.Value, i, face, style, style.Size, null);
            i += length;
        }
    }

    void Parse(List<Letter> letters)
    {
        for (var i = 0; i < text.Length;)
        {
            if (text[i] == '<' && text[i..].IndexOf('>') is > 1 and var end && Apply(text.Slice(i + 1, end - 1), i, letters))
            {
                i += end + 1;
                continue;
            }
            if (text[i] is QuoteStart or QuoteEnd) quote = text[i] == QuoteStart ? i + 1 : 0;
            Rune.DecodeFromUtf16(text[i..], out var rune, out var length);
            Add(letters, rune.Value, i, Fonts.Get(bold > 0 ? 700 : style.Weight), style, Size,
                colours.TryPeek(out var colour) ? colour : null, quote);
            i += length;
        }
    }

    readonly float Size => sizes.TryPeek(out var size) ? size : style.Size;

    static void Add(List<Letter> letters, int code, int index, Face face, TextStyle style, float size, SKColor? colour,
        int quote = 0)
    {
        // Control characters have no shape; a carriage return before a line feed belongs to the same line break. U+FFFE isn't a character,
        // and no text with it can be normalised.
        if (code < ' ' && code is not ('\n' or '\t') || code == 0xFFFE) return;
        // Some keyboards write an accent after its letter. Where there is one letter for both, it is shown instead.
        if (code is >= 0x300 and < 0x370 && letters.Count > 0 && letters[^1] is { Picture: null } last
            && $"{new Rune(last.Code)}{new Rune(code)}".Normalize() is [var both])
        {
            letters[^1] = last with { Code = both, Glyph = face.Find(both, false) };
            return;
        }
        letters.Add(new()
        {
            Code = code,
            Glyph = code is '\n' or '\t' ? face.Find(' ', false) : face.Find(code, style.EqualDigits),
            Size = size,
            Colour = colour,
            Index = index,
            Quote = quote,
        });
    }

    bool Apply(ReadOnlySpan<char> tag, int index, List<Letter> letters)
    {
        var equals = tag.IndexOf('=');
        var name = (equals < 0 ? tag : tag[..equals]).Trim();
        var value = equals < 0 ? default : tag[(equals + 1)..].Trim().Trim("\"'");
        switch (name)
        {
            case "color" when Colours.Read(value.ToString()) is { } colour: colours.Push(colour); return true;
            case "/color": colours.TryPop(out _); return true;
            case "b": bold++; return true;
            case "/b": bold = Math.Max(0, bold - 1); return true;
            case "size" when SizeOf(value) is { } size: sizes.Push(size); return true;
            case "/size": sizes.TryPop(out _); return true;
            case "br": Add(letters, '\n', index, Fonts.Get(style.Weight), style, Size, null); return true;
            case "sprite" or "sprite name" or "sprite index" when equals > 0:
                if (pictures(value.ToString()) is { } picture)
                    letters.Add(new() { Code = 0xFFFC, Picture = picture, Size = Size, Index = index });
                return true;
            default: return false;
        }
    }

    readonly float? SizeOf(ReadOnlySpan<char> value)
    {
        var percent = value.EndsWith("%");
        if (!float.TryParse(value.TrimEnd('%'), CultureInfo.InvariantCulture, out var size) || size <= 0) return null;
        return percent ? Size * size / 100 : size;
    }
}
