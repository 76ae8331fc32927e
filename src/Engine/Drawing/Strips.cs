using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>
/// Turned pictures that wait to be drawn in memory. A few threads draw them together: each takes the next strip of the window until none is
/// left.
/// </summary>
/// <remarks>
/// The helpers are dedicated threads: the thread pool takes two milliseconds to wake up, and by then everything is drawn.
/// </remarks>
sealed class Strips(Pixels target)
{
    const int Height = 64;

    /// <summary>Fewer pixels are drawn sooner than a helper wakes up.</summary>
    const int Few = 60_000;

    /// <summary>Any more would spend their time waking up.</summary>
    static readonly int Helpers = Math.Min(Environment.ProcessorCount, 4) - 1;
    static readonly SemaphoreSlim Calls = new(0);
    static volatile Strips? called;

    readonly List<(Pixels Picture, SKMatrix Back, SKRectI Bounds, int Opacity)> waiting = [];
    readonly ManualResetEventSlim finished = new();
    int next = int.MaxValue / 2, unfinished, pixels;

    static Strips()
    {
        for (var i = 0; i < Helpers; i++) new Thread(Help) { IsBackground = true, Name = "Drawing" }.Start();
    }

    static void Help()
    {
        while (true)
        {
            Calls.Wait();
            called!.DrawStrips();
        }
    }

    int Count => (target.Height + Height - 1) / Height;

    public bool Takes(Pixels picture) => picture.Format == target.Format;

    /// <param name="placing">Maps the picture's pixels to those of the window.</param>
    /// <param name="opacity">From 0 to 256.</param>
    public void Add(Pixels picture, in SKMatrix placing, in SKRectI clip, int opacity)
    {
        var bounds = SKRectI.Intersect(clip, SKRectI.Ceiling(placing.MapRect(new(0, 0, picture.Width, picture.Height)), true));
        if (bounds.IsEmpty || !placing.TryInvert(out var back)) return;
        waiting.Add((picture, back, bounds, opacity));
        pixels += bounds.Width * bounds.Height;
    }

    public void Draw()
    {
        if (waiting.Count == 0) return;
        finished.Reset();
        unfinished = Count;
        Volatile.Write(ref next, 0);
        called = this;
        if (Helpers > 0 && pixels > Few) Calls.Release(Helpers);
        // If all helpers are busy elsewhere, this thread draws everything.
        DrawStrips();
        finished.Wait();
        waiting.Clear();
        pixels = 0;
    }

    void DrawStrips()
    {
        while (Interlocked.Increment(ref next) - 1 is var strip && strip < Count)
        {
            var (top, bottom) = (strip * Height, (strip + 1) * Height);
            foreach (var (picture, back, bounds, opacity) in waiting)
            {
                var part = new SKRectI(bounds.Left, Math.Max(bounds.Top, top), bounds.Right, Math.Min(bounds.Bottom, bottom));
                if (part.Top < part.Bottom) target.Draw(picture, back, part, opacity);
            }
            if (Interlocked.Decrement(ref unfinished) == 0) finished.Set();
        }
    }
}
