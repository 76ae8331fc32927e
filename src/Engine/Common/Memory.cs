using System.Runtime;
using System.Runtime.InteropServices;

namespace GinRummy.Engine;

public static class Memory
{
    /// <summary>Long enough for a new screen to appear, and for the collector to free the pictures of the old one.</summary>
    static readonly TimeSpan Pause = TimeSpan.FromSeconds(3);

    /// <summary>Twice the memory that the game takes to reach the home screen.</summary>
    const long StartSize = 80 << 20;

    static int isWaiting;

    /// <summary>How often what startup has left in memory still has to be tidied up.</summary>
    static volatile int startCollections;

    /// <summary>
    /// Puts off the first garbage collection until startup is over and nothing moves, or until startup takes far more memory than it
    /// should. Otherwise two collections would delay the start by 60 ms.
    /// </summary>
    public static void CollectLater() => GC.TryStartNoGCRegion(StartSize);

    /// <summary>
    /// Call it when a lot of memory is no longer needed, such as after a screen has closed. The system soon gets it back, even if the
    /// player never pauses: calls made before then don't delay it.
    /// </summary>
    public static async Task Tidy()
    {
        if (Interlocked.Exchange(ref isWaiting, 1) == 1) return;
        await Task.Delay(Pause).ConfigureAwait(false);
        isWaiting = 0;
        if (GCSettings.LatencyMode == GCLatencyMode.NoGCRegion) startCollections = 2;
        else GC.Collect(2, GCCollectionMode.Optimized, blocking: false);
        await Task.Delay(Pause).ConfigureAwait(false);
        // The C library keeps freed memory for itself until it is told to give it back.
        if (Find("malloc_trim", out var trim)) Trim(trim);
    }

    /// <summary>
    /// Call it when nothing will move for a while. The first call after startup frees what startup has left behind. That takes 50 ms, and
    /// any animation would visibly stop. The second one moves the rest to where it stays, or that would happen in the middle of a match.
    /// </summary>
    internal static void Rest()
    {
        if (startCollections == 0) return;
        startCollections--;
        GC.Collect(2, GCCollectionMode.Aggressive, blocking: true, compacting: true);
    }

    /// <summary>
    /// Makes the C library give large pictures back to the system as soon as they are freed. It does so at first, but soon keeps larger and
    /// larger blocks for later use, and a match with many turned cards would leave them full of holes.
    /// </summary>
    internal static unsafe void ReturnPictures()
    {
        const int LeastForOwnPages = -3;
        if (Find("mallopt", out var set)) ((delegate* unmanaged<int, int, int>)set)(LeastForOwnPages, 128 << 10);
    }

    static bool Find(string function, out nint address)
    {
        address = 0;
        return OperatingSystem.IsLinux() && NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), function, out address);
    }

    static unsafe void Trim(nint trim) => ((delegate* unmanaged<nuint, int>)trim)(0);
}
