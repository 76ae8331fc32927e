using System.Runtime.InteropServices;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>
/// How a text uses the room that it has. By default it breaks into lines, and ends in an ellipsis if even those don't fit.
/// </summary>
/// <param name="Shrinks">It becomes smaller to fit, but stays large enough to read.</param>
/// <param name="Overflows">It runs over the edges instead of being cut off.</param>
public readonly record struct TextFit(bool SingleLine = false, bool Shrinks = false, bool Overflows = false);

/// <summary>A text broken into lines.</summary>
public sealed partial class TextLayout
{
    /// <summary>No text shrinks below this size.</summary>
    internal const float LeastSize = 13;

    readonly List<Letter> letters = [], cut = [];
    readonly List<Line> lines = [];
    TextStyle style = new();
    SKSize area;
    Corner alignment;
    bool tears;

    readonly record struct Line(int Start, int End, float Width);

    /// <summary>Letters and inline pictures, without tags.</summary>
    public int Count => letters.Count;
    public int LineCount => lines.Count;

    /// <summary>The width that the text would take if there were room for its lines.</summary>
    public float PreferredWidth { get; private set; }

    /// <summary>The size of the text as it is broken into lines now.</summary>
    public SKSize Size { get; private set; }

    /// <summary>How much smaller than its style the text had to become.</summary>
    public float Scale { get; private set; } = 1;

    /// <summary>Whether the text didn't fit and ends in an ellipsis.</summary>
    public bool IsCut { get; private set; }

    float LineHeight => style.Size * style.LineHeight * Scale;
    List<Letter> Shown => IsCut ? cut : letters;

    /// <param name="pictures">Finds inline pictures by number or name. Without it, tags are shown as plain text.</param>
    public void Set(ReadOnlySpan<char> text, TextStyle style, Func<string, Picture?>? pictures = null)
    {
        this.style = style;
        letters.Clear();
        if (pictures == null || !text.ContainsAny('<', TextParser.QuoteStart)) TextParser.ParseLiteral(text, style, letters);
        else TextParser.Parse(text, style, pictures, letters);
        Join();
        FindLevels(isPlayers: pictures == null);
        hasPictures = letters.Exists(letter => letter.Picture != null);
        Measure();
        Arrange(new(float.MaxValue, float.MaxValue), Corner.TopLeft, new(SingleLine: true, Overflows: true));
    }

    /// <summary>
    /// Breaks the text into lines for an area. Text that doesn't fit becomes smaller, and is then cut off, as the fit allows.
    /// </summary>
    public void Arrange(SKSize area, Corner alignment, TextFit fit)
    {
        (this.area, this.alignment, Scale, IsCut) = (area, alignment, 1, false);
        Forget();
        var width = fit.SingleLine ? float.MaxValue : area.Width;
        var least = fit.Shrinks ? Math.Min(1, LeastSize / style.Size) : 1;
        Break(width);
        while (!Fits && Scale > least)
        {
            // A single line shrinks straight to the width. With several, smaller sizes are tried in turn, since the lines break differently
            // at each.
            var next =
                fit.SingleLine && Size.Width > area.Width ? Math.Min(Scale * area.Width / Size.Width, Scale * 0.999f) : Scale * 0.95f;
            // In steps, since the letters are kept for each size.
            Scale = Math.Max(MathF.Floor(next * 50) / 50, least);
            Break(width);
        }
        tears = false;
        if (!Fits && !fit.Overflows) Cut(width);
        else if (lines.Count > 1 && !fit.SingleLine && alignment.Fraction().X == 0.5f) Balance(width);
        Order();
    }

    /// <summary>Gives centred lines about the same length, so that no single word is left on the last line.</summary>
    void Balance(float width)
    {
        var (count, narrow, wide) = (lines.Count, 0f, width);
        for (var tries = 0; tries < 8; tries++)
        {
            var middle = (narrow + wide) / 2;
            Break(middle);
            (narrow, wide) = lines.Count == count && !tears ? (narrow, middle) : (middle, wide);
        }
        Break(wide);
    }

    /// <summary>Texts that may shrink do so before a word is torn apart.</summary>
    bool Fits => !tears && Size.Width <= area.Width + 0.01f && (Size.Height <= area.Height + 0.01f || lines.Count == 1);

    /// <summary>Gives each letter its width, and the space to the letter before it.</summary>
    void Measure()
    {
        var all = CollectionsMarshal.AsSpan(letters);
        for (var i = 0; i < all.Length; i++)
        {
            ref var letter = ref all[i];
            letter.Width = letter switch
            {
                { IsBreak: true } => 0,
                { Picture: { } picture } => PictureHeight(letter) * picture.Size.Width / picture.Size.Height,
                { Glyph: { } glyph } => glyph.Width * letter.Size,
                _ => 0,
            };
            if (i == 0 || letter.Glyph == null) continue;
            ref var before = ref all[i - 1];
            if (style.EqualDigits && (char.IsAsciiDigit((char)letter.Code) || char.IsAsciiDigit((char)before.Code))) continue;
            if (before.Glyph is { } left && left.Face == letter.Glyph.Face && before.Size == letter.Size)
                before.Width += left.Face.Kerning(left.Id, letter.Glyph.Id, before.Code, letter.Code) * letter.Size;
        }
    }

