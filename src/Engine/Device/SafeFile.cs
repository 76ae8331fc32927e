using System.Diagnostics;
using System.Runtime.InteropServices;
using System.Text;

namespace GinRummy.Engine;

/// <summary>
/// Writes files that only their owner can read, and that are complete at every moment, even if the power fails. What was written stays
/// written. If a virus scanner or a backup has a file open, this waits for it.
/// </summary>
public static class SafeFile
{
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(2);

    /// <summary>The error with which each system says that another program is using a file.</summary>
    static readonly int InUse = OperatingSystem.IsWindows() ? 32 : OperatingSystem.IsMacOS() ? 35 : 11;

    public static void Write(string file, string text) => Write(file, Encoding.UTF8.GetBytes(text));

    public static void Write(string file, ReadOnlySpan<byte> bytes)
    {
        using var draft = new Draft(file);
        draft.Write(bytes);
        draft.PutInPlace();
        Keep(file);
    }

    /// <summary>Makes a spare copy. It isn't worth waiting for the disk, so a power cut may spoil it, but not the file itself.</summary>
    public static void Copy(string from, string to)
    {
        using var draft = new Draft(to);
        draft.Write(Read(from), staysWritten: false);
        draft.PutInPlace();
    }

    public static string ReadText(string file) => Insist(() => File.ReadAllText(file));

    public static byte[] Read(string file) => Insist(() => File.ReadAllBytes(file));

    public static void Delete(string file) => Insist(() => File.Delete(file));

    /// <summary>Opens a file to write in it. If there is none yet, it is made so that only its owner can read it.</summary>
    public static FileStream Open(string file, FileMode mode, FileShare share = FileShare.Read)
    {
        var options = new FileStreamOptions { Mode = mode, Access = FileAccess.Write, Share = share };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        return new(file, options);
    }

    /// <summary>
    /// Tries again for a moment if another program is using the file. Windows also says "access denied" then; elsewhere that would never
    /// change.
    /// </summary>
    static T Insist<T>(Func<T> act)
    {
        for (var start = Stopwatch.GetTimestamp(); ; Thread.Sleep(20))
            try { return act(); }
            catch (Exception error) when (IsInUse(error) && Stopwatch.GetElapsedTime(start) < Patience) { }
    }

    static void Insist(Action act) => Insist(() =>
    {
        act();
        return true;
    });

    /// <summary>Whether another program may be using the file.</summary>
    public static bool IsInUse(Exception error) =>
        error is IOException && (error.HResult & 0xFFFF) == InUse || error is UnauthorizedAccessException && OperatingSystem.IsWindows();

    /// <summary>The content of the file. If there is none, it is made.</summary>
    public static string ReadOrMake(string file, Func<string> make)
    {
        if (!Exists(file)) Write(file, make());
        return ReadText(file);
    }

    /// <summary>
    /// Writes the file's name to the disk, which is what its folder consists of. Until then, a power cut could bring back the file before
    /// it. Windows does this by itself.
    /// </summary>
    static void Keep(string file)
    {
        if (OperatingSystem.IsWindows()) return;
        var folder = open(Path.GetDirectoryName(Path.GetFullPath(file))!, 0);
        if (folder < 0) return;
        _ = fsync(folder);
        _ = close(folder);
    }

    [DllImport("libc")]
    static extern int open([MarshalAs(UnmanagedType.LPUTF8Str)] string path, int flags);

    [DllImport("libc")]
    static extern int fsync(int file);

    [DllImport("libc")]
    static extern int close(int file);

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

    /// <summary>A new file that replaces another once it is complete.</summary>
    readonly struct Draft(string file) : IDisposable
    {
        public string Name { get; } = $"{file}.{Guid.NewGuid():N}.new";

        public void Write(ReadOnlySpan<byte> bytes, bool staysWritten = true)
        {
            using var stream = Open(Name, FileMode.CreateNew);
            stream.Write(bytes);
            stream.Flush(flushToDisk: staysWritten);
        }

        public void PutInPlace()
        {
            var (draft, target) = (Name, file);
            Insist(() => File.Move(draft, target, overwrite: true));
        }

        /// <summary>Deletes a draft that was never completed, for example because the disk was full.</summary>
        public void Dispose() => Delete(Name);
    }
}
