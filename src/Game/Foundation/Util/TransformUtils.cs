namespace GinRummy.Game;

static class TransformUtils
{
    public static bool Intersects(SceneObject a, SceneObject b) => a.WorldBounds.Overlaps(b.WorldBounds);
}
