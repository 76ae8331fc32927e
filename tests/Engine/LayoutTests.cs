namespace GinRummy.Engine.Tests;

public class LayoutTests
{
    readonly TestStage test = new();

    [Fact]
    public void A_column_stacks_its_rows_and_takes_their_height()
    {
        var column = test.Canvas.Add<Line>("Column").Size(200, 10).At(Corner.Top, 0, -50);
        (column.Gap, column.Padding) = (10, new(8, 20));
        column.Object.Attach<FitContent>();
        var first = column.Object.Add("First").Size(10, 30);
        var row = column.Object.Add<Line>("Row");
        row.Direction = Axis.Horizontal;
        var left = row.Object.Add("Left").Size(40, 50);
        var right = row.Object.Add("Right").Size(0, 20);
        right.Attach<FixedSize>().Flexible = 1;
        test.Frame();
        Assert.Equal(20 + 30 + 10 + 50 + 20, column.Object.Height);
        Assert.Equal(new Rect(178, 910 - 50, 184, 30), first.WorldBounds);
        Assert.Equal((40f, 144f, 50f), (left.Width, right.Width, right.Height));
        first.Active = false;
        test.Frame();
        Assert.Equal(20 + 50 + 20, column.Object.Height);
        first.Active = true;
        left.Size(40, 70);
        test.Frame();
        Assert.Equal(20 + 30 + 10 + 70 + 20, column.Object.Height);
    }

    [Fact]
    public void A_grid_wraps_and_centres()
    {
        var grid = test.Canvas.Add<Grid>("Grid").Size(320, 300);
        (grid.Cell, grid.Gap, grid.Alignment) = (new(90, 50), new(10, 10), Corner.Top);
        var cells = Enumerable.Range(0, 4).Select(i => grid.Object.Add($"Cell{i}")).ToArray();
        test.Frame();
        Assert.Equal(new Rect(125, 580, 90, 50), cells[0].WorldBounds);
        Assert.Equal(new Rect(125, 520, 90, 50), cells[3].WorldBounds);
        Assert.Equal(110, grid.Measure(Axis.Vertical).Preferred);
    }
}
