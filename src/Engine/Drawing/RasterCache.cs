using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>
/// Keeps pictures rasterised. When they take a lot of memory, it forgets those that haven't been shown for some minutes, and when they take
/// too much, those not shown for the longest time. A stage can take over what another one has rasterised.
/// </summary>
public sealed class RasterCache
{
    /// <summary>
    /// The memory that all pictures together may take if a unit of the stage is one pixel. On sharper screens they may take more.
    /// </summary>
    const long MostBytes = 40 << 20;

    /// <summary>In milliseconds.</summary>
    const long Patience = 3 * 60_000, Pause = 20_000;

    readonly Dictionary<Picture, List<Raster>> rasters = [];
    readonly HashSet<Picture> inWork = [];
    long frame, bytes, now = Environment.TickCount64, trimmed, purged = Environment.TickCount64;

    /// <summary>
    /// Called when a picture is sharp again after being blurred for a moment because the window or the object had changed its size. Without
    /// it, pictures are always drawn sharp at once.
    /// </summary>
    internal Action? Sharpened { get; set; }

    /// <summary>Lets Skia use what newer processors can do. That halves the time for gradients, and it has to come before any drawing.</summary>
    static RasterCache() => SKGraphics.Init();

    internal void BeginFrame(float pixelsPerUnit)
    {
        (frame, now) = (frame + 1, Environment.TickCount64);
        var most = (long)(MostBytes * Math.Max(1, pixelsPerUnit * pixelsPerUnit));
        if (bytes > most) Trim(most / 2);
        else if (bytes > most / 4 && now - trimmed > Pause) Trim(most / 4, now - Patience);
        if (now - purged < Pause) return;
        purged = now;
        // Skia also keeps what it makes while rasterising a picture, such as blurred shadows. Pictures are rasterised once, so that is
        // never needed again.
        SKGraphics.PurgeResourceCache();
    }

    internal Raster Get(Picture picture, SKSize size, float scale)
    {
        lock (rasters)
        {
            if (Find(picture, size, scale, out var nearest) is { } fitting) return Use(fitting);
            if (nearest == null || Sharpened == null) return Add(picture, picture.Rasterise(size, scale));
            if (inWork.Add(picture)) Sharpen(picture, size, scale);
            return Use(nearest);
        }
    }

    /// <summary>Rasterises a picture before it is first drawn, for use on worker threads.</summary>
    internal void Prepare(Picture picture, float scale)
    {
        lock (rasters)
            if (Find(picture, picture.Size, scale, out _) != null) return;
        var raster = picture.Rasterise(picture.Size, scale);
        lock (rasters) Add(picture, raster);
    }

    Raster? Find(Picture picture, SKSize size, float scale, out Raster? nearest)
    {
        nearest = null;
        if (!rasters.TryGetValue(picture, out var sizes)) return null;
        foreach (var raster in sizes)
        {
            if (raster.Size != size) continue;
            if (MathF.Abs(raster.Scale / scale - 1) < 0.002f) return raster;
            if (nearest == null || MathF.Abs(raster.Scale - scale) < MathF.Abs(nearest.Scale - scale)) nearest = raster;
        }
        return null;
    }

    void Sharpen(Picture picture, SKSize size, float scale) => Task.Run(() =>
    {
        var raster = picture.Rasterise(size, scale);
        lock (rasters)
        {
            Add(picture, raster);
            inWork.Remove(picture);
        }
        Sharpened!();
    });

    Raster Use(Raster raster)
    {
        (raster.LastUse, raster.LastSeen) = (frame, now);
        return raster;
    }

    Raster Add(Picture picture, Raster raster)
    {
        if (!rasters.TryGetValue(picture, out var sizes)) rasters[picture] = sizes = [];
        sizes.Add(raster);
        bytes += raster.Bytes;
        return Use(raster);
    }

    /// <param name="goal">Stops when no more than this many bytes are left.</param>
    /// <param name="before">Pictures that were shown after this time stay.</param>
    void Trim(long goal, long before = long.MaxValue)
    {
        trimmed = now;
        lock (rasters)
        {
            var unseen = rasters.SelectMany(entry => entry.Value.Select(raster => (Picture: entry.Key, Raster: raster)))
                .Where(entry => entry.Raster.LastUse < frame - 1 && entry.Raster.LastSeen < before).OrderBy(entry => entry.Raster.LastUse);
            foreach (var (picture, raster) in unseen.ToArray())
            {
                if (bytes <= goal) return;
                Free(raster);
                rasters[picture].Remove(raster);
                if (rasters[picture].Count == 0) rasters.Remove(picture);
            }
        }
    }

    void Free(Raster raster)
    {
        bytes -= raster.Bytes;
        raster.Image.Dispose();
    }
}
