using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>What the library leaves to us on X11.</summary>
static unsafe class X11
{
    const string Library = "libX11.so.6";

    public static bool IsUsed => SDL_GetCurrentVideoDriver() == "x11";

    /// <summary>
    /// A window manager may destroy a window while its moves are still being reported. Xlib would end the program for that.
    /// </summary>
    public static void IgnoreErrors() => XSetErrorHandler(&Ignore);

    /// <summary>
    /// Brings a window to the front as a panel does. A program that asks for itself is only marked there by most desktops. And the library
    /// would wait for a window on another virtual desktop until the player goes there.
    /// </summary>
    public static void Activate(SDL_Window* window)
    {
        const int ClientMessage = 33, LongValues = 32, FromPanel = 2, ToWindowManager = 0x180000;
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        var id = (nint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0);
        var kind = XInternAtom(display, "_NET_ACTIVE_WINDOW", 0);
        // X counts the same milliseconds. Without them, GNOME and Cinnamon don't change to another virtual desktop.
        var message = new Message(ClientMessage, 0, 0, display, id, kind, LongValues, FromPanel, (nint)Environment.TickCount64);
        _ = XSendEvent(display, XDefaultRootWindow(display), 0, ToWindowManager, message);
        // Otherwise IceWM gives it the keyboard, but leaves it behind the others.
        _ = XRaiseWindow(display, id);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int Ignore(nint display, nint error) => 0;

    [DllImport(Library)]
    static extern nint XSetErrorHandler(delegate* unmanaged[Cdecl]<nint, nint, int> handler);

    [DllImport(Library)]
    static extern nint XInternAtom(nint display, string name, int onlyIfExists);

    [DllImport(Library)]
    static extern nint XDefaultRootWindow(nint display);

    [DllImport(Library)]
    static extern int XSendEvent(nint display, nint window, int propagate, nint mask, in Message message);

    [DllImport(Library)]
    static extern int XRaiseWindow(nint display, nint window);

    /// <summary>Xlib's XClientMessageEvent, with the size of the largest event. The values that we don't need are 0.</summary>
    [StructLayout(LayoutKind.Sequential, Size = 192)]
    readonly record struct Message(int Type, nint Serial, int IsSent, nint Display, nint Window, nint Kind, int Format, nint Source, nint Time);
}
