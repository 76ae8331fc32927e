namespace GinRummy.Engine;

/// <summary>Cells that are side by side in a <see cref="GridView{T}"/>.</summary>
/// <param name="Room">How many cells fit into the line.</param>
public readonly record struct GridLine<T>(ArraySegment<T> Cells, int Room);

/// <summary>
/// Scrolls any number of cells, several to a line: tiles, for example, with headings as wide as the view between them. Cells are made like
/// the rows of a <see cref="ListView{T}"/> and reused for other items once they are out of sight.
/// </summary>
/// <example><code>
/// var album = panel.Add&lt;GridView&lt;Item&gt;&gt;("Album").Fill();
/// album.Make = item => item.IsHeading ? new HeadingCell() : new ItemCell();
/// album.PerLine = item => item.IsHeading ? 1 : 3;
/// album.SetItems(items);
/// </code></example>
public sealed class GridView<T> : Component
{
    readonly List<Row<T>> spare = [];
    SceneObject shelf = null!;
    T[] items = [];

    /// <summary>Makes a cell that can show an item.</summary>
    public Func<T, Row<T>> Make { get; set; } = item => throw new InvalidOperationException($"The grid can't make a cell for {item}");

    /// <summary>How many cells of an item's kind share a line. Where the number changes, a new line begins.</summary>
    public Func<T, int> PerLine { get; set; } = _ => 3;

    /// <summary>The free space between cells and between lines.</summary>
    public float Gap { get => Lines.Gap; set => Lines.Gap = value; }

    /// <summary>Where the cells go in a line that isn't full: left, in the middle, or right.</summary>
    public Corner LastLine { get; set; } = Corner.Left;

    /// <summary>The lines, for everything that has to do with scrolling.</summary>
    public ListView<GridLine<T>> Lines { get; private set; } = null!;

    public IReadOnlyList<T> Items => items;

    protected override void Created()
    {
        shelf = Object.Add("Spare cells").Hidden();
        Lines = Object.Add<ListView<GridLine<T>>>("Lines").Fill();
        Lines.Gap = 12;
        Lines.Make = _ => new Line(this);
    }

    public void SetItems(IEnumerable<T> all)
    {
        items = [.. all];
        var lines = new List<GridLine<T>>();
        for (var (start, end) = (0, 0); start < items.Length; start = end)
        {
            var room = Math.Max(1, PerLine(items[start]));
            while (end < items.Length && end - start < room && (end == start || PerLine(items[end]) == room)) end++;
            lines.Add(new(new(items, start, end - start), room));
        }
        Lines.SetItems(lines);
    }

    /// <summary>The line that holds an item; -1 if there is none.</summary>
    public int LineOf(T item)
    {
        var index = Array.IndexOf(items, item);
        for (var i = 0; index >= 0 && i < Lines.Items.Count; i++)
            if (index < Lines.Items[i].Cells.Offset + Lines.Items[i].Cells.Count) return i;
        return -1;
    }

    /// <summary>The cell that shows an item, if it is in sight.</summary>
    public Row<T>? CellOf(T item) => Lines.RowOf(LineOf(item)) is Line line ? line.CellOf(item) : null;

    /// <summary>Shows an item again after it has changed, if it is in sight.</summary>
    public void Refresh(T item) => CellOf(item)?.ShowAgain();

    Row<T> Take(T item, SceneObject line)
    {
        var cell = spare.FindLast(cell => cell.Accepts(item));
        if (cell == null) return line.Add("Cell").Attach(Make(item));
        spare.Remove(cell);
        cell.Object.MoveTo(line, keepWorldPlace: false);
        return cell;
    }

    void Free(Row<T> cell)
    {
        cell.Free();
        cell.Object.MoveTo(shelf, keepWorldPlace: false);
        spare.Add(cell);
    }

    sealed class Line(GridView<T> grid) : Row<GridLine<T>>, ISized, IArranges
    {
        readonly List<Row<T>> cells = [];

        public Row<T>? CellOf(T item) => cells.Find(cell => EqualityComparer<T>.Default.Equals(cell.Item, item));

        protected override void Show(GridLine<T> line)
        {
            Leave();
            for (var i = 0; i < line.Cells.Count; i++)
            {
                var cell = grid.Take(line.Cells[i], Object);
                cells.Add(cell);
                Place(cell.Object, i + (line.Room - line.Cells.Count) * grid.LastLine.Fraction().X, line.Room);
                cell.Show(line.Cells.Offset + i, line.Cells[i]);
            }
        }

        /// <summary>Gives a cell its share of the line's width.</summary>
        void Place(SceneObject cell, float place, int room)
        {
            (cell.AnchorMin, cell.AnchorMax) = (new(place / room, 1), new((place + 1) / room, 1));
            cell.Pivot = new(0.5f, 1);
            cell.SizeDelta = cell.SizeDelta with { X = -grid.Gap * (room - 1) / room };
            cell.Position = new(grid.Gap * (2 * place - room + 1) / (2 * room), 0);
        }

        protected override void Leave()
        {
            // The last one first, so that each cell gets its item back when the grid is only refreshed.
            for (var i = cells.Count - 1; i >= 0; i--) grid.Free(cells[i]);
            cells.Clear();
        }

        public Wish Measure(Axis axis)
        {
            var wish = Wish.None;
            foreach (var cell in cells) wish = Wish.Max(wish, Layouts.Measure(cell.Object, axis));
            return wish;
        }

        public void Arrange(Axis axis)
        {
            if (axis == Axis.Vertical)
                foreach (var cell in cells) cell.Object.Height = Layouts.Measure(cell.Object, axis).Preferred;
        }
    }
}
