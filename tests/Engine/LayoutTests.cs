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
