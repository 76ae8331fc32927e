using System.Diagnostics;

namespace GinRummy.Server;

/// <summary>
/// On Windows, a virus scanner or a backup may have a file open for a moment. Meanwhile nobody can move or delete it.
/// </summary>
static class Retry
{
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(2);

    /// <summary>Does something with a file as soon as that is possible.</summary>
    public static void WhileInUse(Action act)
    {
        for (var start = Stopwatch.GetTimestamp(); ; Thread.Sleep(20))
            try
            {
                act();
                return;
            }
            catch (Exception error) when (OperatingSystem.IsWindows() && Stopwatch.GetElapsedTime(start) < Patience
                && (error is UnauthorizedAccessException || error is IOException other && Disk.IsInUse(other)))
            { }
    }
}
