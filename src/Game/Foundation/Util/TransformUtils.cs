namespace GinRummy.Game;

static class TransformUtils
{
    public static bool Intersects(SceneObject a, SceneObject b) => a.WorldBounds.Overlaps(b.WorldBounds);

    /// <summary>Whether an object lies between the upper and the lower edge of another, touching neither.</summary>
    public static bool IsVerticallyVisible(SceneObject element, SceneObject container)
    {
        var (inner, outer) = (element.WorldBounds, container.WorldBounds);
        return inner.Bottom > outer.Bottom && inner.Top < outer.Top;
    }
}
