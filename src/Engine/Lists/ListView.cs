using System.Numerics;

namespace GinRummy.Engine;

/// <summary>
/// Scrolls any number of items with only as many rows as are in sight. Rows may differ in kind and length, and items may come and go while
/// the list moves: what the player is looking at stays where it is.
/// </summary>
/// <example><code>
/// var list = panel.Add&lt;ListView&lt;Mission&gt;&gt;("Missions").Fill();
/// list.Make = mission => mission.IsDone ? new DoneRow() : new MissionRow();
/// list.SetItems(missions);
/// </code></example>
public sealed class ListView<T> : Scroller, IArranges
{
    const int MostSpareRows = 20;

    readonly List<T> items = [];
    readonly List<Row<T>> rows = [], spare = [];
    readonly RowPlaces places = new();

    /// <summary>The item that the list glides to, even if it moves in the meantime.</summary>
    int goal;

    /// <summary>Where to jump once the list is shown and its rows have their true lengths.</summary>
    (int Index, float OfView, float OfRow)? later;

    bool placing;

    /// <summary>Makes a row that can show an item.</summary>
    public Func<T, Row<T>> Make { get; set; } = item => throw new InvalidOperationException($"The list can't make a row for {item}");

    /// <summary>Raised after a row has been given an item to show.</summary>
    public Signal<Row<T>> Shown { get; } = new();

    public IReadOnlyList<T> Items => items;

    /// <summary>The rows in sight, in order.</summary>
    public IReadOnlyList<Row<T>> Rows => rows;

    public float Gap { get => places.Gap; set { places.Gap = value; Changed(); } }

    /// <summary>Free space before the first row.</summary>
    public float Before { get => places.Before; set { places.Before = value; Changed(); } }

    /// <summary>Free space after the last row.</summary>
    public float After { get; set { field = value; Changed(); } }

    /// <summary>The length that a row is assumed to have before it is first shown.</summary>
    public float UsualLength { get; set; } = 100;

    /// <summary>Makes each row as long as the view, for pages.</summary>
    public bool FillsView { get; set { field = value; Changed(); } }

    /// <summary>After a drag, brings this part of a row (0 to 1) to that part of the view.</summary>
    public (float OfRow, float OfView)? Snap { get; set; }

    public override double ContentLength => items.Count == 0 ? 0 : places.StartOf(items.Count) - Gap + After;

    public void SetItems(IEnumerable<T> all)
    {
        while (rows.Count > 0) Free(rows[^1]);
        items.Clear();
        items.AddRange(all);
        // A list that is only refreshed keeps its place, so the old lengths are the best guess.
        places.SetCount(items.Count, UsualLength);
        Changed();
        if (Offset > Range && !IsMoving) Offset = Range;
    }

    public void Insert(int index, params IReadOnlyCollection<T> added)
    {
        var isBefore = index < items.Count && places.StartOf(index) < Offset;
        items.InsertRange(index, added);
        places.Insert(index, added.Count, UsualLength);
        Renumber(index, added.Count);
        if (isBefore) Compensate(added.Count * (UsualLength + Gap));
        Changed();
    }

    public void Add(T item) => Insert(items.Count, item);

    public void Remove(int index, int count = 1)
    {
        var before = Math.Min(places.StartOf(index + count), Offset) - Math.Min(places.StartOf(index), Offset);
        foreach (var row in rows.FindAll(row => row.Index >= index && row.Index < index + count)) Free(row);
        items.RemoveRange(index, count);
        places.Remove(index, count);
        Renumber(index, -count);
        Compensate(-before);
        Changed();
    }

    public void Replace(int index, T item)
    {
        items[index] = item;
        if (RowOf(index) is { } row) Free(row);
        Changed();
    }

    /// <summary>The row that shows an item, if it is in sight.</summary>
    public Row<T>? RowOf(int index) => rows.Find(row => row.Index == index);

    /// <summary>
    /// Brings a part of an item's row to a part of the view, each from 0 to 1, or as near as the ends allow. At the beginning of the view
    /// the first row has its usual space before it.
    /// </summary>
    public void JumpTo(int index, float ofView = 0, float ofRow = 0)
    {
        if (items.Count == 0) return;
        index = Math.Clamp(index, 0, items.Count - 1);
        // The rows around the place only get their true lengths once they are in sight.
        for (var tries = 0; tries < 4; tries++) Offset = OffsetOf(index, ofView, ofRow);
        if (!IsRunning) later = (index, ofView, ofRow);
    }

    public override void Stop()
    {
        base.Stop();
        later = null;
    }

    /// <summary>Scrolls smoothly to where <see cref="JumpTo"/> jumps. Done on arrival, or when the player takes over.</summary>
    public Task GlideTo(int index, float seconds, float ofView = 0, float ofRow = 0)
    {
        goal = index;
        return GlideTo(() => items.Count == 0 ? 0 : OffsetOf(Math.Min(goal, items.Count - 1), ofView, ofRow), seconds);
    }

    /// <summary>The item whose row is nearest, comparing a part of the row with a part of the view; -1 for an empty list.</summary>
    public int Nearest(float ofView, float ofRow) => Nearest(Offset, ofView, ofRow);

