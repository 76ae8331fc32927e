using System.Collections.Concurrent;

namespace GinRummy.Engine;

public enum Severity { Info, Warning, Error }

/// <param name="Stack">Where a warning or an error comes from; plain lines have none.</param>
public readonly record struct ConsoleLine(Severity Severity, string Text, string? Stack);

/// <summary>
/// The program's terminal, and a way for others to read along. It never throws, and any thread may write to it.
/// </summary>
public static class EngineConsole
{
    [ThreadStatic] static bool telling;

    /// <summary>Raised for each line, on the thread that writes it. What a listener writes itself is not raised again.</summary>
    public static event Action<ConsoleLine>? Written;

    /// <summary>Raised for errors that nobody handled, after they were written.</summary>
    public static event Action<Exception>? Crashed;

    /// <summary>What a report of a crash says about this run of the program, such as the player's id.</summary>
    public static ConcurrentDictionary<string, string> Metadata { get; } = new();

    public static void Info(string text) => Write(Severity.Info, text);
    public static void Warn(string text) => Write(Severity.Warning, text);
    public static void Error(string text) => Write(Severity.Error, text);
    public static void Error(Exception error) => Write(Severity.Error, $"{error.GetType().Name}: {error.Message}", error.ToString());

    public static void Crash(Exception error)
    {
        Error(error);
        Tell(Crashed, error);
    }

    static void Write(Severity severity, string text, string? stack = null)
    {
        try { (severity == Severity.Info ? Console.Out : Console.Error).WriteLine(stack ?? text); }
        catch (IOException) { } // A closed terminal is no reason to stop the game.
        if (Written == null || telling) return;
        if (severity != Severity.Info) stack ??= Environment.StackTrace;
        Tell(Written, new(severity, text, stack));
    }

    static void Tell<T>(Action<T>? listeners, T what)
    {
        if (telling) return;
        telling = true;
        try { listeners?.Invoke(what); }
        catch (Exception error) { Write(Severity.Error, $"A listener of the console failed: {error}"); }
        finally { telling = false; }
    }
}
