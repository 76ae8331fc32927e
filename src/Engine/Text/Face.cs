using System.Collections.Concurrent;
using HarfBuzzSharp;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>A letter's shape and its width, for a font of size 1.</summary>
sealed record Glyph(Face Face, ushort Id, float Width);

/// <summary>The letters of one font. Each is looked up once, and so is the space between each pair.</summary>
sealed class Face
{
    static readonly Feature[] EqualWidths = [new(Tag.Parse("tnum"), 1)];

    /// <summary>Otherwise two letters such as "=>" would be measured as the arrow that the font can make of them.</summary>
    static readonly Feature[] NoArrows = [new(Tag.Parse("calt"), 0)];

    readonly SKTypeface typeface;
    readonly int weight;
    readonly Font? shaper;
    readonly float unit;
    readonly ConcurrentDictionary<(int Letter, bool EqualWidth), Glyph> glyphs = new();
    readonly ConcurrentDictionary<(ushort Left, ushort Right), float> kerning = new();
    readonly ConcurrentDictionary<float, SKFont> sizes = new();
    readonly ConcurrentDictionary<(float Size, ushort Glyph), SKTextBlob> letters = new();
    readonly ConcurrentDictionary<string, Face> fallbacks = new();
    readonly Lazy<Font>? joiner;

    public Face(SKData file, int weight)
    {
        typeface = SKTypeface.FromData(file);
        this.weight = weight;
        using var blob = new Blob(file.Data, (int)file.Size, MemoryMode.ReadOnly);
        using var face = new HarfBuzzSharp.Face(blob, 0);
        shaper = new Font(face);
        unit = 1f / face.UnitsPerEm;
    }

    /// <summary>A font of this machine, for letters that our own fonts lack.</summary>
    Face(SKTypeface typeface, int weight)
    {
        (this.typeface, this.weight) = (typeface, weight);
        joiner = new(() =>
        {
            using var face = new HarfBuzzSharp.Face((_, table) => Read(table));
            return new Font(face);
        });
    }

    /// <summary>One table of the font. A font with coloured signs is too large to be read as a whole.</summary>
    unsafe Blob Read(Tag table)
    {
        if (!typeface.TryGetTableData(table, out var data)) return Blob.Empty;
        fixed (byte* start = data) return new(new(start), data.Length, MemoryMode.Duplicate);
    }

    public SKTypeface Typeface => typeface;

    public Glyph Find(int letter, bool equalWidth) =>
        glyphs.TryGetValue((letter, equalWidth), out var glyph) ? glyph : glyphs.GetOrAdd((letter, equalWidth), Look(letter, equalWidth));

    Glyph Look(int letter, bool equalWidth)
    {
        var font = FontOf(64);
        if (!font.ContainsGlyph(letter) && shaper != null && Fonts.FindFallback(letter, weight) is { } other)
            return fallbacks.GetOrAdd(other.FamilyName, _ => new Face(other, weight)).Find(letter, false);
        if (shaper == null || !equalWidth || letter is < '0' or > '9')
        {
            var id = font.GetGlyph(letter);
            return new(this, id, font.MeasureText([id]) / font.Size);
        }
        // All digits get the width of the zero, since even the font's equal-width digits differ slightly.
        return new(this, Shape(EqualWidths, letter).First, Shape(EqualWidths, '0').Width);
    }

    /// <summary>How much closer together two letters are than their widths say, for a font of size 1.</summary>
    public float Kerning(ushort left, ushort right, int leftLetter, int rightLetter)
    {
        if (shaper == null) return 0;
        if (kerning.TryGetValue((left, right), out var space)) return space;
        space = Shape(NoArrows, leftLetter, rightLetter).Width - Shape([], leftLetter).Width - Shape([], rightLetter).Width;
        return kerning.GetOrAdd((left, right), space);
    }

    /// <summary>Whether a letter is written to the left of the one before it. Only fonts of this machine have such letters.</summary>
    public bool WritesLeft(int letter) => joiner != null && Bidi.WritesLeft(letter);

    /// <summary>
    /// The letters of a word as they are seen from left to right, each in the shape that it takes next to its neighbours. Several can have
    /// one shape together.
    /// </summary>
    public IEnumerable<(Glyph Glyph, int Index)> Join(IEnumerable<int> word)
    {
        using var buffer = new HarfBuzzSharp.Buffer();
        buffer.AddCodepoints([.. word]);
        buffer.GuessSegmentProperties();
        var font = joiner?.Value ?? shaper!;
        font.Shape(buffer);
        font.GetScale(out var size, out _);
        return [.. buffer.GlyphInfos.Zip(buffer.GlyphPositions,
            (glyph, place) => (new Glyph(this, (ushort)glyph.Codepoint, place.XAdvance / (float)size), (int)glyph.Cluster))];
    }

    (ushort First, float Width) Shape(Feature[] features, params ReadOnlySpan<int> text)
    {
        using var buffer = new HarfBuzzSharp.Buffer();
        buffer.AddCodepoints(text);
        buffer.GuessSegmentProperties();
        shaper!.Shape(buffer, features);
        var width = 0;
        foreach (var position in buffer.GetGlyphPositionSpan()) width += position.XAdvance;
        return ((ushort)buffer.GetGlyphInfoSpan()[0].Codepoint, width * unit);
    }

    public SKFont FontOf(float size) => sizes.TryGetValue(size, out var font) ? font : sizes.GetOrAdd(size, new SKFont(typeface, size)
    {
        Subpixel = true,
        LinearMetrics = true,
        Hinting = SKFontHinting.None,
        Edging = SKFontEdging.Antialias,
    });

    /// <summary>A single letter, ready to be drawn.</summary>
    public SKTextBlob LetterOf(float size, ushort glyph)
    {
        if (letters.TryGetValue((size, glyph), out var letter)) return letter;
        using var builder = new SKTextBlobBuilder();
        builder.AddRun([glyph], FontOf(size), default);
        return letters.GetOrAdd((size, glyph), builder.Build()!);
    }
}
