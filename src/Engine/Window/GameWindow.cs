using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>The program's window. Shows its content, passes events to it, and sleeps in between.</summary>
public sealed unsafe class GameWindow : IWindow
{
    /// <summary>Pauses longer than this leave time for work that would hold up the game.</summary>
    static readonly TimeSpan Rest = TimeSpan.FromSeconds(0.3);

    readonly SDL_Window* window;
    IWindowContent content;
    Func<IWindowContent>? replacement;
    Screen screen;
    long nextFrame;
    int wakeUps;
    SKSizeI size;
    bool outdated = true, minimised, isOpen;
    volatile bool closed, mustClose;

    /// <summary>Opens a window, shows the content made for it, and returns the program's exit code when it closes.</summary>
    public static int Run(string title, Func<IWindow, IWindowContent> create, int width = 540, int height = 960)
    {
        Memory.ReturnPictures();
        // On macOS, a picture made in memory can't be shown without it.
        if (!OperatingSystem.IsMacOS()) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"u8);
        // X11 reports the mouse in two ways, and with most window managers a quick click would arrive twice.
        SDL_SetHint("SDL_VIDEO_X11_XINPUT2"u8, "0"u8);
        // Otherwise a click on the window's cross would ask for the end of the program as well, and so twice.
        SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0"u8);
        // The loop listens to them itself, and doesn't ask the player then.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        // Trying Wayland where there is none takes a while.
        if (OperatingSystem.IsLinux() && HasVariable("DISPLAY") && !HasVariable("WAYLAND_DISPLAY"))
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "x11"u8);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
            return Fail(MissingLibrary() is { } library
                ? $"The window needs {library}, which isn't installed"
                : "There is no display to open a window on");
        if (SDL_GetCurrentVideoDriver() == "x11") XSetErrorHandler(&IgnoreXError);
        try
        {
            if (Open(title, width, height, out var window) is not { } screen) return Fail("The window could not be opened");
            new GameWindow(window, screen, create).Loop();
            return 0;
        }
        finally
        {
            // Not the whole library: that would wait for the sound device, even if it hangs.
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
        }
    }

    /// <summary>
    /// A window manager may destroy a window while its moves are still being reported. Xlib would end the program for that.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int IgnoreXError(nint display, nint error) => 0;

    [DllImport("libX11.so.6")]
    static extern nint XSetErrorHandler(delegate* unmanaged[Cdecl]<nint, nint, int> handler);

    /// <summary>The library that X11 can't do without, if that is what is missing.</summary>
    static string? MissingLibrary() =>
        OperatingSystem.IsLinux() && HasVariable("DISPLAY")
            ? Array.Find(["libX11.so.6", "libXext.so.6"], library => !NativeLibrary.TryLoad(library, out _))
            : null;

    static bool HasVariable(string name) => !string.IsNullOrEmpty(Environment.GetEnvironmentVariable(name));

    static int Fail(string message)
    {
        Console.Error.WriteLine($"{message}: {SDL_GetError()}");
        return 1;
    }

    /// <summary>Opens a window. Its size grows with the display's own scale, as far as it fits.</summary>
    static Screen? Open(string title, int width, int height, out SDL_Window* window)
    {
        var display = SDL_GetPrimaryDisplay();
        SDL_Rect free;
        var scale = Math.Max(1, SDL_GetDisplayContentScale(display));
        if (SDL_GetDisplayUsableBounds(display, &free) && free.h > 0) scale = Math.Min(scale, (float)(free.h - HiddenRoom) / height);
        var screen = Screen.Open(title, (int)(width * scale), (int)(height * scale), out window);
        if (screen != null) FitDisplay(window, isNew: true);
        return screen;
    }

    /// <summary>
    /// On Wayland, no program learns how much of the screen its window's frame and the desktop's own bars take. This is enough for both.
    /// </summary>
    static int HiddenRoom => SDL_GetCurrentVideoDriver() == "wayland" ? 84 : 0;

    /// <summary>
    /// Makes a window smaller if its display hasn't enough room for it and its frame. Only an open window knows how large its frame is.
    /// </summary>
    static void FitDisplay(SDL_Window* window, bool isNew = false)
    {
        const SDL_WindowFlags Filling = SDL_WindowFlags.SDL_WINDOW_MAXIMIZED | SDL_WindowFlags.SDL_WINDOW_FULLSCREEN;
        SDL_Rect free;
        int top, left, bottom, right, width, height;
        if ((SDL_GetWindowFlags(window) & Filling) != 0 || !SDL_GetWindowSize(window, &width, &height)
            || !SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(window), &free)) return;
        SDL_GetWindowBordersSize(window, &top, &left, &bottom, &right);
        var room = free.h - HiddenRoom - top - bottom;
        // On Linux, the window manager finds a good place for a window that isn't as high as the display.
        var isCentred = isNew && (height >= room || !OperatingSystem.IsLinux());
        if (height > room) SDL_SetWindowSize(window, width = width * room / height, height = room);
        if (isCentred) SDL_SetWindowPosition(window, free.x + (free.w - width) / 2, free.y + top + (room - height) / 2);
    }

    GameWindow(SDL_Window* window, Screen screen, Func<IWindow, IWindowContent> create)
    {
        this.window = window;
        this.screen = screen;
        content = create(this);
        Measure();
    }

    public GRContext? Graphics => screen.Graphics;
    public GraphicsCard Card => screen.Card;

    public event Action<TimeSpan>? Shown;

    public string Clipboard
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    public void Wake()
    {
        if (closed || Interlocked.Exchange(ref wakeUps, 1) == 1) return;
        var wake = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_USER };
        // The queue was full. The next call tries again.
        if (!SDL_PushEvent(&wake)) wakeUps = 0;
    }

    public void Close() => closed = true;
    public void Replace(Func<IWindowContent> create) => replacement = create;

    public void ShowTextInput(SKRect? area)
    {
        if (area is not { } pixels)
        {
            SDL_StopTextInput(window);
            return;
        }
        var density = SDL_GetWindowPixelDensity(window);
        SDL_Rect rect;
        (rect.x, rect.y) = ((int)(pixels.Left / density), (int)(pixels.Top / density));
        (rect.w, rect.h) = ((int)(pixels.Width / density), (int)(pixels.Height / density));
        SDL_SetTextInputArea(window, &rect, 0);
        SDL_StartTextInput(window);
    }

    void Loop()
    {
        // Ending the program from outside, or closing its terminal, has the same effect as closing its window: unsaved changes get saved.
        using var ended = PosixSignalRegistration.Create(PosixSignal.SIGTERM, CloseFor);
        using var abandoned = PosixSignalRegistration.Create(PosixSignal.SIGHUP, CloseFor);
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, CloseFor);
        using var self = new GCHandle<GameWindow>(this);
        SDL_AddEventWatch(&GoOn, GCHandle<GameWindow>.ToIntPtr(self));
        while (!closed)
        {
            Frame();
            AwaitNextFrame();
        }
        SDL_RemoveEventWatch(&GoOn, GCHandle<GameWindow>.ToIntPtr(self));
        content.Closing();
        screen.Dispose();
        SDL_DestroyWindow(window);
    }

    /// <summary>
    /// While the player moves or resizes the window, Windows and macOS don't let the loop go on. They only ask for new pictures, here.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool GoOn(nint self, SDL_Event* e)
    {
        if (e->Type == SDL_EventType.SDL_EVENT_WINDOW_EXPOSED && e->window.data1 != 0)
        {
            var window = GCHandle<GameWindow>.FromIntPtr(self).Target;
            if (window.SizeInPixels != window.size) window.Measure();
            window.Frame();
        }
        return true;
    }

    void Frame()
    {
        var start = Stopwatch.GetTimestamp();
        var changed = content.Advance();
        if (replacement != null)
        {
            Change();
            return;
        }
        if (!changed && !outdated || minimised || closed || !Draw()) return;
        Shown?.Invoke(Stopwatch.GetElapsedTime(start));
        if (!isOpen) Opened();
        isOpen = true;
    }

    void Change()
    {
        var former = content;
        (content, replacement) = (replacement!(), null);
        former.Closing();
        Measure();
        if (minimised) content.Minimised();
    }

    /// <summary>Work that can wait until the first picture is shown.</summary>
    void Opened()
    {
        _ = Task.Run(TextLayout.WarmUp);
        ShowIcon();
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

    void CloseFor(PosixSignalContext signal)
    {
        signal.Cancel = !closed;
        mustClose = true;
        var quit = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_QUIT };
        SDL_PushEvent(&quit);
    }

    bool Draw()
    {
        var now = SizeInPixels;
        if (screen.Begin(now.Width, now.Height) is not { } canvas)
        {
            outdated = true;
            return false;
        }
        var all = SKRectI.Create(now);
        var area = screen.HoldsPicture && !outdated ? content.Outdated ?? all : all;
        outdated = false;
        canvas.Save();
        canvas.ClipRect(area);
        canvas.Clear(SKColors.Black);
        content.Draw(canvas);
        canvas.Restore();
        if (screen.Present(area)) return true;
        // The graphics card was reset or taken away.
        screen.Dispose();
        screen = (Screen?)GlScreen.TryOpen(window) ?? new MemoryScreen(window);
        outdated = true;
        return false;
    }

    /// <summary>Sleeps until the content wants a frame or an event arrives, but never exceeds the content's frame rate.</summary>
    void AwaitNextFrame()
    {
        var now = Stopwatch.GetTimestamp();
        nextFrame = Math.Max(nextFrame + Stopwatch.Frequency / content.FrameRate, now);
        var pause = content.UntilNextFrame;
        if (pause > Rest) Memory.Rest();
        var due =
            pause < TimeSpan.Zero || pause > TimeSpan.FromDays(1) ? long.MaxValue : now + (long)(pause.TotalSeconds * Stopwatch.Frequency);

        SDL_Event next;
        while (!closed)
        {
            while (SDL_PollEvent(&next))
            {
                Handle(next);
                due = 0;
            }
            var wait = Math.Max(due, nextFrame) - Stopwatch.GetTimestamp();
            if (wait <= 0) return;
            var milliseconds = due == long.MaxValue ? -1 : (int)(wait * 1000 / Stopwatch.Frequency);
            if (milliseconds == 0)
                SDL_DelayNS((ulong)(wait * 1_000_000_000 / Stopwatch.Frequency));
            else if (SDL_WaitEventTimeout(&next, milliseconds))
            {
                Handle(next);
                due = 0;
            }
        }
    }

    SKSizeI SizeInPixels
    {
        get
        {
            int width, height;
            return SDL_GetWindowSizeInPixels(window, &width, &height) ? new(width, height) : default;
        }
    }

    void Measure()
    {
        size = SizeInPixels;
        if (!size.IsEmpty) content.Resized(size.Width, size.Height, Math.Max(SDL_GetWindowDisplayScale(window), 1));
        outdated = true;
    }

    void Handle(in SDL_Event e)
    {
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_USER:
                wakeUps = 0;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED or SDL_EventType.SDL_EVENT_QUIT:
                if (mustClose || content.MayClose()) closed = true;
                // The content has a question, which has to be seen.
                else if (minimised) SDL_RestoreWindow(window);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED:
                Measure();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED:
                FitDisplay(window);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                outdated = true;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                content.Left();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED when !minimised:
                minimised = true;
                // The library keeps the screen on for as long as the program runs. Nobody needs that now.
                SDL_EnableScreenSaver();
                content.Minimised();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED when minimised:
                minimised = false;
                outdated = true;
                SDL_DisableScreenSaver();
                content.Restored();
                break;
            case SDL_EventType.SDL_EVENT_AUDIO_DEVICE_REMOVED:
                content.SoundDeviceRemoved((uint)e.adevice.which);
                break;

            // The first finger arrives as the left mouse button, further ones do not arrive.
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                content.PointerMoved(Pixels(e.motion.x, e.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                content.PointerPressed(Pixels(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                content.PointerReleased(Pixels(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                content.Scrolled(Pixels(e.wheel.mouse_x, e.wheel.mouse_y), e.wheel.x, e.wheel.y);
                break;

            case SDL_EventType.SDL_EVENT_KEY_DOWN:
                content.KeyPressed(Keys.Of(e.key.key), Keys.Of(e.key.mod));
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP:
                content.KeyReleased(Keys.Of(e.key.key));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                content.TextEntered(e.text.GetText() ?? "");
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                content.TextComposed(e.edit.GetText() ?? "");
                break;
        }
    }

    SKPoint Pixels(float x, float y)
    {
        var density = SDL_GetWindowPixelDensity(window);
        return new SKPoint(x * density, y * density);
    }
}
