using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>Where a window's pictures are drawn.</summary>
abstract unsafe class Screen : IDisposable
{
    public virtual GRContext? Graphics => null;
    public virtual GraphicsCard Card => GraphicsCard.None;

    /// <summary>A canvas of the given size in pixels, or null when there is nothing to draw on at the moment.</summary>
    public abstract SKCanvas? Begin(int width, int height);

    /// <summary>Whether the canvas still holds the last picture, so that only the changed part needs to be drawn.</summary>
    public bool HoldsPicture { get; private protected set; }

    /// <summary>A copy of the picture that the canvas holds, for use until the next one is taken.</summary>
    public abstract SKImage? TakePicture();

    /// <summary>Called when nothing will move for a while.</summary>
    public virtual void Rest() { }

    /// <summary>
    /// Shows the drawn picture, or a part of it, in the window. False if this screen is lost and another one must be opened.
    /// </summary>
    public abstract bool Present(SKRectI area);

    public abstract void Dispose();

    /// <summary>Opens a window and the screen that draws in it: with the graphics card if there is one, or else in memory.</summary>
    public static Screen? Open(string title, int width, int height, out SDL_Window* window)
    {
        const SDL_WindowFlags Flags = SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY;
        // To see what players with and without a graphics card see: GIN_SCREEN=opengl, GIN_SCREEN=memory.
        var wanted = Environment.GetEnvironmentVariable("GIN_SCREEN");
        if (wanted == "opengl" || wanted != "memory" && HasGraphicsCard)
        {
            GlScreen.AskForStencil();
            window = SDL_CreateWindow(title, width, height, Flags | SDL_WindowFlags.SDL_WINDOW_OPENGL);
            if (window != null && GlScreen.TryOpen(window) is { } screen) return screen;
            if (wanted == "opengl") return null;
            if (window != null) SDL_DestroyWindow(window);
        }
        window = SDL_CreateWindow(title, width, height, Flags);
        return window == null ? null : new MemoryScreen(window);
    }

    /// <summary>
    /// An emulated graphics card takes more time and memory than drawing without one. Only on Linux can the game tell before loading its
    /// driver.
    /// </summary>
    static bool HasGraphicsCard =>
        !OperatingSystem.IsLinux()
        || Environment.GetEnvironmentVariable("LIBGL_ALWAYS_SOFTWARE") is not ("1" or "true")
        && (File.Exists("/dev/nvidia0") || File.Exists("/dev/dxg")
            || Directory.Exists("/dev/dri") && Directory.EnumerateFiles("/dev/dri", "renderD*").Any());
}
