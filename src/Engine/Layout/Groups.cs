using System.Numerics;

namespace GinRummy.Engine;

/// <summary>The free space inside a group's edges.</summary>
public readonly record struct Padding(float Left, float Top, float Right, float Bottom)
{
    public Padding(float all) : this(all, all, all, all) { }
    public Padding(float sides, float ends) : this(sides, ends, sides, ends) { }
    public float Along(Axis axis) => axis == Axis.Horizontal ? Left + Right : Top + Bottom;
    public float Start(Axis axis) => axis == Axis.Horizontal ? Left : Top;
}

/// <summary>Places its children. Derived groups say what size they want and where each child goes.</summary>
public abstract class LayoutGroup : Component, ISized, IArranges
{
    public Padding Padding { get; set => Set(ref field, value); }

    /// <summary>Where the children go when there is more room than they need.</summary>
    public Corner Alignment { get; set => Set(ref field, value); } = Corner.TopLeft;

    /// <summary>Changes a setting, and has the children arranged anew if it was another.</summary>
    protected void Set<T>(ref T setting, T value)
    {
        if (EqualityComparer<T>.Default.Equals(setting, value)) return;
        setting = value;
        if (Object != null!) Stage.Layouts.Changed(Object);
    }

    /// <summary>The children that take part, in order.</summary>
    protected IEnumerable<SceneObject> Items
    {
        get
        {
            foreach (var child in Object.Children)
                if (child.Active && !child.IsDestroyed && child.Get<FixedSize>() is not { IgnoresGroup: true }) yield return child;
        }
    }

    protected static float SizeOf(SceneObject node, Axis axis) => axis == Axis.Horizontal ? node.Width : node.Height;

    /// <summary>Where content of a given length starts, depending on the alignment.</summary>
    protected float Start(Axis axis, float length)
    {
        var fraction = axis == Axis.Horizontal ? Alignment.Fraction().X : 1 - Alignment.Fraction().Y;
        var room = SizeOf(Object, axis) - Padding.Along(axis) - length;
        return Padding.Start(axis) + room * fraction;
    }

    /// <summary>Puts a child at a distance from the left or upper edge, with a size.</summary>
    protected static void Put(SceneObject child, Axis axis, float distance, float size)
    {
        var (anchor, place, delta) = (child.AnchorMin, child.Position, child.SizeDelta);
        if (axis == Axis.Horizontal)
        {
            anchor.X = 0;
            delta.X = size;
            place.X = distance + size * child.Pivot.X;
        }
        else
        {
            anchor.Y = 1;
            delta.Y = size;
            place.Y = -distance - size * (1 - child.Pivot.Y);
        }
        child.AnchorMin = anchor;
        child.AnchorMax = axis == Axis.Horizontal ? child.AnchorMax with { X = 0 } : child.AnchorMax with { Y = 1 };
        (child.SizeDelta, child.Position) = (delta, place);
    }

    public abstract Wish Measure(Axis axis);
    public abstract void Arrange(Axis axis);
}

/// <summary>Children side by side, or one below the other.</summary>
public sealed class Line : LayoutGroup
{
    public Axis Direction { get; set => Set(ref field, value); } = Axis.Vertical;
    public float Gap { get; set => Set(ref field, value); }

    /// <summary>Added to the gap before buttons, which would stick to a text or a picture otherwise.</summary>
    public float GapToButton { get; set => Set(ref field, value); }

    /// <summary>Whether the children get the size that they want along the line. If not, they keep their own.</summary>
    public bool SizesAlong { get; set => Set(ref field, value); } = true;

    public override Wish Measure(Axis axis)
    {
        var (sum, extra, last) = (Wish.None, Padding.Along(axis), default(SceneObject));
        foreach (var child in Items)
        {
            var wish = Ask(child, axis);
            sum = axis == Direction
                ? new(sum.Least + wish.Least, sum.Preferred + wish.Preferred, sum.Flexible + wish.Flexible)
                : Wish.Max(sum, wish);
            if (axis == Direction) extra += GapBetween(last, child);
            last = child;
        }
        return new(sum.Least + extra, sum.Preferred + extra, sum.Flexible);
    }

    float GapBetween(SceneObject? last, SceneObject next) =>
        last == null ? 0 : GapToButton > 0 && last.Find<Button>() == null && next.Find<Button>() != null ? Gap + GapToButton : Gap;

    Wish Ask(SceneObject child, Axis axis)
    {
        if (axis != Direction || SizesAlong || child.Get<FitContent>()?.Fits(axis) == true) return Layouts.Measure(child, axis);
        var size = SizeOf(child, axis);
        return new(size, size);
    }

    public override void Arrange(Axis axis)
    {
        if (axis == Direction) ArrangeAlong(axis);
        else ArrangeAcross(axis);
    }

    void ArrangeAcross(Axis axis)
    {
        var room = SizeOf(Object, axis) - Padding.Along(axis);
        foreach (var child in Items) Put(child, axis, Padding.Start(axis), room);
    }

    void ArrangeAlong(Axis axis)
    {
        var wish = Measure(axis);
        var room = SizeOf(Object, axis);
        // Between the least and the preferred size all children shrink alike; beyond it the flexible ones share what is left over.
        var shrink = wish.Preferred > wish.Least ? Math.Clamp((room - wish.Least) / (wish.Preferred - wish.Least), 0, 1) : 1;
        var rest = Math.Max(0, room - wish.Preferred);
        var place = wish.Flexible > 0 ? Padding.Start(axis) : Start(axis, Math.Min(room, wish.Preferred) - Padding.Along(axis));
        SceneObject? last = null;
        foreach (var child in Items)
        {
            place += GapBetween(last, child);
            last = child;
            var own = Ask(child, axis);
            var size = own.Least + (own.Preferred - own.Least) * shrink;
            if (wish.Flexible > 0) size += rest * own.Flexible / wish.Flexible;
            Put(child, axis, place, size);
            place += size;
        }
    }
}

