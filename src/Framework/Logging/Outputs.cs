namespace GinRummy.Framework;

public interface ILogOutput
{
    void Output(LogLevel level, string message);
}

public sealed class ConsoleOutput : ILogOutput
{
    public void Output(LogLevel level, string message)
    {
        switch (level)
        {
            case LogLevel.Trace or LogLevel.Debug or LogLevel.Info: EngineConsole.Info(message); break;
            case LogLevel.Warn: EngineConsole.Warn(message); break;
            case LogLevel.Error or LogLevel.Fatal: EngineConsole.Error(message); break;
        }
    }
}

/// <summary>Appends to a file. When the file has grown too large, a new one is started, and only the last old one is kept.</summary>
public sealed class FileOutput : ILogOutput
{
    const int MaxFileSize = 102_400;

    readonly Lock gate = new();
    bool failed;

    /// <summary>The log file. Its folder is made with the first line, if it isn't there yet.</summary>
    public string Path { get; set; } = System.IO.Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify),
        "GinRummy", "app.log");

    public void Output(LogLevel level, string message)
    {
        lock (gate)
        {
            try
            {
                Write(message);
                failed = false;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                if (!failed) EngineConsole.Warn($"Can't write the log file: {error.Message}");
                failed = true;
            }
        }
    }

    void Write(string message)
    {
        var file = new FileInfo(Path);
        if (!file.Exists) Device.MakeFolder(file.DirectoryName!);
        else if (file.Length > MaxFileSize) file.MoveTo(Path + ".1", overwrite: true);
        using var writer = new StreamWriter(SafeFile.Open(Path, FileMode.Append));
        writer.WriteLine(message);
    }
}
