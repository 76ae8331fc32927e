using System.Runtime.InteropServices;
using System.Text;

namespace GinRummy.Engine;

/// <summary>Writes files that only their owner can read, and that are complete at every moment, even if the power fails.</summary>
public static class SafeFile
{
    public static void Write(string file, string text) => Write(file, Encoding.UTF8.GetBytes(text));

    public static void Write(string file, ReadOnlySpan<byte> bytes)
    {
        using var draft = new Draft(file);
        draft.Write(bytes);
        File.Move(draft.Name, file, overwrite: true);
    }

    public static void Copy(string from, string to)
    {
        using var draft = new Draft(to);
        File.Copy(from, draft.Name);
        File.Move(draft.Name, to, overwrite: true);
    }

    /// <summary>
    /// The content of the file. If there is none it is made, and never replaced: if two games start at once, both get what the first one
    /// wrote.
    /// </summary>
    public static string ReadOrMake(string file, Func<string> make)
    {
        if (!Exists(file))
        {
            using var draft = new Draft(file);
            draft.Write(Encoding.UTF8.GetBytes(make()));
            // Outside Windows, moving first checks for the file and then replaces it, so a second game could overwrite the first one's
            // file.
            if (OperatingSystem.IsWindows() || link(draft.Name, file) != 0)
                try { File.Move(draft.Name, file, overwrite: false); }
                catch (IOException) when (File.Exists(file)) { }
        }
        return File.ReadAllText(file);
    }

    /// <summary>Gives a file a second name. Fails if there is already a file with that name.</summary>
    [DllImport("libc")]
    static extern int link([MarshalAs(UnmanagedType.LPUTF8Str)] string file, [MarshalAs(UnmanagedType.LPUTF8Str)] string name);

    /// <summary>
    /// Unlike <see cref="File.Exists"/>, this throws if the folder can't be read, instead of saying that there is no file.
    /// </summary>
    static bool Exists(string file)
    {
        try
        {
            _ = File.GetAttributes(file);
            return true;
        }
        catch (FileNotFoundException) { return false; }
    }

    /// <summary>A new file that replaces another once it is complete. Its name is unique, since a second game may be writing too.</summary>
    readonly struct Draft(string file) : IDisposable
    {
        public string Name { get; } = $"{file}.{Guid.NewGuid():N}.new";

        public void Write(ReadOnlySpan<byte> bytes)
        {
            var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
            if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
            using var stream = new FileStream(Name, options);
            stream.Write(bytes);
            stream.Flush(flushToDisk: true);
        }

        /// <summary>Deletes a draft that was never completed, for example because the disk was full.</summary>
        public void Dispose() => File.Delete(Name);
    }
}
