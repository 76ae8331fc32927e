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
    public void Arranging_an_object_may_change_things_around_it()
    {
        var header = test.Canvas.Add<Line>("Header").Size(100, 50);
        var title = header.Object.Add("Title");
        var column = test.Canvas.Add<Line>("Column").Object;
        var bar = column.Add<Bar>("Bar");
        test.Frame();
        bar.Changes = () =>
        {
            header.Object.Width = 200;
            if (column.Children.Count < 5) column.Add("More");
        };
        bar.Object.Height = 10;
        test.Frame();
        Assert.Equal((200, column.Width), (title.Width, test.Find("More").Width));
    }

    [Fact]
    public void An_object_that_fits_its_content_moves_those_after_it()
    {
        var line = test.Canvas.Add<Line>("Line").Size(200, 600);
        line.SizesAlong = false;
        var column = line.Object.Add<Line>("Column").Object;
        column.Attach<FitContent>();
        var below = line.Object.Add("Below").Size(10, 20);
        test.Frame();
        column.Add("First").Size(10, 70);
        test.Frame();
        Assert.Equal((70, column.WorldBounds.Bottom), (column.Height, below.WorldBounds.Top));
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

    /// <summary>Seven cells in rows of three, shown as two letters each; dots are empty.</summary>
    [Theory]
    [InlineData(Corner.TopLeft, Corner.Left, "001122|334455|66....")]
    [InlineData(Corner.TopLeft, Corner.Center, "001122|334455|..66..")]
    [InlineData(Corner.TopLeft, Corner.Right, "001122|334455|....66")]
    [InlineData(Corner.TopRight, Corner.Left, "221100|554433|66....")]
    [InlineData(Corner.TopRight, Corner.Right, "221100|554433|....66")]
    [InlineData(Corner.BottomLeft, Corner.Center, "..66..|334455|001122")]
    public void The_last_row_of_a_grid_is_aligned_as_asked(Corner first, Corner lastRow, string expected)
    {
        var grid = test.Canvas.Add<Grid>("Grid").Size(60, 60);
        (grid.Cell, grid.Columns, grid.First, grid.LastRow) = (new(20, 20), 3, first, lastRow);
        for (var i = 0; i < 7; i++) grid.Object.Add($"{i}");
        test.Frame();
        var rows = Enumerable.Range(0, 3).Select(_ => "......".ToCharArray()).ToArray();
        foreach (var cell in grid.Object.Children)
        {
            var place = cell.WorldBounds;
            var (row, half) = ((int)((510 - place.Top) / 20), (int)((place.Left - 240) / 10));
            rows[row][half] = rows[row][half + 1] = cell.Name[0];
        }
        Assert.Equal(expected, string.Join('|', rows.Select(row => new string(row))));
    }

    [Fact]
    public void A_grid_with_a_number_of_rows_grows_sideways()
    {
        var grid = test.Canvas.Add<Grid>("Grid").Size(100, 60);
        (grid.Cell, grid.Rows) = (new(20, 20), 3);
        for (var i = 0; i < 4; i++) grid.Object.Add($"{i}");
        Assert.Equal((40, 60), (grid.Measure(Axis.Horizontal).Preferred, grid.Measure(Axis.Vertical).Preferred));
    }

    [Fact]
    public void Hidden_objects_are_arranged_when_they_appear()
    {
        var panel = test.Canvas.Add("Panel").Size(100, 100).Hidden();
        var bar = panel.Add<Bar>("Bar").Fill();
        test.Frame();
        panel.Width = 300;
        test.Frame();
        panel.Active = true;
        test.Frame();
        Assert.Equal(300, bar.Seen);
    }

    sealed class Bar : Component, IArranges
    {
        public float Seen { get; private set; }
        public Action? Changes { get; set; }

        public void Arrange(Axis axis)
        {
            Seen = Object.Width;
            Changes?.Invoke();
        }
    }
}
