using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>
/// Turned pictures that wait to be drawn in memory. All processors draw them together: each takes the next strip of the window, until
/// none is left.
/// </summary>
sealed class Strips(Pixels target) : IThreadPoolWorkItem
{
    const int Height = 64;

    readonly List<(Pixels Picture, SKMatrix Back, SKRectI Bounds, int Opacity)> waiting = [];
    readonly ManualResetEventSlim finished = new();
    int next = int.MaxValue / 2, unfinished;

    int Count => (target.Height + Height - 1) / Height;

    public bool Takes(Pixels picture) => picture.Format == target.Format;

    /// <param name="placing">From the picture's pixels to those of the window.</param>
    /// <param name="opacity">From 0 to 256.</param>
    public void Add(Pixels picture, in SKMatrix placing, in SKRectI clip, int opacity)
    {
        var bounds = SKRectI.Intersect(clip, SKRectI.Ceiling(placing.MapRect(new(0, 0, picture.Width, picture.Height)), true));
        if (!bounds.IsEmpty && placing.TryInvert(out var back)) waiting.Add((picture, back, bounds, opacity));
    }

    public void Draw()
    {
        if (waiting.Count == 0) return;
        finished.Reset();
        unfinished = Count;
        Volatile.Write(ref next, 0);
        for (var helpers = Math.Min(Environment.ProcessorCount, waiting.Count / 2) - 1; helpers > 0; helpers--)
            ThreadPool.UnsafeQueueUserWorkItem(this, preferLocal: false);
        // If all helpers are busy elsewhere, this thread draws everything.
        ((IThreadPoolWorkItem)this).Execute();
        finished.Wait();
        waiting.Clear();
    }

    void IThreadPoolWorkItem.Execute()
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
