namespace GinRummy.Engine.Tests;

public class LayoutTests
{
    readonly TestStage test = new();

    [Fact]
    public void A_column_stacks_its_rows_and_takes_their_height()
    {
        var column = test.Canvas.Add("Column").Size(200, 10).At(Corner.Top, 0, -50).Attach(new Line { Gap = 10, Padding = new(8, 20) });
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

    /// <summary>
    /// Cells in rows, shown as two letters each; dots are empty. The grid has room for three columns and three rows, and centres its cells.
    /// </summary>
    [Theory]
    [InlineData(7, 3, null, Corner.TopLeft, Corner.Left, "001122|334455|66....")]
    [InlineData(7, 3, null, Corner.TopLeft, Corner.Center, "001122|334455|..66..")]
    [InlineData(7, 3, null, Corner.TopLeft, Corner.Right, "001122|334455|....66")]
    [InlineData(8, 3, null, Corner.TopLeft, Corner.Center, "001122|334455|.6677.")]
    [InlineData(8, 3, null, Corner.TopRight, Corner.Left, "221100|554433|7766..")]
    [InlineData(8, 3, null, Corner.TopRight, Corner.Right, "221100|554433|..7766")]
    [InlineData(7, 3, null, Corner.BottomLeft, Corner.Center, "..66..|334455|001122")]
    [InlineData(9, 3, null, Corner.BottomRight, Corner.Center, "887766|554433|221100")]
    [InlineData(7, null, null, Corner.TopLeft, Corner.Left, "001122|334455|66....")]
    [InlineData(5, null, 3, Corner.TopLeft, Corner.Right, ".0011.|.2233.|...44.")]
    [InlineData(4, null, 3, Corner.BottomLeft, Corner.Left, "......|.2233.|.0011.")]
    [InlineData(2, 3, null, Corner.TopLeft, Corner.Right, "......|.0011.|......")]
    [InlineData(3, 0, null, Corner.TopLeft, Corner.Left, "..00..|..11..|..22..")]
    public void A_grid_fills_its_rows_from_a_corner_and_aligns_the_last(int count, int? columns, int? rows, Corner first, Corner lastRow, string expected)
    {
        var grid = test.Canvas.Add("Grid").Size(80, 84).Attach(new Grid
        {
            Cell = new(16, 16), Gap = new(4, 4), Padding = new(12, 10, 12, 18), Alignment = Corner.Center,
            Columns = columns, Rows = rows, First = first, LastRow = lastRow,
        });
        for (var i = 0; i < count; i++) grid.Object.Add($"{i}");
        test.Frame();
        var seen = Enumerable.Range(0, 3).Select(_ => "......".ToCharArray()).ToArray();
        var bounds = grid.Object.WorldBounds;
        foreach (var cell in grid.Object.Children)
        {
            var place = cell.WorldBounds;
            Assert.Equal((16f, 16f), (place.Width, place.Height));
            var (row, half) = ((bounds.Top - 10 - place.Top) / 20, (place.Left - bounds.Left - 12) / 10);
            seen[(int)row][(int)half] = seen[(int)row][(int)half + 1] = cell.Name[0];
        }
        Assert.Equal(expected, string.Join('|', seen.Select(row => new string(row))));
    }

    /// <summary>Cells of 20 with gaps of 5, in a grid that is 100 wide, which is just enough for four.</summary>
    [Theory]
    [InlineData(0, null, null, 20, 20, 0), InlineData(5, null, null, 20, 70, 45), InlineData(4, null, null, 20, 45, 20)]
    [InlineData(7, 3, null, 70, 70, 70), InlineData(1, 3, null, 70, 70, 20), InlineData(4, null, 3, 45, 45, 70)]
    public void A_grid_knows_what_size_it_wants(int count, int? columns, int? rows, float least, float preferred, float height)
    {
        var grid = test.Canvas.Add("Grid").Size(100, 10)
            .Attach(new Grid { Cell = new(20, 20), Gap = new(5, 5), Columns = columns, Rows = rows });
        for (var i = 0; i < count; i++) grid.Object.Add($"{i}");
        Assert.Equal((new(least, preferred), new(height, height)), (grid.Measure(Axis.Horizontal), grid.Measure(Axis.Vertical)));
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
