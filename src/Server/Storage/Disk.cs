using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace GinRummy.Server;

/// <summary>Puts files in their place so that even a power cut leaves a whole one there, and knows what the systems' errors mean.</summary>
static partial class Disk
{
    /// <summary>Some mean that the player has used up their share of it.</summary>
    static readonly int[] Full = [28, 122, 69, 39, 112, 1295];

    static readonly int InUse = OperatingSystem.IsWindows() ? 32 : OperatingSystem.IsMacOS() ? 35 : 11;

    /// <summary>The system's error for a full disk, if only the database has noticed.</summary>
    public static IOException NoRoom() => new("The disk is full.", Full[0]);

    public static bool IsFull(IOException error) => Full.Contains(CodeOf(error));

    /// <summary>Whether another program is using the file.</summary>
    public static bool IsInUse(IOException error) => CodeOf(error) == InUse;

    static int CodeOf(IOException error) => error.HResult & 0xFFFF;

    /// <summary>Moves a finished file to where it belongs. Whatever was there goes only once the new file is on the disk.</summary>
    public static void Put(string draft, string file)
    {
        Retry.WhileInUse(() =>
        {
            using var written = new FileStream(draft, FileMode.Open, FileAccess.ReadWrite);
            written.Flush(flushToDisk: true);
        });
        Retry.WhileInUse(() => File.Move(draft, file, overwrite: true));
        // Windows keeps its folders in order by itself.
        if (!OperatingSystem.IsWindows()) Flush(Path.GetDirectoryName(file)!);
    }

    /// <summary>Writes to the disk which files are in a folder. .NET opens only files.</summary>
    static void Flush(string folder)
    {
        using var opened = new SafeFileHandle(open(folder, 0), ownsHandle: true);
        if (!opened.IsInvalid) RandomAccess.FlushToDisk(opened);
    }

    [LibraryImport("libc", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int open(string path, int flags);
}
