namespace GinRummy.Game;

/// <summary>
/// Pages side by side, with dots below. If told to, they turn by themselves until the player touches them, but never under the mouse: the
/// click would hit another page than the one that was read.
/// </summary>
sealed class Carousel<T> : Component
{
    /// <summary>The pages stop turning when the player hasn't touched anything for this many seconds.</summary>
    const double Attention = 60;

    Routine? rotation;

    public ListView<T> List { get; private set; } = null!;
    public ListIndexer Indexer { get; private set; } = null!;

    /// <summary>Creates a page that can show an item.</summary>
    public Func<T, Row<T>> Make { get => List.Make; set => List.Make = value; }

    /// <summary>The seconds from page to page; 0 if the pages don't turn by themselves.</summary>
    public float rotationTime { get; set; }

    /// <summary>The seconds until the pages turn again after the player has turned one; 0 for the usual time.</summary>
    public float resumeTime { get; set; }

    /// <summary>The seconds that it takes to turn a page.</summary>
    public float moveTime { get; set; } = 0.4f;

    /// <summary>The page in the middle; -1 if there is none.</summary>
    public int CurrentIndex { get; private set; } = -1;

    protected override void Created()
    {
        List = Object.Add("Pages").Fill(0, 0, 0, 28)
            .Attach(new ListView<T> { Direction = Axis.Horizontal, FillsView = true, Snap = (0.5f, 0.5f) });
        List.Scrolled.AddListener(FindIndex);
        List.DragBegan.AddListener(StopRotation);
        List.DragEnded.AddListener(Resume);
        Indexer = Object.Add<ListIndexer>("Dots").Along(Edge.Bottom, 32, -4);
        Indexer.onClickIndex.AddListener(index =>
        {
            MoveToIndex(index);
            Resume();
        });
    }

    public void SetItems(IEnumerable<T> items)
    {
        List.SetItems(items);
        Indexer.SetItems(List.Items.Count);
        FindIndex();
    }

    /// <summary>Turns to a page, or to the first or last one if the index is out of range.</summary>
    public Task MoveToIndex(int index) =>
        List.GlideTo(Math.Max(0, Math.Min(index, List.Items.Count - 1)), moveTime, List.Snap!.Value.OfView, List.Snap.Value.OfRow);

    public void StartAutoRotation() => StartAutoRotation(rotationTime, rotationTime);

    public void StartAutoRotation(float initialDelay, float time)
    {
        StopRotation();
        if (time > 0) rotation = Stage.Routines.Start(Rotate(initialDelay, time), this);
    }

    public void StopRotation() => rotation?.Stop();

    void Resume() => StartAutoRotation(resumeTime > 0 ? resumeTime : rotationTime, rotationTime);

    IEnumerator<object?> Rotate(float initialDelay, float time)
    {
        yield return Wait.Seconds(initialDelay);
        while (true)
        {
            if (List.Items.Count > 0 && !Stage.Pointer.IsOn(Object) && Stage.RealTime - Stage.Pointer.LastUse < Attention)
                _ = MoveToIndex((CurrentIndex + 1) % List.Items.Count);
            yield return Wait.Seconds(time);
        }
    }

    void FindIndex()
    {
        CurrentIndex = List.Nearest(List.Snap!.Value.OfView, List.Snap.Value.OfRow);
        Indexer.SetIndex(CurrentIndex);
    }
}