    int Nearest(double offset, float ofView, float ofRow)
    {
        if (items.Count == 0) return -1;
        var index = places.IndexAt(offset + ViewLength * ofView);
        return Enumerable.Range(index - 1, 3).Where(i => i >= 0 && i < items.Count)
            .MinBy(i => Math.Abs(OffsetOf(i, ofView, ofRow) - offset));
    }

    protected override double? RestNear(double end)
    {
        if (Snap is not var (ofRow, ofView) || items.Count == 0) return null;
        var index = Nearest(end, ofView, ofRow);
        // However hard the player swipes, the list moves by one page.
        if (FillsView) index = Math.Clamp(index, places.IndexAt(Offset), Math.Min(places.IndexAt(Offset) + 1, items.Count - 1));
        return Math.Clamp(OffsetOf(index, ofView, ofRow), 0, Range);
    }

    /// <summary>In a list that snaps to its rows, one notch of the wheel scrolls to the next row.</summary>
    protected override double WheelStep =>
        Snap is var (ofRow, ofView) && items.Count > 0 ? places[Nearest(ofView, ofRow)] + Gap : base.WheelStep;

    double OffsetOf(int index, float ofView, float ofRow) =>
        (index, ofView, ofRow) == (0, 0, 0) ? 0 : places.StartOf(index) + places[index] * ofRow - ViewLength * ofView;

    void Changed()
    {
        if (Object == null! || !IsRunning) return;
        Place();
        Wake();
    }

    void Renumber(int from, int by)
    {
        if (goal >= from) goal = Math.Max(from, goal + by);
        foreach (var row in rows)
            if (row.Index >= from) row.Move(by);
    }

    protected override void OnEnabled() => Place();

    /// <summary>A row, or the view itself, wants another size.</summary>
    public void Arrange(Axis axis)
    {
        if (axis != Direction || placing) return;
        if (FillsView && UsualLength != ViewLength) Stretch();
        foreach (var row in rows) Measure(row);
        Place();
        Wake();
        if (later is var (index, ofView, ofRow)) JumpTo(index, ofView, ofRow);
    }

    /// <summary>Gives all pages the view's new length, and stays on the page where the player is.</summary>
    void Stretch()
    {
        var page = Nearest(0, 0);
        UsualLength = ViewLength;
        places.Fill(ViewLength);
        Changed();
        if (page >= 0) JumpTo(page);
        // Listeners that track the nearest row have to check again, now that the lengths are right.
        Scrolled.Invoke();
    }

    protected override void Place()
    {
        if (placing || !IsRunning) return;
        placing = true;
        try
        {
            while (!Fill()) { }
            foreach (var row in rows) Put(row);
            foreach (var row in spare) row.Object.Active = false;
            while (spare.Count > MostSpareRows)
            {
                spare[0].Object.Destroy();
                spare.RemoveAt(0);
            }
        }
        finally
        {
            placing = false;
        }
    }

    /// <summary>
    /// Gives a row to each item in sight. False if one turned out to have a different length, so that other items may be in sight now.
    /// </summary>
    bool Fill()
    {
        if (items.Count == 0) return true;
        var (first, last) = (places.IndexAt(Offset), places.IndexAt(Offset + ViewLength));
        for (var i = rows.Count - 1; i >= 0; i--)
            if (rows[i].Index < first || rows[i].Index > last) Free(rows[i]);
        for (var index = first; index <= last; index++)
            if (RowOf(index) == null && Measure(Take(index))) return false;
        return true;
    }

    Row<T> Take(int index)
    {
        var item = items[index];
        var row = spare.FindLast(row => row.Accepts(item));
        if (row != null)
        {
            spare.Remove(row);
            row.Object.Active = true;
        }
        else
        {
            var node = Object.Add("Row");
            Hang(node);
            node.SizeDelta = Along(UsualLength);
            row = node.Attach(Make(item));
        }
        var place = rows.FindIndex(other => other.Index > index);
        rows.Insert(place < 0 ? rows.Count : place, row);
        row.Show(index, item);
        Stage.Layouts.Arrange(row.Object);
        Shown.Invoke(row);
        return row;
    }

    void Free(Row<T> row)
    {
        rows.Remove(row);
        spare.Add(row);
        row.Free();
    }

    /// <summary>True if the row's length differs from what was assumed.</summary>
    bool Measure(Row<T> row)
    {
        var length = FillsView ? ViewLength : Layouts.Measure(row.Object, Direction).Preferred;
        var growth = length - places[row.Index];
        row.Object.SizeDelta = Along(length);
        if (growth == 0) return false;
        if (places.StartOf(row.Index) < Offset) Compensate(growth);
        places[row.Index] = length;
        return true;
    }

    void Put(Row<T> row)
    {
        var place = (float)(places.StartOf(row.Index) - Offset);
        row.Object.Position = Direction == Axis.Vertical ? new(0, -place) : new(place, 0);
    }

    Vector2 Along(float length) => Direction == Axis.Vertical ? new(0, length) : new(length, 0);
}
