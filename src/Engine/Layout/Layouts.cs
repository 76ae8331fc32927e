namespace GinRummy.Engine;

public enum Axis { Horizontal, Vertical }

/// <summary>The size that something wants along one axis: the least, the preferred, and its share of what is left over.</summary>
public readonly record struct Wish(float Least, float Preferred, float Flexible = 0)
{
    public static readonly Wish None = new(0, 0);

    public static Wish Max(Wish a, Wish b) =>
        new(Math.Max(a.Least, b.Least), Math.Max(a.Preferred, b.Preferred), Math.Max(a.Flexible, b.Flexible));
}

/// <summary>A component that knows what size its object should have.</summary>
public interface ISized
{
    Wish Measure(Axis axis);
}

/// <summary>A component that sets the place or size of its object or its children.</summary>
public interface IArranges
{
    void Arrange(Axis axis);
}

/// <summary>
/// Arranges what has changed, once a frame: widths from the top down, then heights, since a text's height depends on its width.
/// </summary>
public sealed class Layouts(Stage stage)
{
    readonly List<SceneObject> waiting = [];

    /// <summary>The object that is being arranged, with everything below it.</summary>
    SceneObject? arranged;

    internal bool IsSettled => waiting.Count == 0;

    /// <summary>
    /// The object wants another size, or was added, removed, shown or hidden: the groups around it have to be arranged again.
    /// </summary>
    public void Changed(SceneObject node)
    {
        var top = node.Get<IArranges>() != null ? node : null;
        for (var parent = node.Parent; parent?.Get<IArranges>() != null; parent = parent.Parent) top = parent;
        Add(top);
    }

    /// <summary>The object's size has changed: its own content has to be arranged again.</summary>
    internal void Resized(SceneObject node)
    {
        if (arranged != null && node.IsBelow(arranged)) return;
        Changed(node);
        foreach (var child in node.Children)
            if (child.AnchorMin != child.AnchorMax) Resized(child);
    }

    void Add(SceneObject? node)
    {
        if (node != null && !waiting.Contains(node)) waiting.Add(node);
    }

    internal void Advance()
    {
        for (var round = 0; waiting.Count > 0 && round < 4; round++)
        {
            var nodes = waiting.ToArray();
            waiting.Clear();
            foreach (var node in nodes)
            {
                // A hidden object is arranged when it appears.
                if (node.IsDestroyed || !node.IsActive) continue;
                try { Arrange(node); }
                catch (Exception error) { stage.Report(error); }
            }
        }
    }

    /// <summary>Arranges an object and everything below it at once, for code that needs the sizes right now.</summary>
    public void Arrange(SceneObject node)
    {
        var outer = arranged;
        arranged ??= node;
        try
        {
            Arrange(node, Axis.Horizontal);
            Arrange(node, Axis.Vertical);
        }
        finally
        {
            arranged = outer;
        }
    }

    static void Arrange(SceneObject node, Axis axis)
    {
        for (var i = 0; i < node.Components.Count; i++)
            if (node.Components[i] is IArranges arranger && node.Components[i].Enabled) arranger.Arrange(axis);
        for (var i = 0; i < node.Children.Count; i++)
            if (node.Children[i].Active) Arrange(node.Children[i], axis);
    }

    /// <summary>
    /// The size an object wants: that of its <see cref="FixedSize"/>, else the greatest that its components want, else its current size. A
    /// panel or bar behind them only needs room for its corners.
    /// </summary>
    public static Wish Measure(SceneObject node, Axis axis)
    {
        Wish? wish = null;
        var ground = Wish.None;
        foreach (var component in node.Components)
        {
            if (!component.Enabled || component is not ISized sized) continue;
            if (sized is FixedSize @fixed && @fixed.Decides(axis)) return @fixed.Measure(axis);
            var next = sized.Measure(axis);
            if (sized is Image { Picture.IsStretchable: true }) ground = next;
            else wish = wish is { } other ? Wish.Max(other, next) : next;
        }
        var size = axis == Axis.Horizontal ? node.SizeDelta.X : node.SizeDelta.Y;
        return Wish.Max(ground, wish ?? new(size, size));
    }
}
