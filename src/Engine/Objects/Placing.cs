using System.Numerics;

namespace GinRummy.Engine;

/// <summary>Something that has a place on the stage: an object, or a component of one.</summary>
public interface IPlaced
{
    SceneObject Object { get; }
}

/// <summary>The methods with which a screen places its objects. They work on objects and components alike.</summary>
/// <example><code>
/// panel.Add&lt;Image&gt;("Coin").Size(48, 48).At(Corner.TopLeft, 20, -20);
/// </code></example>
public static class Placing
{
    /// <summary>From the parent's middle to the object's middle.</summary>
    public static T At<T>(this T it, float x, float y) where T : IPlaced => it.At(Corner.Center, x, y);

    /// <summary>From a corner or edge of the parent to the same corner or edge of the object.</summary>
    public static T At<T>(this T it, Corner corner, float x = 0, float y = 0) where T : IPlaced
    {
        var node = it.Object;
        node.AnchorMin = node.AnchorMax = node.Pivot = corner.Fraction();
        node.Position = new(x, y);
        return it;
    }

    public static T Size<T>(this T it, float width, float height) where T : IPlaced
    {
        it.Object.Size = new(width, height);
        return it;
    }

    /// <summary>Fills the parent except for margins.</summary>
    public static T Fill<T>(this T it, float margin = 0) where T : IPlaced => it.Fill(margin, margin, margin, margin);

    public static T Fill<T>(this T it, float left, float top, float right, float bottom) where T : IPlaced
    {
        var node = it.Object;
        (node.AnchorMin, node.AnchorMax) = (Vector2.Zero, Vector2.One);
        return it.Inset(left, top, right, bottom);
    }

    /// <summary>A strip along one edge of the parent, as long as the edge.</summary>
    public static T Along<T>(this T it, Edge edge, float thickness, float offset = 0, float margin = 0) where T : IPlaced
    {
        var node = it.Object;
        var (min, max) = edge switch
        {
            Edge.Left => (new Vector2(0, 0), new Vector2(0, 1)),
            Edge.Right => (new Vector2(1, 0), new Vector2(1, 1)),
            Edge.Bottom => (new Vector2(0, 0), new Vector2(1, 0)),
            _ => (new Vector2(0, 1), new Vector2(1, 1)),
        };
        (node.AnchorMin, node.AnchorMax) = (min, max);
        return edge switch
        {
            Edge.Left => it.Inset(offset, margin, -offset - thickness, margin),
            Edge.Right => it.Inset(-offset - thickness, margin, offset, margin),
            Edge.Bottom => it.Inset(margin, -offset - thickness, margin, offset),
            _ => it.Inset(margin, offset, margin, -offset - thickness),
        };
    }

    public static T Turned<T>(this T it, float degrees) where T : IPlaced
    {
        it.Object.Rotation = degrees;
        return it;
    }

    public static T Hidden<T>(this T it, bool hidden = true) where T : IPlaced
    {
        it.Object.Active = !hidden;
        return it;
    }

    /// <summary>Sets the distances from the anchors' rectangle to the object's edges, inwards.</summary>
    static T Inset<T>(this T it, float left, float top, float right, float bottom) where T : IPlaced
    {
        var node = it.Object;
        node.SizeDelta = new(-left - right, -top - bottom);
        node.Position = new(left - (left + right) * node.Pivot.X, bottom - (top + bottom) * node.Pivot.Y);
        return it;
    }

    public static Vector2 Fraction(this Corner corner) => new((int)corner % 3 / 2f, (int)corner / 3 / 2f);
}

public enum Corner { BottomLeft, Bottom, BottomRight, Left, Center, Right, TopLeft, Top, TopRight }

public enum Edge { Left, Right, Top, Bottom }
