using System.Xml;
using SkiaSharp;
using Svg.Skia;
using Svg.Skia.TypefaceProviders;

namespace GinRummy.Engine;

/// <summary>
/// A drawing with a size in units. It is rasterised for the size it is shown at, shadow included, and then only moved.
/// Immutable, so screens and threads may share it.
/// </summary>
public sealed class Picture
{
    /// <summary>Neither our pictures nor those of players are larger than this.</summary>
    const long MostPixels = 25_000_000;

    /// <summary>In pixels. None of our screens shows a picture larger than this, so larger ones are scaled down.</summary>
    const int LongestEdge = 1280;

    readonly Action<SKCanvas, SKSize> draw;

    Picture(SKSize size, float bleed, Action<SKCanvas, SKSize> draw)
    {
        Size = size;
        Bleed = bleed;
        this.draw = draw;
    }

    /// <summary>The natural size, without any shadow or glow beyond the edges.</summary>
    public SKSize Size { get; }

    /// <summary>How far a shadow or a glow reaches beyond the edges.</summary>
    public float Bleed { get; }

    /// <summary>
    /// How much at the left and right, and at the top and bottom, keeps its shape while the middle is stretched. Where it is zero, a
    /// stretchable picture is drawn again for each size.
    /// </summary>
    public SKSize Border { get; private init; }

    public bool IsStretchable { get; private init; }

    public static Picture Paint(float width, float height, Action<SKCanvas> draw, float bleed = 0) =>
        new(new(width, height), bleed, (canvas, _) => draw(canvas));

    /// <summary>For panels, buttons and bars: corners and edges keep their shape at every size.</summary>
    public static Picture Stretch(SKSize border, Action<SKCanvas, SKSize> draw, float bleed = 0) =>
        new(new(2 * border.Width + 4, 2 * border.Height + 4), bleed, draw) { Border = border, IsStretchable = true };

    /// <summary>An SVG file. Its view box is its size in units; "data-bleed" on the root says how far a shadow reaches beyond it.</summary>
    public static Picture FromSvg(Stream stream)
    {
        using var text = new MemoryStream();
        stream.CopyTo(text);
        var bleed = 0f;
        text.Position = 0;
        using (var root = XmlReader.Create(text, new() { DtdProcessing = DtdProcessing.Ignore }))
            if (root.MoveToContent() == XmlNodeType.Element && root.GetAttribute("data-bleed") is { } value)
                bleed = XmlConvert.ToSingle(value);
        text.Position = 0;
        using var svg = new SKSvg();
        svg.Settings.TypefaceProviders!.Insert(0, new SvgFonts());
        var picture = svg.Load(text) ?? throw new InvalidDataException("Not an SVG picture.");
        // The drawing must outlive its document.
        var box = picture.CullRect;
        using var recorder = new SKPictureRecorder();
        picture.Playback(recorder.BeginRecording(SKRect.Inflate(box, bleed, bleed)));
        var drawing = recorder.EndRecording();
        return new(box.Size, bleed, (canvas, _) => canvas.DrawPicture(drawing, -box.Left, -box.Top));
    }

    /// <summary>A PNG or JPEG file, one unit for each pixel.</summary>
    /// <exception cref="InvalidDataException">The bytes are not a complete picture.</exception>
    public static Picture FromBytes(ReadOnlySpan<byte> bytes)
    {
        using var data = SKData.CreateCopy(bytes);
        using var codec = SKCodec.Create(data);
        if (codec == null || IsAbsurd(codec.Info.Size))
            throw new InvalidDataException("Not a picture, or too large to show.");
        using var pixels = Read(codec) ?? throw new InvalidDataException("The picture is damaged.");
        pixels.SetImmutable();
        var image = SKImage.FromBitmap(pixels);
        return Paint(image.Width, image.Height, canvas =>
        {
            // Smaller copies of the image only help if it shrinks, and would take twenty times as long.
            var copies = canvas.TotalMatrix.ScaleX < 1 ? SKMipmapMode.Linear : SKMipmapMode.None;
            canvas.DrawImage(image, 0, 0, new SKSamplingOptions(SKFilterMode.Linear, copies));
        });
    }

    /// <summary>
    /// Very long, thin pictures would take as much memory as very large ones once they are stretched to fill their place.
    /// </summary>
    static bool IsAbsurd(SKSizeI size) =>
        (long)size.Width * size.Height is 0 or > MostPixels || Math.Max(size.Width, size.Height) > 32 * Math.Min(size.Width, size.Height);

