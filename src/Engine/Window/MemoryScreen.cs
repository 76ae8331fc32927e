using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>Draws into the window's own memory, on machines without a graphics card.</summary>
sealed unsafe class MemoryScreen(SDL_Window* window) : Screen
{
    SKSurface? surface;
    nint pixels;
    SKSizeI size;

    public override SKCanvas? Begin(int width, int height)
    {
        var memory = SDL_GetWindowSurface(window);
        if (memory == null) return null;
        HoldsPicture = surface != null && pixels == memory->pixels && size == new SKSizeI(memory->w, memory->h);
        if (!HoldsPicture)
        {
            surface?.Dispose();
            (pixels, size) = (memory->pixels, new SKSizeI(memory->w, memory->h));
            surface =
                SKSurface.Create(new SKImageInfo(size.Width, size.Height, SKColorType.Bgra8888, SKAlphaType.Premul), pixels, memory->pitch);
        }
        return surface?.Canvas;
    }

    public override bool Present(SKRectI area)
    {
        var part = new SDL_Rect { x = area.Left, y = area.Top, w = area.Width, h = area.Height };
        SDL_UpdateWindowSurfaceRects(window, &part, 1);
        return true;
    }

    public override void Dispose() => surface?.Dispose();
}
