using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>
/// A picture in memory that others are drawn into, turned and scaled. Without a graphics card, a frame of moving cards spends most of its
/// time on this, and this code is three times as fast as Skia's.
/// </summary>
sealed unsafe class Pixels(SKPixmap map)
{
    /// <summary>How far from a picture's edge reading stops. Steps are rounded, so any closer they could lead outside its memory.</summary>
    const double Slack = 0.02;

    readonly uint* start = (uint*)map.GetPixels();
    readonly int stride = map.RowBytes / 4;

    public int Width { get; } = map.Width;
    public int Height { get; } = map.Height;
    public SKColorType Format { get; } = map.ColorType;

    /// <summary>The memory behind a canvas, if it draws into memory.</summary>
    public static Pixels? Of(SKCanvas canvas) => canvas.Context == null && canvas.Surface?.PeekPixels() is { } map ? new(map) : null;

    /// <summary>Draws a picture with smooth edges; it must have a transparent line of pixels on each side.</summary>
    /// <param name="back">Maps the pixels of this picture to those of the one drawn.</param>
    /// <param name="opacity">From 0 to 256.</param>
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    public void Draw(Pixels picture, in SKMatrix back, in SKRectI bounds, int opacity)
    {
        // How far one step to the right here leads in the picture, in its pixels and in 65536ths of them. A card that is being turned over
        // may be so narrow that one step leads across a thousand cards, so all places are worked out with double precision.
        var (acrossX, acrossY) = ((double)back.ScaleX, (double)back.SkewY);
        var (stepX, stepY) = ((int)(acrossX * 65536), (int)(acrossY * 65536));
        var (source, width) = ((nint)picture.start, picture.stride);
        for (var row = bounds.Top; row < bounds.Bottom; row++)
        {
            var fromX = acrossX * 0.5 + back.SkewX * (row + 0.5) + back.TransX - 0.5;
            var fromY = acrossY * 0.5 + back.ScaleY * (row + 0.5) + back.TransY - 0.5;
            var (first, last) = ((double)bounds.Left, bounds.Right - 1.0);
            Narrow(fromX, acrossX, picture.Width - 1, ref first, ref last);
            Narrow(fromY, acrossY, picture.Height - 1, ref first, ref last);
            var (left, right) = ((int)Math.Ceiling(first), (int)Math.Floor(last));
            if (left > right) continue;
            var (x, y) = ((int)((fromX + acrossX * left) * 65536), (int)((fromY + acrossY * left) * 65536));
            var end = start + row * stride + right;
            for (var pixel = end - right + left; pixel <= end; pixel++, x += stepX, y += stepY)
                Blend(pixel, (uint*)source + (y >> 16) * width + (x >> 16), width, (x >> 9) & 127, (y >> 9) & 127, opacity);
        }
    }

    /// <summary>
    /// Narrows a row to the part whose positions in the picture, counted in steps from a point, stay clear of 0 and the end.
    /// </summary>
    static void Narrow(double from, double step, double end, ref double first, ref double last)
    {
        if (Math.Abs(step) < 1e-6)
        {
            if (from < Slack || from > end - Slack) last = first - 1;
            return;
        }
        var (enter, leave) = ((Slack - from) / step, (end - Slack - from) / step);
        first = Math.Max(first, Math.Min(enter, leave));
        last = Math.Min(last, Math.Max(enter, leave));
    }

    /// <summary>
    /// Blends four neighbours by how near they are and lays the result over a pixel. The colours are already multiplied by their opacity.
    /// </summary>
    /// <param name="across">How far the point is from the left neighbours towards the right ones, in 128ths; "down" likewise.</param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static void Blend(uint* pixel, uint* source, int width, int across, int down, int opacity)
    {
        var (upper, lower) = (*(ulong*)source, *(ulong*)(source + width));
        if ((upper | lower) == 0) return;
        // There is nothing to blend where all four neighbours have the same opaque colour, as on the white of a card.
        if (upper == lower && (uint)upper == (uint)(upper >> 32) && (uint)upper >> 24 == 255 && opacity == 256)
        {
            *pixel = (uint)upper;
            return;
        }
        var left = Mix(Widen(upper), Widen(lower), down);
        var right = Vector128.Shuffle(left.AsInt64(), Vector128.Create(1L)).AsInt16();
        var colour = Mix(left, right, across);
        if (opacity < 256) colour = Part(colour, opacity);
        var alpha = colour[3];
        if (alpha < 255) colour += Part(Widen(*pixel), 256 - alpha);
        *pixel = Vector128.NarrowWithSaturation(colour.AsUInt16(), colour.AsUInt16()).AsUInt32().ToScalar();
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector128<short> Widen(ulong colours) => Vector128.WidenLower(Vector128.CreateScalarUnsafe(colours).AsByte()).AsInt16();

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector128<short> Mix(Vector128<short> from, Vector128<short> to, int way) =>
        from + (((to - from) * Vector128.Create((short)way)) >> 7);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Vector128<short> Part(Vector128<short> colour, int of256) =>
        ((colour.AsUInt16() * Vector128.Create((ushort)of256)) >>> 8).AsInt16();
}
