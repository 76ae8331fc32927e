using System.Runtime.CompilerServices;

namespace GinRummy.Framework;

public enum LogLevel { Trace = 1, Debug, Info, Warn, Error, Fatal, Off }

/// <summary>
/// Where lines go. Each target includes the ones before it. No lines are sent to the server: that target is the same as the file.
/// </summary>
public enum LogTarget { None, Console, File, Server }

/// <summary>
/// The game's log. Without rules every line goes to the console. Any thread may write, and writing never throws.
/// </summary>
public static class Log
{
    static readonly ConsoleOutput Console = new();
    static volatile LoggerConfiguration configuration = new();
    [ThreadStatic] static bool adding;

    /// <summary>What the engine and others write straight to the terminal goes into the file too: players have no terminal.</summary>
    static Log()
    {
        EngineConsole.Written += line =>
        {
            if (adding) return;
            if (line.Severity == Severity.Info) Keep(LogLevel.Info, line.Text);
            if (line.Severity == Severity.Warning) Keep(LogLevel.Warn, line.Text);
            if (line.Severity == Severity.Error) Keep(LogLevel.Error, line.Text);
        };
        EngineConsole.Crashed += error => Keep(LogLevel.Error, $"{error}\n{string.Join(' ', EngineConsole.Metadata)}");

        static void Keep(LogLevel level, string text)
        {
            if (configuration.ShouldBeLogged(text) && configuration.GetLogAction(level, "Engine") >= LogTarget.File) File.Output(level, text);
        }
    }

    public static FileOutput File { get; } = new();

    public static void Trace(string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Add(LogLevel.Trace, message, file, line);

    public static void Debug(string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Add(LogLevel.Debug, message, file, line);

    public static void Info(string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Add(LogLevel.Info, message, file, line);

    public static void Warn(string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Add(LogLevel.Warn, message, file, line);

    public static void Error(string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Add(LogLevel.Error, message, file, line);

    public static void Fatal(string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Add(LogLevel.Fatal, message, file, line);

    public static void Add(LogLevel level, string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
    {
        var rules = configuration;
        if (!rules.ShouldBeLogged(message)) return;
        var target = rules.GetLogAction(level, file);
        if (target == LogTarget.None) return;
        var text = Format(message, file, line);
        adding = true;
        Console.Output(level, text);
        adding = false;
        if (target >= LogTarget.File) File.Output(level, text);
    }

    /// <summary>
    /// Sends lines from matching source files to a target. The last rule that fits decides; a line that fits none is dropped.
    /// </summary>
    public static void SetFilter(string filePattern, LogLevel minimumLevel, LogTarget target) =>
        configuration.Add(filePattern, minimumLevel, target);

    /// <summary>Forgets all rules and all filtered words.</summary>
    public static void RemoveFilter() => configuration = new();

    /// <summary>Drops every line that contains the word.</summary>
    public static void AddWordFilter(string word) => configuration.AddToWordFilter(word);

    public static string Format(string message, string file, int line) => $"{Place(file, line)} {message}";

    /// <summary>"Game/Boot/BootScene.cs:42": the path within the source folder is enough to find the place.</summary>
    public static string Place([CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
    {
        const string sources = "src";
        var root = file.LastIndexOf(sources, StringComparison.Ordinal);
        return $"{(root < 0 ? file : file[Math.Min(root + sources.Length + 1, file.Length)..])}:{line}";
    }

    /// <summary>A log for code that reports on behalf of another place in the source.</summary>
    public sealed class Delegate(string sourceFilePath, int sourceLineNumber)
    {
        public void Log(string message) => Info(message, sourceFilePath, sourceLineNumber);
    }
}