/// <summary>Children in rows of equal cells.</summary>
public sealed class Grid : LayoutGroup
{
    public Vector2 Cell { get; set => Set(ref field, value); } = new(100, 100);
    public Vector2 Gap { get; set => Set(ref field, value); }

    /// <summary>Cells in a row. Null: as many as fit, unless there is a number of <see cref="Rows"/>.</summary>
    public int? Columns { get; set => Set(ref field, value < 1 ? 1 : value); }

    /// <summary>Makes a grid without a number of columns grow sideways.</summary>
    public int? Rows { get; set => Set(ref field, value < 1 ? 1 : value); }

    /// <summary>
    /// The corner where the first child goes. The others follow along the row, and then in further rows away from the corner.
    /// </summary>
    public Corner First { get; set => Set(ref field, value); } = Corner.TopLeft;

    /// <summary>Where the last row goes if it isn't full: left, in the middle, or right.</summary>
    public Corner LastRow { get; set => Set(ref field, value); } = Corner.Left;

    /// <summary>Along a line, a grid that takes as many columns as fit wants to be about as wide as it is high.</summary>
    public override Wish Measure(Axis axis)
    {
        var count = Items.Count();
        if (axis == Axis.Vertical) return Want(RowsFor(count), RowsFor(count));
        if (Columns == null && Rows == null) return Want(1, Math.Max(1, (int)MathF.Ceiling(MathF.Sqrt(count))));
        return Want(ColumnsFor(count), ColumnsFor(count));

        Wish Want(int least, int preferred) => new(Padding.Along(axis) + Length(axis, least), Padding.Along(axis) + Length(axis, preferred));
    }

    public override void Arrange(Axis axis)
    {
        var count = Items.Count();
        var (columns, rows) = (Math.Min(count, ColumnsFor(count)), RowsFor(count));
        var start = Start(axis, Length(axis, axis == Axis.Horizontal ? columns : rows));
        var (first, index) = (First.Fraction(), 0);
        foreach (var child in Items)
        {
            var (row, column) = (index / columns, index % columns);
            var inRow = Math.Min(columns, count - row * columns);
            var place = axis == Axis.Vertical
                ? first.Y == 1 ? row : rows - 1 - row
                : (first.X == 0 ? column : inRow - 1 - column) + (columns - inRow) * LastRow.Fraction().X;
            Put(child, axis, start + place * (CellAlong(axis) + GapAlong(axis)), CellAlong(axis));
            index++;
        }
    }

    int ColumnsFor(int count) => Columns ?? (Rows is { } rows ? LinesOf(rows, count)
        : Math.Max(1, (int)((Object.Width - Padding.Along(Axis.Horizontal) + Gap.X + 0.001f) / (Cell.X + Gap.X))));

    int RowsFor(int count) => Columns == null && Rows is { } rows ? rows : LinesOf(ColumnsFor(count), count);

    /// <summary>How many lines of a given length hold all children.</summary>
    static int LinesOf(int length, int count) => (count + length - 1) / length;

    float Length(Axis axis, int cells) => cells == 0 ? 0 : cells * (CellAlong(axis) + GapAlong(axis)) - GapAlong(axis);
    float CellAlong(Axis axis) => axis == Axis.Horizontal ? Cell.X : Cell.Y;
    float GapAlong(Axis axis) => axis == Axis.Horizontal ? Gap.X : Gap.Y;
}

/// <summary>Gives its object the size that its content wants.</summary>
public sealed class FitContent : Component, IArranges
{
    public bool Width { get; set; }
    public bool Height { get; set; } = true;

    /// <summary>How small and how large it may become, whatever the content wants.</summary>
    public float Least { get; set; }
    public float Most { get; set; } = float.MaxValue;

    internal bool Fits(Axis axis) => Enabled && (axis == Axis.Horizontal ? Width : Height);

    public void Arrange(Axis axis)
    {
        if (!Fits(axis)) return;
        var size = Math.Clamp(Layouts.Measure(Object, axis).Preferred, Least, Most);
        if (axis == Axis.Horizontal) Object.Width = size;
        else Object.Height = size;
    }
}

/// <summary>Sets the size that its object wants in a group, whatever its content wants.</summary>
public sealed class FixedSize : Component, ISized
{
    public float? Width { get; set { field = value; Changed(); } }
    public float? Height { get; set { field = value; Changed(); } }

    /// <summary>The object's share of the room that is left over.</summary>
    public float Flexible { get; set { field = value; Changed(); } }

    /// <summary>Makes the group leave the object where it is.</summary>
    public bool IgnoresGroup { get; set { field = value; Changed(); } }

    internal bool Decides(Axis axis) => (axis == Axis.Horizontal ? Width : Height) != null || Flexible > 0;

    public Wish Measure(Axis axis)
    {
        var size = (axis == Axis.Horizontal ? Width : Height) ?? 0;
        return new(size, size, Flexible);
    }

    void Changed()
    {
        if (Object != null!) Stage.Layouts.Changed(Object);
    }
}
