using System.Text;

namespace GinRummy.Engine;

/// <summary>Writes files that only their owner can read, and that are whole at every moment, even if the power fails.</summary>
public static class SafeFile
{
    public static void Write(string file, string text) => Write(file, Encoding.UTF8.GetBytes(text));

    public static void Write(string file, ReadOnlySpan<byte> bytes)
    {
        var draft = Draft(file);
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using (var stream = new FileStream(draft, options))
        {
            stream.Write(bytes);
            stream.Flush(flushToDisk: true);
        }
        File.Move(draft, file, overwrite: true);
    }

    public static void Copy(string from, string to)
    {
        var draft = Draft(to);
        File.Copy(from, draft);
        File.Move(draft, to, overwrite: true);
    }

    /// <summary>A name of its own, since a second game on this machine may be writing too.</summary>
    static string Draft(string file) => $"{file}.{Guid.NewGuid():N}.new";
}
