namespace GinRummy.Engine.Tests;

public class GridViewTests
{
    readonly TestStage test = new();
    readonly GridView<string> grid;
    int made;

    public GridViewTests()
    {
        grid = test.Canvas.Add<GridView<string>>("Grid").Size(320, 200);
        grid.Gap = 10;
        grid.PerLine = item => item.StartsWith('#') ? 1 : 3;
        grid.Make = item =>
        {
            made++;
            return item.StartsWith('#') ? new Heading() : new Tile();
        };
    }

    [Fact]
    public void Tiles_share_lines_and_headings_have_one_to_themselves()
    {
        grid.SetItems(["#1", "a", "b", "c", "d", "#2", "e"]);
        test.Frame();
        Assert.Equal([1, 3, 1, 1, 1], grid.Lines.Items.Select(line => line.Cells.Count));
        Assert.Equal((2, 4, -1), (grid.LineOf("d"), grid.LineOf("e"), grid.LineOf("x")));
        Assert.Equal(new Rect(110, 550, 320, 30), grid.CellOf("#1")!.Object.WorldBounds);
        Assert.Equal(new Rect(220, 490, 100, 50), grid.CellOf("b")!.Object.WorldBounds);
        Assert.Equal((4, "d"), (grid.CellOf("d")!.Index, grid.CellOf("d")!.Item));
        grid.LastLine = Corner.Center;
        grid.SetItems(["a"]);
        test.Frame();
        Assert.Equal(220, grid.CellOf("a")!.Object.WorldBounds.Left);
    }

    [Fact]
    public void Cells_are_reused_for_items_of_their_kind_even_if_the_data_has_changed()
    {
        grid.SetItems(Enumerable.Range(0, 400).Select(i => i % 10 == 0 ? $"#{i}" : $"{i}"));
        test.Frame();
        for (var offset = 0; offset < 9000; offset += 60)
        {
            grid.Lines.Offset = offset;
            test.Frame();
        }
        Assert.InRange(made, 10, 40);
        grid.SetItems(Enumerable.Range(0, 400).Select(i => i % 10 != 0 ? $"#{i}" : $"{i}"));
        test.Frame();
        Assert.All(grid.Object.All<Heading>().Where(cell => cell.IsRunning), cell => Assert.StartsWith("#", cell.Item));
        Assert.All(grid.Object.All<Tile>().Where(cell => cell.IsRunning), cell => Assert.False(cell.Item.StartsWith('#')));
    }

    [Fact]
    public void Items_keep_their_cells_when_the_grid_is_refreshed()
    {
        string[] items = ["#1", "a", "b", "c", "d", "#2", "e"];
        grid.SetItems(items);
        test.Frame();
        var before = items.Select(grid.CellOf).ToArray();
        grid.SetItems(items);
        test.Frame();
        Assert.Equal(before, items.Select(grid.CellOf));
    }

    sealed class Heading : Row<string>
    {
        public override bool Accepts(string item) => item.StartsWith('#');
        protected override void Created() => Object.Size(0, 30);
        protected override void Show(string item) { }
    }

    sealed class Tile : Row<string>
    {
        public override bool Accepts(string item) => !item.StartsWith('#');
        protected override void Created() => Object.Size(0, 50);
        protected override void Show(string item) { }
    }
}