    static float PictureHeight(in Letter letter) => letter.Size * 1.15f;

    void Break(float width)
    {
        lines.Clear();
        tears = false;
        var shown = CollectionsMarshal.AsSpan(Shown);
        var (start, space, x, widest) = (0, -1, 0f, 0f);
        for (var i = 0; i < shown.Length; i++)
        {
            ref var letter = ref shown[i];
            var advance = letter.Width * Scale;
            if (letter.IsBreak)
            {
                letter.X = x;
                End(i + 1, x, shown);
                continue;
            }
            if (x + advance > width + 0.01f && i > start && !letter.IsSpace)
            {
                // Break at the last gap between words, or within a word that is longer than the line.
                var next = space >= 0 ? space + 1 : i;
                tears |= space < 0;
                End(next, shown[next - 1].X + (shown[next - 1].IsSpace ? 0 : shown[next - 1].Width * Scale), shown);
                i = next - 1;
                continue;
            }
            letter.X = x;
            x += advance;
            if (letter.IsSpace || letter.Code is '-' or '–' or '/' or >= 0x3040 and < 0xA000) space = i;
        }
        End(shown.Length, x, shown);
        Size = new(widest, lines.Count * LineHeight);
        if (Scale == 1 && width == float.MaxValue) PreferredWidth = widest;

        void End(int next, float length, ReadOnlySpan<Letter> shown)
        {
            lines.Add(new(start, next, length));
            widest = Math.Max(widest, length);
            (start, space, x) = (next, -1, 0);
        }
    }

    void Cut(float width)
    {
        var most = width < float.MaxValue ? Math.Max(1, (int)((area.Height + 0.01f) / LineHeight)) : 1;
        var end = lines[Math.Min(most, lines.Count) - 1].End;
        var face = Fonts.Get(style.Weight);
        IsCut = true;
        for (; end >= 0; end--)
        {
            while (end > 0 && letters[end - 1].IsSpace) end--;
            cut.Clear();
            cut.AddRange(letters[..end]);
            var dots = face.Find('…', false);
            var (size, colour) = end > 0 ? (letters[end - 1].Size, letters[end - 1].Colour) : (style.Size, null);
            var index = end < letters.Count ? letters[end].Index : 0;
            cut.Add(new()
            {
                Code = '…', Glyph = dots, Size = size, Width = dots.Width * size, Colour = colour, Index = index, Level = ground,
            });
            Break(width);
            if (lines.Count <= most && Size.Width <= area.Width + 0.01f) return;
        }
    }

    SKPoint StartOf(int line)
    {
        var share = alignment.Fraction();
        var x = area.Width == float.MaxValue ? 0 : (area.Width - lines[line].Width) * share.X;
        var y = area.Height == float.MaxValue ? 0 : (area.Height - Size.Height) * (1 - share.Y);
        return new(x, y + line * LineHeight);
    }

    /// <summary>The cursor's place before the character at an index of the text, and its height.</summary>
    public SKRect CaretAt(int index)
    {
        for (var line = 0; line < lines.Count; line++)
            for (var i = lines[line].Start; i < lines[line].End; i++)
                if (Shown[i].Index >= index) return Caret(line, i);
        return Caret(lines.Count - 1, lines[^1].End);
    }

    SKRect Caret(int line, int letter)
    {
        var from = StartOf(line);
        return SKRect.Create(from.X + CaretOf(line, letter), from.Y, 0, LineHeight);
    }

    /// <summary>The edge at which a letter begins, or at which the last one of a line ends.</summary>
    float CaretOf(int line, int letter)
    {
        var isEnd = letter == lines[line].End;
        if (isEnd && --letter < lines[line].Start) return 0;
        var (x, width, isLeft) = (Shown[letter].X, Shown[letter].Width * Scale, Shown[letter].Level == 1);
        return isEnd == isLeft ? x : x + width;
    }

    /// <summary>The index of the character whose beginning is nearest to a point; the text's length beyond its end.</summary>
    public int IndexAt(SKPoint point, int length)
    {
        var line = Math.Clamp((int)MathF.Floor((point.Y - StartOf(0).Y) / LineHeight), 0, lines.Count - 1);
        var x = point.X - StartOf(line).X;
        var (start, end, _) = lines[line];
        // Behind the space or break that ends a line, the next one begins.
        if (line < lines.Count - 1 && Shown[end - 1].IsSpace) end--;
        var nearest = Enumerable.Range(start, end - start + 1).MinBy(letter => Math.Abs(CaretOf(line, letter) - x));
        return nearest < Shown.Count ? Shown[nearest].Index : length;
    }
}
