namespace GinRummy.Game;

/// <summary>Methods for lists that change while the player is watching.</summary>
static class LivingLists
{
    const float Seconds = 0.25f;

    /// <summary>Lets a new page slide in to its place.</summary>
    /// <param name="from">How far to the right of its place it begins. Below zero, it comes from the left.</param>
    public static void SlideIn(this IPlaced page, float from)
    {
        var node = page.Object;
        node.StopTweens();
        node.Opacity = 0;
        node.FadeTo(1, 0.2f);
        node.Stage.Tweens.Value(from, 0, Seconds, x => node.Shift = new(x, 0), node).Ease(Easing.OutCubic);
    }

    /// <summary>Calls back whenever the last row becomes visible, so that more can be loaded.</summary>
    public static ListView<T> OnEnd<T>(this ListView<T> list, System.Action load)
    {
        list.Shown.AddListener(row =>
        {
            if (row.Index == list.Items.Count - 1) list.Stage.Post(load);
        });
        return list;
    }

    /// <summary>
    /// Animates a change to a list: new rows fade in, and the others move to their new places. Until then they don't respond to taps.
    /// </summary>
    /// <example><code>friends.Move(() => friends.Remove(3));</code></example>
    public static void Move<T>(this ListView<T> list, System.Action change) =>
        Move(() => list.Rows.Select(row => ((row, row.Item), row.Object)), change);

    /// <summary>Animates a change to a grid. Tiles are identified by their items, so no two may show the same one.</summary>
    public static void Move<T>(this GridView<T> grid, System.Action change) where T : class =>
        Move(() => grid.Items.Select(grid.CellOf).OfType<Row<T>>().Select(cell => (cell.Item, cell.Object)), change);

    static void Move<TKey>(Func<IEnumerable<(TKey Key, SceneObject Node)>> rows, System.Action change) where TKey : notnull
    {
        var before = rows().ToDictionary(row => row.Key, row => row.Node.WorldPosition);
        change();
        foreach (var (key, node) in rows())
        {
            node.StopTweens();
            (node.Shift, node.Opacity) = (default, 1);
            if (before.TryGetValue(key, out var old))
            {
                var way = old - node.WorldPosition;
                if (way == default) continue;
                node.Shift = way;
                node.Stage.Tweens.Value(1, 0, Seconds, left => node.Shift = way * left, node).Ease(Easing.OutCubic);
            }
            else
            {
                node.Opacity = 0;
                node.FadeTo(1, Seconds);
            }
            node.IgnoreTaps();
        }
    }

    /// <summary>
    /// Makes a change that news has brought. If other things lie in the list then, a tap may be meant for what was there before, so nothing
    /// can be tapped for a moment.
    /// </summary>
    /// <param name="id">Tells what can be tapped from what was there before; null for rows that don't matter.</param>
    public static void Renew<T>(this ListView<T> list, Func<T, string?> id, System.Action change)
    {
        var before = Ids();
        change();
        if (!before.SequenceEqual(Ids())) list.Object.IgnoreTaps();

        string?[] Ids() => [.. list.Items.Select(id).Where(one => one != null)];
    }

    /// <summary>
    /// Keeps one row visible, such as the player's own: when it is scrolled away, it stays at the edge where it would have disappeared.
    /// </summary>
    /// <param name="index">-1: the list has no such row.</param>
    public static void Pin<T>(this ListView<T> list, int index) =>
        (list.Object.Child("Pinned")?.Get<PinnedRow<T>>() ?? list.Object.Add("Pinned").Attach(new PinnedRow<T>(list))).Show(index);
}

sealed class PinnedRow<T>(ListView<T> list) : Component
{
    readonly HashSet<Row<T>> covered = [];
    ListView<T> copy = null!;
    int index;

    protected override void Created()
    {
        Object.Lift = 1;
        this.Along(Edge.Bottom, list.UsualLength);
        // The copy is a list with a single item, because a list can create the same rows as the real one.
        copy = Object.Add("Row").Fill().Attach(new ListView<T> { Make = list.Make, IsDraggable = false });
        list.Scrolled.AddListener(Place);
        list.Shown.AddListener(_ => this.After(0, Place));
    }

    public void Show(int index)
    {
        this.index = index;
        if (index >= 0) copy.SetItems([list.Items[index]]);
        this.After(0, Place);
    }

    void Place()
    {
        var (view, row) = (list.Object.WorldBounds, list.RowOf(index)?.Object.WorldBounds);
        var isAbove = row is { } seen ? seen.Top > view.Top + 0.5f : list.Rows.Count > 0 && index < list.Rows[0].Index;
        var isBelow = !isAbove && (row is not { } other || other.Bottom < view.Bottom - 0.5f);
        copy.Hidden(index < 0 || !isAbove && !isBelow);
        if (copy.Object.Active) this.Along(isAbove ? Edge.Top : Edge.Bottom, (float)copy.ContentLength);
        Cover(other => copy.Object.Active && (isAbove
            ? other.Bottom >= view.Top - (float)copy.ContentLength - 0.5f : other.Top <= view.Bottom + (float)copy.ContentLength + 0.5f));
    }

    /// <summary>Rows that lie wholly behind this one are hidden, since they would show at its round corners.</summary>
    void Cover(Func<Rect, bool> isBehind)
    {
        foreach (var row in list.Rows)
            if (isBehind(row.Object.WorldBounds))
            {
                covered.Add(row);
                row.Object.Opacity = 0;
            }
            else if (covered.Remove(row)) row.Object.Opacity = 1;
    }
}
