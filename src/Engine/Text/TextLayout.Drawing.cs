using System.Runtime.InteropServices;
using SkiaSharp;

namespace GinRummy.Engine;

/// <remarks>
/// A text that stays the same is drawn in one piece; one that changes in every frame is drawn letter by letter, which takes no memory.
/// </remarks>
partial class TextLayout
{
    /// <summary>After being drawn this many times without a change, a text is worth putting together.</summary>
    const int Still = 3;

    readonly List<(SKTextBlob Letters, SKColor? Colour)> pieces = [];
    int drawings;
    bool hasPictures;

    /// <summary>How many letters are shown, for texts that appear as if they were being typed.</summary>
    public int MostVisible { get; set { field = value; Forget(); } } = int.MaxValue;

    /// <summary>From the upper edge of a line to the foot of its letters, so that capitals stand in its middle.</summary>
    float Baseline => LineHeight / 2 + style.Size * Scale * 0.364f;

    internal void Draw(Painter painter, SKPoint at, SKColor? colour)
    {
        if (letters.Count == 0) return;
        if (drawings < Still && ++drawings == Still) PutTogether();
        if (style.Shadow.Alpha > 0) DrawLetters(painter, new(at.X, at.Y + style.Size * Scale * 0.06f), style.Shadow, isShadow: true);
        if (style.Outline.Alpha > 0)
        {
            painter.Outline = style.Size * Scale * 0.22f;
            DrawLetters(painter, at, style.Outline, isShadow: true);
            painter.Outline = 0;
        }
        DrawLetters(painter, at, colour ?? style.Colour);
        if (hasPictures) DrawPictures(painter, at);
    }

    void DrawLetters(Painter painter, SKPoint at, SKColor colour, bool isShadow = false)
    {
        if (drawings >= Still)
        {
            foreach (var (piece, own) in pieces) painter.Draw(piece, at.X, at.Y, isShadow ? colour : own ?? colour);
            return;
        }
        var shown = CollectionsMarshal.AsSpan(Shown);
        for (var line = 0; line < lines.Count; line++)
        {
            var from = StartOf(line) + at;
            for (var i = lines[line].Start; i < Math.Min(lines[line].End, MostVisible); i++)
            {
                ref readonly var letter = ref shown[i];
                if (letter.Glyph is not { } glyph || letter.IsSpace) continue;
                painter.Draw(glyph.Face.LetterOf(letter.Size * Scale, glyph.Id), from.X + letter.X, from.Y + Baseline,
                    isShadow ? colour : letter.Colour ?? colour);
            }
        }
    }

    /// <summary>Draws a single line in the middle of a curve, for words in a picture. They become as small as they must to fit.</summary>
    public void DrawAlong(SKPath curve, SKCanvas canvas)
    {
        using var way = new SKPathMeasure(curve);
        using var paint = new SKPaint { IsAntialias = true, Color = style.Colour };
        var scale = Math.Min(1, way.Length / PreferredWidth);
        var start = (way.Length - PreferredWidth * scale) / 2;
        foreach (var letter in letters)
        {
            if (letter.Glyph is not { } glyph || letter.IsSpace) continue;
            var middle = letter.Width / 2;
            using var turned = new SKAutoCanvasRestore(canvas);
            canvas.Concat(way.GetMatrix(start + (letter.X + middle) * scale, SKPathMeasureMatrixFlags.GetPositionAndTangent));
            canvas.Scale(scale);
            canvas.DrawText(glyph.Face.LetterOf(letter.Size, glyph.Id), -middle, 0, paint);
        }
    }

    void DrawPictures(Painter painter, SKPoint at)
    {
        for (var line = 0; line < lines.Count; line++)
            for (var i = lines[line].Start; i < Math.Min(lines[line].End, MostVisible); i++)
            {
                if (Shown[i] is not { Picture: { } picture } letter) continue;
                var from = StartOf(line) + at;
                var height = PictureHeight(letter) * Scale;
                painter.Draw(picture, SKRect.Create(from.X + letter.X, from.Y + (LineHeight - height) / 2, letter.Width * Scale, height));
            }
    }

    /// <summary>Joins all letters of the same colour into one piece.</summary>
    void PutTogether()
    {
        var colours = new List<SKColor?>();
        foreach (var letter in Shown)
            if (!colours.Contains(letter.Colour)) colours.Add(letter.Colour);
        var (glyphs, places) = (new List<ushort>(), new List<SKPoint>());
        foreach (var colour in colours)
        {
            using var builder = new SKTextBlobBuilder();
            SKFont? font = null;
            for (var line = 0; line < lines.Count; line++)
            {
                var from = StartOf(line);
                for (var i = lines[line].Start; i < Math.Min(lines[line].End, MostVisible); i++)
                {
                    var letter = Shown[i];
                    if (letter.Glyph is not { } glyph || letter.IsSpace || letter.Colour != colour) continue;
                    var next = glyph.Face.FontOf(letter.Size * Scale);
                    if (next != font) AddRun(builder, font);
                    font = next;
                    glyphs.Add(glyph.Id);
                    places.Add(new(from.X + letter.X, from.Y + Baseline));
                }
            }
            AddRun(builder, font);
            if (builder.Build() is { } piece) pieces.Add((piece, colour));
        }

        void AddRun(SKTextBlobBuilder builder, SKFont? font)
        {
            if (glyphs.Count > 0) builder.AddPositionedRun(CollectionsMarshal.AsSpan(glyphs), font!, CollectionsMarshal.AsSpan(places));
            glyphs.Clear();
            places.Clear();
        }
    }

    void Forget()
    {
        drawings = 0;
        foreach (var (piece, _) in pieces) piece.Dispose();
        pieces.Clear();
    }

    /// <summary>Reads the fonts and looks up common letters, so that the first text doesn't have to.</summary>
    internal static void WarmUp()
    {
        const string Letters = "The quick brown fox jumps over the lazy dog. Ein Text 0123456789,";
        using var surface = SKSurface.Create(new SKImageInfo(8, 8));
        var painter = new Painter(new RasterCache());
        painter.Begin(surface.Canvas, 1);
        foreach (var weight in new[] { 700, 500 })
        {
            var text = new TextLayout();
            text.Set(Letters, new TextStyle(17, weight));
            painter.Draw(text, default);
        }
        painter.End();
    }
}
