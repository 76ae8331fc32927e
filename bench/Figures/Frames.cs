namespace GinRummy.Figures;

/// <summary>
/// Frames without drawing. Target: ten minutes of a still stage in one second, and 2 ms for each frame of a long list scrolling fast.
/// </summary>
static class Frames
{
    public static void Measure()
    {
        using var test = new TestStage();
        Figure.Print("A frame of a still stage", () => test.Frame(), 10_000);

        var list = test.Canvas.Add<ListView<int>>("List").Size(400, 600);
        list.Make = _ => new NumberRow();
        list.SetItems(Enumerable.Range(0, 10_000));
        Figure.Print("A list of 10,000 rows is flung, 38 frames", () => test.Drag(new(270, 300), new(270, 660), 0.1).Play(0.5), 200);
    }

    sealed class NumberRow : Row<int>
    {
        protected override void Created() => Object.Add<Label>("Number").Fill();
        protected override void Show(int item)
        {
            Object.Height = 40 + item % 7 * 15;
            Object.Named("Number")!.Get<Label>()!.Text = $"{item}";
        }
    }
}
