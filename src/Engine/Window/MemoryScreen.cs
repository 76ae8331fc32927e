using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>Draws into the window's own memory, on machines without a graphics card.</summary>
sealed unsafe class MemoryScreen(SDL_Window* window) : Screen
{
    SKSurface? surface;
    SKData? copy;
    nint pixels;
    SKSizeI size;

    public override SKCanvas? Begin(int width, int height)
    {
        var memory = SDL_GetWindowSurface(window);
        if (memory == null) return null;
        HoldsPicture = surface != null && pixels == memory->pixels && size == new SKSizeI(memory->w, memory->h);
        if (!HoldsPicture)
        {
            Dispose();
            (copy, pixels, size) = (null, memory->pixels, new SKSizeI(memory->w, memory->h));
            surface = SKSurface.Create(
                new SKImageInfo(size.Width, size.Height, ColoursOf(memory->format), SKAlphaType.Premul), pixels, memory->pitch);
        }
        return surface?.Canvas;
    }

    /// <summary>
    /// Always uses the same memory. The system takes many times as long to provide it as the picture takes to be copied.
    /// </summary>
    public override SKImage? TakePicture()
    {
        using var map = surface!.PeekPixels();
        copy ??= SKData.Create(map.Info.BytesSize);
        map.ReadPixels(map.Info, copy.Data, map.Info.RowBytes);
        return SKImage.FromPixels(map.Info, copy, map.Info.RowBytes);
    }

    /// <summary>Gets that memory before a popup needs it.</summary>
    public override void Rest()
    {
        if (copy == null && surface != null) TakePicture()?.Dispose();
    }

    /// <summary>Nearly all screens store 8 bits for each colour. Some remote desktops store fewer, and some monitors more.</summary>
    static SKColorType ColoursOf(SDL_PixelFormat format) => format switch
    {
        SDL_PixelFormat.SDL_PIXELFORMAT_RGB565 => SKColorType.Rgb565,
        SDL_PixelFormat.SDL_PIXELFORMAT_XRGB2101010 or SDL_PixelFormat.SDL_PIXELFORMAT_ARGB2101010 => SKColorType.Bgr101010x,
        SDL_PixelFormat.SDL_PIXELFORMAT_XBGR8888 or SDL_PixelFormat.SDL_PIXELFORMAT_ABGR8888 => SKColorType.Rgba8888,
        _ => SKColorType.Bgra8888,
    };

    public override bool Present(SKRectI area)
    {
        var part = new SDL_Rect { x = area.Left, y = area.Top, w = area.Width, h = area.Height };
        SDL_UpdateWindowSurfaceRects(window, &part, 1);
        return true;
    }

    public override void Dispose()
    {
        surface?.Dispose();
        copy?.Dispose();
    }
}
