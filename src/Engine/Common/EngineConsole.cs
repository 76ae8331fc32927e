using System.Collections.Concurrent;
using System.Diagnostics;

namespace GinRummy.Engine;

public enum Severity { Info, Warning, Error, Exception }

/// <param name="Stack">The calls that led to it; plain lines have none.</param>
public readonly record struct ConsoleLine(Severity Severity, string Text, string? Stack);

/// <summary>The program's terminal, and a way for other code to read along. It never throws, and any thread may write to it.</summary>
public static class EngineConsole
{
    [ThreadStatic] static bool telling;

    /// <summary>Raised for each line, on the thread that writes it. What a listener writes itself is not raised again.</summary>
    public static event Action<ConsoleLine>? Written;

    /// <summary>Raised for unhandled errors, after they have been written.</summary>
    public static event Action<Exception>? Crashed;

    /// <summary>What a report of a crash says about this run of the program, such as the player's id.</summary>
    public static ConcurrentDictionary<string, string> Metadata { get; } = new();

    /// <summary>Lines that are less severe than this don't appear on the terminal. Listeners still get them.</summary>
    public static Severity Least { get; set; }

    public static void Info(string text) => Write(Severity.Info, text);
    public static void Warn(string text) => Write(Severity.Warning, text);
    public static void Error(string text) => Write(Severity.Error, text);
    public static void Error(Exception error) => Write(Severity.Exception, $"{error.GetType().Name}: {error.Message}", error);

    public static void Crash(Exception error)
    {
        Error(error);
        Tell(Crashed, error);
    }

    static void Write(Severity severity, string text, Exception? error = null)
    {
        try
        {
            if (severity >= Least) (severity == Severity.Info ? Console.Out : Console.Error).WriteLine(error?.ToString() ?? text);
        }
        // A closed terminal is no reason to stop the game.
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException) { }
        if (Written == null || telling) return;
        var stack = severity == Severity.Info ? null : error != null ? error.StackTrace : CallsFromOutside();
        Tell(Written, new(severity, text, stack));
    }

    /// <summary>Leaves out the calls within this class, which say nothing. How many there are is up to the compiler.</summary>
    static string CallsFromOutside() => new StackTrace(new StackTrace(fNeedFileInfo: true).GetFrames()
        .SkipWhile(call => call.GetMethod()?.DeclaringType == typeof(EngineConsole))).ToString();

    static void Tell<T>(Action<T>? listeners, T what)
    {
        if (telling) return;
        telling = true;
        try { listeners?.Invoke(what); }
        catch (Exception error) { Write(Severity.Error, $"A listener of the console failed: {error}"); }
        finally { telling = false; }
    }
}
