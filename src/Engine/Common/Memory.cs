using System.Runtime;
using System.Runtime.InteropServices;

namespace GinRummy.Engine;

public static class Memory
{
    /// <summary>Long enough for a new screen to stand, and for the collector to free the pictures of the old one.</summary>
    static readonly TimeSpan pause = TimeSpan.FromSeconds(3);

    /// <summary>Twice what the game takes until the player is at home.</summary>
    const long StartSize = 80 << 20;

    static int isWaiting;
    static volatile bool isStartOver;

    /// <summary>
    /// Two collections would fall into the start and hold up everybody for 60 ms. The first one now comes when the start is over and
    /// nothing moves, or when it takes far more than it should.
    /// </summary>
    public static void CollectLater() => GC.TryStartNoGCRegion(StartSize);

    /// <summary>
    /// Call it when much is no longer needed, as when a screen has gone. The system soon gets back what that leaves free, even if the
    /// player never rests: further calls until then ask for nothing more.
    /// </summary>
    public static async Task Tidy()
    {
        if (Interlocked.Exchange(ref isWaiting, 1) == 1) return;
        await Task.Delay(pause).ConfigureAwait(false);
        isWaiting = 0;
        if (GCSettings.LatencyMode == GCLatencyMode.NoGCRegion) isStartOver = true;
        else GC.Collect(2, GCCollectionMode.Optimized, blocking: false);
        await Task.Delay(pause).ConfigureAwait(false);
        // The C library keeps freed memory for itself until it is told to give it back.
        if (Find("malloc_trim", out var trim)) Trim(trim);
    }

    /// <summary>
    /// Call it when nothing will move for a while. It gives back once what the start has left, which takes 50 ms: whoever watched
    /// something move would see it halt.
    /// </summary>
    internal static void Rest()
    {
        if (!isStartOver) return;
        isStartOver = false;
        GC.Collect(2, GCCollectionMode.Aggressive, blocking: true, compacting: true);
    }

    /// <summary>
    /// The system gets back large pictures as soon as they are freed. The C library does so at first, but soon it keeps larger and larger
    /// ones for later use, which a match of many turned cards would leave full of holes.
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