    /// <summary>Null if the file is damaged.</summary>
    static SKBitmap? Read(SKCodec codec)
    {
        var scale = Math.Min(1, (float)LongestEdge / Math.Max(codec.Info.Width, codec.Info.Height));
        // Photos can be read at a reduced size, other pictures only at their full size.
        var pixels = new SKBitmap(new SKImageInfo(1, 1).WithSize(codec.GetScaledDimensions(scale)));
        using var read = scale < 1 ? pixels : null;
        if (codec.GetPixels(pixels.Info, pixels.GetPixels()) != SKCodecResult.Success) return null;
        if (scale == 1) return pixels;
        var size = new SKSizeI(Math.Max(1, (int)(codec.Info.Width * scale)), Math.Max(1, (int)(codec.Info.Height * scale)));
        return pixels.Resize(size, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
    }

    /// <summary>The middle of the picture, cut out as a circle.</summary>
    public Picture Round()
    {
        var side = Math.Min(Size.Width, Size.Height);
        var circle = new SKRoundRect(SKRect.Create(side, side), side / 2);
        return new(new(side, side), 0, (canvas, _) =>
        {
            canvas.ClipRoundRect(circle, antialias: true);
            canvas.Translate((side - Size.Width) / 2, (side - Size.Height) / 2);
            draw(canvas, Size);
        });
    }

    /// <summary>This picture with another one behind its middle, such as a frame around a face.</summary>
    /// <param name="part">How large the other one is, compared with this one.</param>
    public Picture Around(Picture other, float part)
    {
        var room = SKRect.Create(Size.Width * (1 - part) / 2, Size.Height * (1 - part) / 2, Size.Width * part, Size.Height * part)
            .AspectFit(other.Size);
        return new(Size, Bleed, (canvas, _) =>
        {
            using (new SKAutoCanvasRestore(canvas))
            {
                canvas.Translate(room.Left, room.Top);
                canvas.Scale(room.Width / other.Size.Width);
                other.draw(canvas, other.Size);
            }
            draw(canvas, Size);
        });
    }

    /// <summary>Draws the picture into an image of its own. May run on any thread.</summary>
    internal Raster Rasterise(SKSize size, float scale)
    {
        // An extra transparent pixel on each side makes the edges of turned pictures smooth.
        var pad = (int)MathF.Ceiling(Bleed * scale) + 1;
        var width = Math.Max(1, (int)MathF.Ceiling(size.Width * scale - 0.01f));
        var height = Math.Max(1, (int)MathF.Ceiling(size.Height * scale - 0.01f));
        using var surface = SKSurface.Create(new SKImageInfo(width + 2 * pad, height + 2 * pad))
            ?? throw new InvalidOperationException($"No memory for a picture of {width}×{height} pixels.");
        surface.Canvas.ClipRect(new(1, 1, width + 2 * pad - 1, height + 2 * pad - 1));
        surface.Canvas.Translate(pad, pad);
        surface.Canvas.Scale(scale);
        draw(surface.Canvas, size);
        return new(surface.Snapshot(), size, scale, pad);
    }
}

/// <summary>Gives drawings the fonts that come with the program; the system may have none.</summary>
sealed class SvgFonts : ITypefaceProvider
{
    public SKTypeface? FromFamilyName(string family, SKFontStyleWeight weight, SKFontStyleWidth width, SKFontStyleSlant slant) =>
        Fonts.Inter((int)weight);
}

/// <summary>A picture at one size in pixels.</summary>
/// <remarks>
/// The image lives in memory, and Skia keeps a texture of it for as long as it is drawn. So nothing here belongs to the graphics
/// card: images may be made and freed on any thread, and they outlive a lost context.
/// </remarks>
sealed class Raster(SKImage image, SKSize size, float scale, int pad)
{
    public SKImage Image { get; } = image;
    public SKSize Size { get; } = size;
    public float Scale { get; } = scale;
    public int Pad { get; } = pad;
    public Pixels Pixels { get; } = new(image.PeekPixels());
    public int Bytes { get; } = image.Width * image.Height * 4;

    /// <summary>The frame that showed it last, and when that was, in the system's milliseconds.</summary>
    public long LastUse { get; set; }
    public long LastSeen { get; set; }
}
