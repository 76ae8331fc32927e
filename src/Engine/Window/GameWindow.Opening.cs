using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>How a window opens: what the system must know before, its size, and its icon.</summary>
unsafe partial class GameWindow
{
    /// <summary>On a display without a scale of its own.</summary>
    const int Width = 540, Height = 960;

    const SDL_WindowFlags Filling = SDL_WindowFlags.SDL_WINDOW_MAXIMIZED | SDL_WindowFlags.SDL_WINDOW_FULLSCREEN;

    /// <summary>Opens a window, shows the content made for it, and returns the program's exit code when it closes.</summary>
    /// <param name="memory">The file that remembers how large the player has left the window. Without one, it opens as at first.</param>
    public static int Run(string title, Func<IWindow, IWindowContent> create, string? memory = null) =>
        Run(title, create, memory, out _);

    /// <inheritdoc cref="Run(string, Func{IWindow, IWindowContent}, string?)"/>
    /// <param name="isInterrupted">Whether the system or the terminal has ended the program, without asking the player.</param>
    public static int Run(string title, Func<IWindow, IWindowContent> create, string? memory, out bool isInterrupted)
    {
        isInterrupted = false;
        Memory.ReturnPictures();
        // On macOS, a picture made in memory can't be shown without it.
        if (!OperatingSystem.IsMacOS()) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        // X11 reports the mouse in two ways, and with most window managers a quick click would arrive twice.
        SDL_SetHint("SDL_VIDEO_X11_XINPUT2"u8, "0"u8);
        // The click that brings the window to the front counts, too, as in other programs. On a Mac it doesn't in most of them.
        if (!OperatingSystem.IsMacOS()) SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);
        // Otherwise a click on the window's cross would ask for the end of the program as well, and so twice.
        SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"u8);
        // So the system's lists of programs and of sounds call the game by its name.
        SDL_SetAppMetadata(title, (string?)null, title);
        // The text field itself shows what an input method is composing. Otherwise it would stand in a small window beside the field.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
        // The loop listens to them itself, and doesn't ask the player then.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        // Trying Wayland where there is none takes a while.
        if (OperatingSystem.IsLinux() && HasVariable("DISPLAY") && !HasVariable("WAYLAND_DISPLAY"))
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11"u8);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            return Fail(MissingLibrary() is { } library
                ? $"The window needs {library}, which isn't installed"
                : "There is no display to open a window on");
        if (X11.IsUsed) X11.IgnoreErrors();
        try
        {
            var shape = memory == null ? default : WindowShape.Read(memory);
            if (Open(title, shape, out var window) is not { } screen) return Fail("The window could not be opened");
            var game = new GameWindow(window, screen, create);
            game.Loop();
            isInterrupted = game.isInterrupted;
            if (memory != null) ShapeOf(window, shape).Write(memory);
            SDL_DestroyWindow(window);
            return 0;
        }
        finally
        {
            // Not the whole library: that would wait for the sound device, even if it hangs.
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        }
    }

    /// <summary>The library that X11 can't do without, if that is what is missing.</summary>
    static string? MissingLibrary() =>
        OperatingSystem.IsLinux() && HasVariable("DISPLAY")
            ? Array.Find(["libX11.so.6", "libXext.so.6"], library => !NativeLibrary.TryLoad(library, out _))
            : null;

    static bool HasVariable(string name) => !string.IsNullOrEmpty(Environment.GetEnvironmentVariable(name));

    static int Fail(string message)
    {
        EngineConsole.Error($"{message}: {SDL_GetError()}");
        return 1;
    }

    /// <summary>
    /// Opens a window as the player has left the last one, if there is room for that. Otherwise its size grows with the display's own
    /// scale, as far as it fits.
    /// </summary>
    static Screen? Open(string title, WindowShape shape, out SDL_Window* window)
    {
        var display = SDL_GetPrimaryDisplay();
        SDL_Rect free = default;
        var scale = Math.Max(1, SDL_GetDisplayContentScale(display));
        // No frame takes more.
        var frame = (int)(60 * scale);
        if (SDL_GetDisplayUsableBounds(display, &free) && free.h > 0) scale = Math.Min(scale, (float)(free.h - HiddenRoom) / Height);
        // In a smaller window nothing could be read.
        var (leastWidth, leastHeight) = ((int)(Width * Math.Max(1, scale) / 2), (int)(Height * Math.Max(1, scale) / 2));
        if (shape.Width < leastWidth || shape.Width > free.w || shape.Height < leastHeight || shape.Height > free.h)
            shape = shape with { Width = (int)(Width * scale), Height = (int)(Height * scale) };
        // KDE maximises a window that opens as high as the display, but not one that grows so high.
        var growth = X11.IsUsed && free.h > 0 ? Math.Max(0, shape.Height + frame - free.h) : 0;
        var screen = Screen.Open(title, shape.Width, shape.Height - growth, out window);
        if (screen == null) return null;
        // On Wayland, the desktop chooses the display, and lets no window open higher than that. Its width has to follow.
        int width, height;
        if (SDL_GetWindowSize(window, &width, &height) && height < shape.Height - growth)
            SDL_SetWindowSize(window, Math.Min(width, (shape.Width * height + shape.Height - 1) / shape.Height), height);
        SDL_SetWindowMinimumSize(window, leastWidth, leastHeight);
        // A narrower one would have empty bands above and below. It can be as wide as players like, but some window managers want to hear
        // of a limit.
        SDL_SetWindowAspectRatio(window, (float)Width / Height, 100);
        FitDisplay(window, isNew: true, growth);
        // The first picture would otherwise be made for the smaller window, and seen there for a moment.
        if (shape.IsMaximised && SDL_MaximizeWindow(window)) SDL_SyncWindow(window);
        return screen;
    }

    /// <summary>While a window is minimised or fills its display, it has no size of its own, and the former one is kept.</summary>
    static WindowShape ShapeOf(SDL_Window* window, WindowShape former)
    {
        var flags = SDL_GetWindowFlags(window);
        if ((flags & SDL_WindowFlags.SDL_WINDOW_MINIMIZED) != 0) return former;
        if ((flags & Filling) != 0) return former with { IsMaximised = true };
        int width, height;
        SDL_GetWindowSize(window, &width, &height);
        return new(width, height, IsMaximised: false);
    }

    /// <summary>
    /// On Wayland, no program learns how much of the screen its window's frame and the desktop's own bars take, and on macOS the library
    /// doesn't know about title bars. This is enough for them.
    /// </summary>
    static int HiddenRoom => SDL_GetCurrentVideoDriver() switch { "wayland" => 84, "cocoa" => 32, _ => 0 };

    /// <summary>
    /// Makes a window smaller if its display hasn't enough room for it and its frame. Only an open window knows how large its frame is.
    /// </summary>
    /// <param name="growth">How much higher a new window is to become.</param>
    static void FitDisplay(SDL_Window* window, bool isNew = false, int growth = 0)
    {
        SDL_Rect free;
        int top, left, bottom, right, width, height;
        if ((SDL_GetWindowFlags(window) & Filling) != 0 || !SDL_GetWindowSize(window, &width, &height)
            || !SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(window), &free)) return;
        SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
        var room = free.h - HiddenRoom - top - bottom;
        var former = height;
        height += growth;
        // On Linux, the window manager has found a good place for a window that isn't as high as the display, perhaps on another one.
        var isCentred = isNew && (height >= room || !OperatingSystem.IsLinux());
        // Rounded down, the window would be narrower than it may be, and so become less high.
        if (height > room) (width, height) = ((width * room + height - 1) / height, room);
        if (height != former) SDL_SetWindowSize(window, width, height);
        if (isCentred) SDL_SetWindowPosition(window, free.x + (free.w - width) / 2, free.y + HiddenRoom + top + (room - height) / 2);
    }

    /// <summary>Sets the icon that the system shows for the program wherever it lists its windows.</summary>
    void ShowIcon()
    {
        var file = Path.Combine(AppContext.BaseDirectory, "assets", "pictures", "WindowIcon.png");
        using var icon =
            File.Exists(file) ? SKBitmap.Decode(file, new SKImageInfo(128, 128, SKColorType.Rgba8888, SKAlphaType.Unpremul)) : null;
        if (icon == null) return;
        var surface = SDL_CreateSurfaceFrom(icon.Width, icon.Height, SDL_PIXELFORMAT_RGBA32, icon.GetPixels(), icon.RowBytes);
        SDL_SetWindowIcon(window, surface);
        SDL_DestroySurface(surface);
    }
}
