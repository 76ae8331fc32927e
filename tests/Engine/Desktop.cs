using System.Diagnostics;
using System.Runtime.InteropServices;

namespace GinRummy.Engine.Tests;

/// <summary>An invisible screen, mostly with a window manager and a mouse that the test moves. New windows open there.</summary>
sealed class Desktop : IDisposable
{
    const string X11 = "DISPLAY", Wayland = "WAYLAND_DISPLAY";

    readonly string? x11 = Environment.GetEnvironmentVariable(X11), wayland = Environment.GetEnvironmentVariable(Wayland);
    readonly Process screen;
    readonly Process? manager;

    Desktop(int colourBits, bool isManaged)
    {
        // Without the first switch, it starts anew whenever its last window closes, and may refuse the next one meanwhile.
        screen = Start("Xvfb", $"-noreset -displayfd 1 -screen 0 800x1000x{colourBits}");
        Forget();
        Set(X11, $":{screen.StandardOutput.ReadLine()}");
        if (!isManaged) return;
        // A window that opens while the manager is still starting may never appear. Before it is ready, it may complain about the language.
        manager = Start("openbox", "--sm-disable --config-file /etc/xdg/openbox/rc.xml --startup \"echo ready\"");
        while (manager.StandardOutput.ReadLine() is not (null or "ready")) { }
    }

    /// <summary>Null where the programs it needs are missing.</summary>
    /// <param name="isManaged">Otherwise each window has the size that it asks for, even right after another one has closed.</param>
    public static Desktop? TryOpen(int colourBits = 24, bool isManaged = true) =>
        new[] { "Xvfb", "openbox", "xdotool" }.All(program => File.Exists("/usr/bin/" + program)) ? new(colourBits, isManaged) : null;

    public void Do(string steps)
    {
        using var hand = Start("xdotool", steps);
        hand.WaitForExit();
    }

    static Process Start(string program, string arguments) =>
        Process.Start(
            new ProcessStartInfo("/usr/bin/" + program, arguments) { RedirectStandardOutput = true, RedirectStandardError = true })!;

    /// <summary>From now on there is no screen.</summary>
    public static void Forget()
    {
        Set(X11, null);
        Set(Wayland, null);
    }

    /// <summary>The window library reads the system's variables, not ours.</summary>
    static void Set(string variable, string? screen)
    {
        if (Environment.GetEnvironmentVariable(variable) == screen) return;
        Environment.SetEnvironmentVariable(variable, screen);
        _ = screen == null ? unsetenv(variable) : setenv(variable, screen, 1);
    }

    [DllImport("libc")]
    static extern int setenv([MarshalAs(UnmanagedType.LPUTF8Str)] string name, [MarshalAs(UnmanagedType.LPUTF8Str)] string value,
        int overwrite);

    [DllImport("libc")]
    static extern int unsetenv([MarshalAs(UnmanagedType.LPUTF8Str)] string name);

    public void Dispose()
    {
        Set(X11, x11);
        Set(Wayland, wayland);
        foreach (var process in new[] { manager, screen }.OfType<Process>())
        {
            process.Kill();
            process.WaitForExit();
            process.Dispose();
        }
    }
}
