namespace GinRummy.Engine;

/// <summary>
/// A smooth line through points, read by time. It never swings beyond the points: a hill's top is one of them.
/// </summary>
/// <example><code>
/// static readonly Curve Hop = new((0, 0), (0.4f, 1), (1, 0));
/// </code></example>
public sealed class Curve
{
    readonly (float Time, float Value)[] points;
    readonly float[] slopes;

    public Curve(params (float Time, float Value)[] points)
    {
        if (points.Length == 0) throw new ArgumentException("A curve needs at least one point");
        this.points = [.. points.OrderBy(point => point.Time)];
        slopes = [.. points.Select((_, i) => SlopeAt(i))];
    }

    /// <summary>The value at a time. Before the first point and after the last one, it is that point's value.</summary>
    public float At(float time)
    {
        var next = 0;
        while (next < points.Length && points[next].Time <= time) next++;
        if (next == 0) return points[0].Value;
        if (next == points.Length) return points[^1].Value;
        var (from, to) = (points[next - 1], points[next]);
        var length = to.Time - from.Time;
        var t = (time - from.Time) / length;
        var rest = 1 - t;
        return rest * rest * ((1 + 2 * t) * from.Value + t * length * slopes[next - 1])
            + t * t * ((3 - 2 * t) * to.Value - rest * length * slopes[next]);
    }

    /// <summary>Flat at peaks and in valleys, else between the slopes on both sides, nearer to the gentler one.</summary>
    float SlopeAt(int i)
    {
        if (points.Length == 1) return 0;
        if (i == 0) return Slope(0);
        if (i == points.Length - 1) return Slope(i - 1);
        var (before, after) = (Slope(i - 1), Slope(i));
        return before * after <= 0 ? 0 : 2 * before * after / (before + after);
    }

    float Slope(int i) => (points[i + 1].Value - points[i].Value) / Math.Max(points[i + 1].Time - points[i].Time, 1e-6f);
}
