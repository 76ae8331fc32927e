using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>The program's window. Shows its content, passes events to it, and sleeps in between.</summary>
public sealed unsafe partial class GameWindow : IWindow
{
    /// <summary>Pauses longer than this leave time for work that would hold up the game.</summary>
    static readonly TimeSpan Rest = TimeSpan.FromSeconds(0.3);

    readonly SDL_Window* window;
    IWindowContent content;
    Func<IWindowContent>? replacement;
    Screen screen;
    long nextFrame;
    int wakeUps, pushing;
    SKSizeI size;
    bool outdated = true, minimised, unseen, isOpen;
    volatile bool closed, isInterrupted;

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
        // The queue was full. The next call tries again.
        if (!Push(SDL_EventType.SDL_EVENT_USER)) wakeUps = 0;
    }

    /// <summary>
    /// Adds an event from any thread, unless the window is closing. The library then frees its queue, and whoever still used that would write
    /// to memory that belongs to others.
    /// </summary>
    bool Push(SDL_EventType type)
    {
        var added = new SDL_Event { type = (uint)type };
        Interlocked.Increment(ref pushing);
        var isAdded = !closed && SDL_PushEvent(&added);
        Interlocked.Decrement(ref pushing);
        return isAdded;
    }

    public void Raise()
    {
        if (X11.IsUsed)
        {
            X11.Activate(window);
            return;
        }
        if (minimised) SDL_RestoreWindow(window);
        // On Wayland, desktops only mark a window that asks for the front, but open a new one there.
        if (SDL_GetCurrentVideoDriver() == "wayland" && (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS) == 0)
        {
            SDL_HideWindow(window);
            // GNOME shows an empty frame if the window comes back before the desktop has been drawn without it.
            SDL_PumpEvents();
            SDL_Delay(200);
            SDL_ShowWindow(window);
        }
        SDL_RaiseWindow(window);
    }

    public void Close() => closed = true;
    public void Replace(Func<IWindowContent> create) => replacement = create;

    public SKImage? TakePicture()
    {
        var now = SizeInPixels;
        if (screen.Begin(now.Width, now.Height) != null && screen.HoldsPicture && !outdated) return screen.TakePicture();
        outdated = true;
        return null;
    }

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
        // Some thread may have begun to add an event just before.
        SpinWait.SpinUntil(() => Interlocked.CompareExchange(ref pushing, 0, 0) == 0);
        SDL_RemoveEventWatch(&GoOn, GCHandle<GameWindow>.ToIntPtr(self));
        content.Closing();
        screen.Dispose();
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
        if (!changed && !outdated || minimised || unseen || closed || !Draw()) return;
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
        if (unseen) content.Seen(false);
    }

    /// <summary>Work that can wait until the first picture is shown.</summary>
    void Opened()
    {
        _ = Task.Run(TextLayout.WarmUp);
        ShowIcon();
    }

    void CloseFor(PosixSignalContext signal)
    {
        // The system also tells `dotnet run`, which passes that on to the game. Only a second Ctrl+C is for a game that hangs as it closes.
        signal.Cancel = !closed || signal.Signal != PosixSignal.SIGINT;
        isInterrupted = true;
        Push(SDL_EventType.SDL_EVENT_QUIT);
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
        if (pause > Rest)
        {
            Memory.Rest();
            screen.Rest();
        }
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
            // Only on a Mac is it the player who quits like this, in the menu bar. Elsewhere it is the system, or the desktop is gone, and
            // nobody could answer a question.
            case SDL_EventType.SDL_EVENT_QUIT when !OperatingSystem.IsMacOS():
                isInterrupted = closed = true;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED or SDL_EventType.SDL_EVENT_QUIT:
                if (isInterrupted || content.MayClose()) closed = true;
                // The content has a question, which has to be seen. Not every desktop says when nobody can see the window.
                else Raise();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED:
                Measure();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED:
                FitDisplay(window);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                outdated = true;
                if (!unseen) break;
                unseen = false;
                SDL_DisableScreenSaver();
                content.Seen(true);
                break;
            // Wayland doesn't tell a minimised window from a covered one. Other systems do, and there a covered one plays on.
            case SDL_EventType.SDL_EVENT_WINDOW_OCCLUDED when SDL_GetCurrentVideoDriver() == "wayland":
                unseen = true;
                SDL_EnableScreenSaver();
                content.Seen(false);
                break;
            // On GNOME, the title bar shows this only with the window's next picture.
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                outdated = true;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                outdated = true;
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
            // On macOS, clicks on the title bar and beside the window arrive as well, but belong to no window.
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when OperatingSystem.IsMacOS() && e.button.windowID == 0:
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                content.PointerPressed(Pixels(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                var isFinger = e.button.which == SDL_TOUCH_MOUSEID;
                // The system lifts the fingers when it takes a gesture for itself, such as a swipe with three of them. That is no click.
                var isCancelled = isFinger && SDL_HasEvent((uint)SDL_EventType.SDL_EVENT_FINGER_CANCELED);
                if (!isCancelled) content.PointerReleased(Pixels(e.button.x, e.button.y));
                if (isFinger) content.PointerLeft(isCancelled);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE:
                content.PointerLeft();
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
