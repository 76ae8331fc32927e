namespace GinRummy.Engine;

/// <summary>
/// Shows one item of a <see cref="ListView{T}"/>, and later others. It builds its widgets in Created and fills them in Show. Its length is
/// what its layout wants, or else the size that it sets itself.
/// </summary>
public abstract class Row<T> : Component
{
    public int Index { get; private set; }
    public T Item { get; private set; } = default!;

    /// <summary>Whether this row, once it is free, can show an item of this kind.</summary>
    public virtual bool Accepts(T item) => true;

    protected abstract void Show(T item);

    /// <summary>The row is about to be hidden or to show another item.</summary>
    protected virtual void Leave() { }

    /// <summary>Items before this one have been added or removed.</summary>
    protected virtual void IndexChanged() { }

    /// <summary>Shows the item again after it has changed.</summary>
    public void ShowAgain() => Show(Item);

    internal void Show(int index, T item)
    {
        (Index, Item) = (index, item);
        var isWithinRow = Stage.IsFillingRow;
        Stage.IsFillingRow = true;
        try { Show(item); }
        finally { Stage.IsFillingRow = isWithinRow; }
    }

    internal void Free()
    {
        Leave();
        Item = default!;
    }

    internal void Move(int by)
    {
        Index += by;
        IndexChanged();
    }
}

/// <summary>Shows one kind of a list's items. The list has another row for each of the others.</summary>
public abstract class Row<T, TOwn> : Row<T> where TOwn : T
{
    public new TOwn Item => (TOwn)base.Item!;

    public override bool Accepts(T item) => item is TOwn;

    protected sealed override void Show(T item) => Show((TOwn)item!);

    protected abstract void Show(TOwn item);
}
