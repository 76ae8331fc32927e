using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>What a graphic draws with. Its object's rectangle is (0, 0) to <see cref="Size"/>, y pointing down.</summary>
public sealed class Painter
{
    static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear);

    readonly RasterCache rasters;
    readonly SKPaint paint = new() { StrokeJoin = SKStrokeJoin.Round };
    readonly Dictionary<(SKColor Tint, int Grey, int Light), SKColorFilter> filters = [];

    SKCanvas canvas = null!;
    Strips? turned;
    int framesOnCard;

    internal Painter(RasterCache rasters) => this.rasters = rasters;

    /// <summary>For drawings that this painter has no method for. It costs more, so use it only for things that don't move.</summary>
    public SKCanvas Canvas
    {
        get
        {
            turned?.Draw();
            return canvas;
        }
    }

    /// <summary>Pixels of the window for each unit of the stage.</summary>
    public float PixelsPerUnit { get; private set; } = 1;

    /// <summary>The product of the opacities of the object and all its ancestors.</summary>
    public float Opacity { get; internal set; } = 1;

    /// <summary>The light of the object and all its ancestors together, from -1 to 1.</summary>
    public float Light { get; internal set; }

    public SKSize Size { get; internal set; }

    /// <summary>Draws only the outlines of letters, this thick; 0 for whole letters.</summary>
    internal float Outline { set => (paint.IsStroke, paint.StrokeWidth) = (value > 0, value); }

    internal void Begin(SKCanvas canvas, float pixelsPerUnit)
    {
        if (this.canvas != canvas) turned = Pixels.Of(canvas) is { } memory ? new(memory) : null;
        this.canvas = canvas;
        PixelsPerUnit = pixelsPerUnit;
        rasters.BeginFrame(pixelsPerUnit);
    }

    internal void End()
    {
        turned?.Draw();
        // Only after the second frame, so that the first one is shown without delay.
        if (canvas.Context != null && ++framesOnCard == 2) TryAllKinds();
    }

    /// <summary>
    /// A graphics card's driver stops for up to a tenth of a second whenever something is drawn in a new way. This makes it do so now, and
    /// not when the first card flies.
    /// </summary>
    void TryAllKinds()
    {
        Opacity = 0.01f;
        var dot = SKRect.Create(2, 2);
        var plain = Picture.Paint(2, 2, canvas => canvas.Clear(SKColors.Black));
        canvas.Save();
        canvas.RotateDegrees(1);
        Draw(plain, dot);
        Draw(plain, dot, SKColors.Red);
        Draw(Shapes.Panel(2, SKColors.Black), SKRect.Create(9, 9));
        Fill(dot, SKColors.Black);
        canvas.Restore();
    }

    /// <param name="tint">Multiplies the picture's colours.</param>
    /// <param name="grey">From 0, in colour, to 1, without any.</param>
    public void Draw(Picture picture, SKRect area, SKColor? tint = null, float grey = 0)
    {
        var matrix = canvas.TotalMatrix;
        var scale = RasterScale(matrix);
        if (area.Width <= 0 || area.Height <= 0 || scale <= 0) return;
        Prepare(tint ?? SKColors.White, grey);
        if (picture.IsStretchable) DrawStretched(picture, area, scale, matrix);
        else DrawWhole(picture, area, scale, matrix);
    }

    /// <summary>
    /// Draws one of many pieces. All are rasterised at the size of the largest, because a graphics card draws pieces of one image in one go.
    /// </summary>
    /// <param name="largest">The scale of the largest piece.</param>
    /// <param name="degrees">How far it is turned around its middle.</param>
    /// <param name="tilt">How much of its height can be seen, from 0 to 1.</param>
    public void Draw(Picture picture, SKPoint middle, float scale, float largest, float degrees, float tilt)
    {
        var (before, width, height) = (canvas.TotalMatrix, picture.Size.Width, picture.Size.Height * tilt);
        var sharp = RasterScale(before) * largest;
        if (height <= 0 || sharp <= 0) return;
        canvas.Translate(middle);
        canvas.RotateDegrees(degrees);
        canvas.Scale(scale);
        Prepare(SKColors.White, 0);
        DrawWhole(picture, SKRect.Create(-width / 2, -height / 2, width, height), sharp, canvas.TotalMatrix);
        canvas.SetMatrix(before);
    }

    public void Fill(SKRect area, SKColor colour)
    {
        Prepare(SKColors.White, 0);
        paint.Color = colour.WithAlpha(Alpha(colour.Alpha));
        Canvas.DrawRect(area, paint);
    }

    /// <param name="at">The upper left corner of the area that the text was arranged in.</param>
    /// <param name="colour">Replaces the style's colour.</param>
    public void Draw(TextLayout text, SKPoint at, SKColor? colour = null) => text.Draw(this, at, colour);

    internal void Draw(SKTextBlob letters, float x, float y, SKColor colour)
    {
        Prepare(SKColors.White, 0);
        paint.Color = colour.WithAlpha(Alpha(colour.Alpha));
        Canvas.DrawText(letters, x, y, paint);
    }

    void DrawWhole(Picture picture, SKRect area, float scale, in SKMatrix matrix)
    {
        var (stretchX, stretchY) = (area.Width / picture.Size.Width, area.Height / picture.Size.Height);
        var raster = rasters.Get(picture, picture.Size, scale * Math.Max(stretchX, stretchY));
        var (unitX, unitY) = (stretchX / raster.Scale, stretchY / raster.Scale);
        var corner = Snap(new(area.Left, area.Top), matrix);
        var place = SKRect.Create(corner.X - raster.Pad * unitX, corner.Y - raster.Pad * unitY, raster.Image.Width * unitX,
            raster.Image.Height * unitY);
        if (turned?.Takes(raster.Pixels) == true && !FitsPixels(matrix, unitX, unitY) && paint.ColorFilter == null && canvas.IsClipRect)
        {
            var placing = matrix.PreConcat(new SKMatrix(unitX, 0, place.Left, 0, unitY, place.Top, 0, 0, 1));
            turned.Add(raster.Pixels, placing, canvas.DeviceClipBounds, (int)MathF.Round(paint.Color.Alpha * 256 / 255f));
        }
        else Canvas.DrawImage(raster.Image, place, Smooth, paint);
    }

    void DrawStretched(Picture picture, SKRect area, float scale, in SKMatrix matrix)
    {
        var (upper, lower) = (Snap(new(area.Left, area.Top), matrix), Snap(new(area.Right, area.Bottom), matrix));
        var (width, height) = (lower.X - upper.X, lower.Y - upper.Y);
        // While an object grows or shrinks, its size in whole pixels differs in each frame, and one picture has to do for all of them.
        var size = FitsPixels(matrix, 1 / PixelsPerUnit, 1 / PixelsPerUnit) ? new(width, height) : area.Size;
        size = new(ToPixel(size.Width), ToPixel(size.Height));
        // Where there is no room for the borders, there is nothing to stretch, and squeezing them would distort the corners.
        var (borderX, borderY) = (Fitting(picture.Border.Width, size.Width), Fitting(picture.Border.Height, size.Height));
        // A smaller picture would have no whole pixel between its borders that could be stretched.
        const float LeastScale = 0.55f;
        var raster = rasters.Get(picture,
            new(borderX > 0 ? picture.Size.Width : size.Width, borderY > 0 ? picture.Size.Height : size.Height), Math.Max(scale, LeastScale));
        var image = raster.Image;
        var (edgeX, edgeY) = (Edge(borderX, image.Width), Edge(borderY, image.Height));
        var middle = new SKRectI(edgeX, edgeY, image.Width - edgeX, image.Height - edgeY);

        Canvas.Save();
        Canvas.Translate(upper);
        Canvas.Scale(1 / raster.Scale);
        var place = new SKRect(0, 0, width * raster.Scale, height * raster.Scale);
        place.Inflate(raster.Pad, raster.Pad);
        var filter = FitsPixels(matrix, 1 / raster.Scale, 1 / raster.Scale) ? SKFilterMode.Nearest : SKFilterMode.Linear;
        Canvas.DrawImageNinePatch(image, middle, place, filter, paint);
        Canvas.Restore();

        float ToPixel(float length) => MathF.Round(length * PixelsPerUnit) / PixelsPerUnit;
        static float Fitting(float border, float length) => 2 * border <= length ? border : 0;
        // The parts of a turned picture have hard edges, so they must not meet where the shape ends. But between them there must be something
        // to stretch, also in a thin line in a small window.
        int Edge(float border, int length) =>
            Math.Min(raster.Pad + Math.Max(2, (int)MathF.Ceiling(border * raster.Scale)), (length - 1) / 2);
    }

    /// <summary>Whether each pixel of a picture becomes exactly one pixel of the window, so that nothing has to be blended.</summary>
    static bool FitsPixels(in SKMatrix matrix, float unitX, float unitY) =>
        matrix is { SkewX: 0, SkewY: 0 } && MathF.Abs(unitX * matrix.ScaleX - 1) + MathF.Abs(unitY * matrix.ScaleY - 1) < 0.002f;

    /// <summary>
    /// The scale to rasterise a picture at. The size of a growing or shrinking object is rounded to a few steps that still look sharp, so that
    /// it isn't rasterised again in each frame.
    /// </summary>
    float RasterScale(in SKMatrix matrix)
    {
        var scale = MathF.Sqrt(MathF.Abs(matrix.ScaleX * matrix.ScaleY - matrix.SkewX * matrix.SkewY)) / PixelsPerUnit;
        var step = MathF.Abs(scale - 1) < 0.01f ? 1 : MathF.Pow(2, MathF.Ceiling(Math.Clamp(MathF.Log2(scale), -3, 3) * 2) / 2);
        return scale > 0 ? step * PixelsPerUnit : 0;
    }

    /// <summary>Puts a corner on a whole pixel. Otherwise a picture that fits the pixels exactly would be blurred.</summary>
    internal static SKPoint Snap(SKPoint corner, in SKMatrix matrix)
    {
        if (matrix.SkewX != 0 || matrix.SkewY != 0) return corner;
        return new(
            (MathF.Round(corner.X * matrix.ScaleX + matrix.TransX) - matrix.TransX) / matrix.ScaleX,
            (MathF.Round(corner.Y * matrix.ScaleY + matrix.TransY) - matrix.TransY) / matrix.ScaleY);
    }

    void Prepare(SKColor tint, float grey)
    {
        paint.Color = SKColors.White.WithAlpha(Alpha(tint.Alpha));
        var key = (tint.WithAlpha(255), (int)MathF.Round(Math.Clamp(grey, 0, 1) * 32), (int)MathF.Round(Light * 32));
        if (key == (SKColors.White, 0, 0))
        {
            paint.ColorFilter = null;
            return;
        }
        if (filters.Count > 500) filters.Clear();
        if (!filters.TryGetValue(key, out var filter)) filters[key] = filter = FilterFor(tint, key.Item2 / 32f, key.Item3 / 32f);
        paint.ColorFilter = filter;
    }

    static SKColorFilter FilterFor(SKColor tint, float grey, float light)
    {
        // How much red, green and blue contribute to the brightness that we see.
        const float R = 0.213f, G = 0.715f, B = 0.072f;
        // Light makes colours stronger, and dark ones a little paler, too, or it would hardly be seen on them.
        var (strength, pale) = (1 + 0.06f * light, 0.045f * light);
        var (r, g, b) = (tint.Red / 255f * strength, tint.Green / 255f * strength, tint.Blue / 255f * strength);
        var colour = 1 - grey;
        return SKColorFilter.CreateColorMatrix([
            r * (colour + grey * R), r * grey * G, r * grey * B, 0, pale,
            g * grey * R, g * (colour + grey * G), g * grey * B, 0, pale,
            b * grey * R, b * grey * G, b * (colour + grey * B), 0, pale,
            0, 0, 0, 1, 0,
        ]);
    }

    byte Alpha(byte alpha) => (byte)MathF.Round(alpha * Math.Clamp(Opacity, 0, 1));
}
