using System.Numerics;

namespace GinRummy.Engine.Tests;

public class ListTests
{
    readonly TestStage test = new();
    readonly Random random = new(7);

    sealed class NumberRow : Row<int>
    {
        public static float Length(int item) => 40 + item % 7 * 15;
        public int Left { get; private set; }
        public override bool Accepts(int item) => item % 10 != 0;
        protected override void Show(int item) => Object.Height = Length(item);
        protected override void Leave() => Left++;
    }

    sealed class HeaderRow : Row<int>
    {
        public override bool Accepts(int item) => item % 10 == 0;
        protected override void Created() => Object.Height = 90;
        protected override void Show(int item) { }
    }

    ListView<int> List(int count)
    {
        var list = test.Canvas.Add<ListView<int>>("List").Size(400, 600);
        list.Make = item => item % 10 == 0 ? new HeaderRow() : new NumberRow();
        list.SetItems(Enumerable.Range(0, count));
        test.Frame();
        return list;
    }

    /// <summary>What must always be true: rows without gaps or overlaps, from edge to edge, each with its own item.</summary>
    static void Check(ListView<int> list)
    {
        var place = list.Rows[0].Object.WorldBounds.Top;
        foreach (var row in list.Rows)
        {
            var bounds = row.Object.WorldBounds;
            Assert.Equal(place, bounds.Top, 0.01f);
            Assert.Equal(list.Items[row.Index], row.Item);
            Assert.True(row.Accepts(row.Item) && row.Object.IsActive);
            Assert.Equal(row.Item % 10 == 0 ? 90 : NumberRow.Length(row.Item), bounds.Height, 0.01f);
            place = bounds.Bottom;
        }
        var view = list.Object.WorldBounds;
        if (list.Offset >= 0) Assert.True(list.Rows[0].Object.WorldBounds.Top >= view.Top - 0.01f);
        if (list.Offset <= list.Range) Assert.True(place <= view.Bottom + 0.01f);
    }

    [Fact]
    public void Ten_thousand_rows_scroll_with_a_few_dozen_objects()
    {
        var list = List(10_000);
        var objects = 0;
        for (var fling = 0; fling < 20; fling++)
        {
            test.Press(new(270, 300)).Frame();
            for (var i = 1; i <= 6; i++) test.Move(new(270, 300 + i * 60)).Frame();
            test.Release(new(270, 660));
            test.Play(0.5);
            Check(list);
            objects = Math.Max(objects, list.Object.Children.Count);
        }
        Assert.True(list.Offset > 20_000, $"Only got to {list.Offset}");
        Assert.InRange(objects, 8, 40);
        test.Play(10);
        Assert.False(list.IsMoving);
        Assert.True(test.Stage.UntilNextFrame.TotalSeconds > 10);
    }

    [Fact]
    public void Rows_come_and_go_while_the_list_moves_and_those_in_sight_stay_in_place()
    {
        var list = List(300);
        var next = 300;
        list.JumpTo(100);
        _ = list.GlideTo(250, 20);
        for (var i = 0; i < 400; i++)
        {
            test.Frame();
            var seen = list.Rows[list.Rows.Count / 2];
            var (item, place) = (seen.Item, seen.Object.WorldPosition.Y);
            var index = random.Next(list.Items.Count - 3);
            switch (random.Next(3))
            {
                case 0: list.Insert(index, next++, next++); break;
                case 1 when index + 2 < seen.Index || index > seen.Index: list.Remove(index, 2); break;
                case 2 when index != seen.Index: list.Replace(index, next++); break;
            }
            Check(list);
            if (index < list.Rows[0].Index - 2) Assert.Equal(place, list.Rows.Single(row => row.Item == item).Object.WorldPosition.Y, 0.1f);
        }
        list.Remove(0, list.Items.Count);
        test.Frame();
        Assert.Empty(list.Rows);
        list.SetItems([1, 2]);
        Assert.Equal(2, list.Rows.Count);
        Assert.Equal(0, list.Offset);
    }

    [Fact]
    public void A_list_always_comes_to_rest_with_its_rows_in_sight()
    {
        var list = List(60);
        var middle = new Vector2(270, 480);
        for (var i = 0; i < 300; i++)
        {
            var count = list.Items.Count;
            switch (random.Next(7))
            {
                case 0: test.Drag(middle, middle + new Vector2(0, random.Next(-400, 400)), 0.1); break;
                case 1: test.Scroll(middle, random.Next(-20, 20)); break;
                case 2: list.Insert(random.Next(count + 1), random.Next(1, 9)); break;
                case 3 when count > 40: list.Remove(random.Next(count / 2), count / 2); break;
                case 4: list.SetItems(Enumerable.Range(0, random.Next(20, 80))); break;
                case 5: list.JumpTo(random.Next(count), 0.5f, 0.5f); break;
                case 6: _ = list.GlideTo(random.Next(count), 0.3f); break;
            }
            test.Play(random.NextDouble() / 2);
            if (i % 10 != 0) continue;
            test.PlayUntil(() => !list.IsMoving);
            Check(list);
            Assert.InRange(list.Offset, -0.01, list.Range + 0.01);
        }
    }

    [Fact]
    public void A_row_that_grows_moves_those_after_it()
    {
        var list = List(100);
        list.JumpTo(50);
        var (grown, next) = (list.Rows[1], list.Rows[2]);
        var (top, below) = (grown.Object.WorldBounds.Top, next.Object.WorldBounds.Top);
        grown.Object.Height += 30;
        test.Frame();
        Assert.Equal((top, below - 30), (grown.Object.WorldBounds.Top, next.Object.WorldBounds.Top));
    }

    [Fact]
    public void A_list_within_a_row_leaves_the_other_direction_to_the_outer_one()
    {
        var outer = List(100);
        var inner = outer.Rows[3].Object.Add("Inner").Fill()
            .Attach(new ListView<int> { Direction = Axis.Horizontal, Make = _ => new Page() });
        inner.SetItems([1, 2, 3]);
        test.Frame();
        var middle = inner.Object.WorldBounds.Center;
        test.Drag(middle, middle + new Vector2(-150, 20)).Play(3);
        Assert.True(inner.Offset > 100 && outer.Offset == 0);
        var before = inner.Offset;
        test.Drag(middle, middle + new Vector2(10, 90));
        Assert.True(inner.Offset == before && outer.Offset > 50);
    }

    [Fact]
    public void A_list_that_goes_back_to_its_first_row_shows_the_space_before_it()
    {
        var list = List(100);
        list.Before = 12;
        list.JumpTo(50);
        list.JumpTo(0);
        Assert.Equal(list.Object.WorldBounds.Top - 12, list.RowOf(0)!.Object.WorldBounds.Top, 0.01f);
    }

    [Theory]
    [InlineData(5000, 0, 0), InlineData(5000, 0.5f, 0.5f), InlineData(4321, 1, 1), InlineData(0, 0, 0)]
    public void A_list_jumps_or_glides_to_a_row(int index, float ofView, float ofRow)
    {
        var list = List(10_000);
        list.JumpTo(index, ofView, ofRow);
        CheckPlace();
        list.JumpTo(index / 2);
        var arrival = list.GlideTo(index, 0.5f, ofView, ofRow);
        test.Play(0.3);
        Assert.False(arrival.IsCompleted);
        test.Play(0.3);
        Assert.True(arrival.IsCompleted);
        CheckPlace();

        void CheckPlace()
        {
            var (row, view) = (list.RowOf(index)!.Object.WorldBounds, list.Object.WorldBounds);
            Assert.Equal(view.Top - view.Height * ofView, row.Top - row.Height * ofRow, 0.05f);
            Check(list);
        }
    }

    [Fact]
    public void No_empty_space_is_left_when_the_list_gets_shorter_or_the_view_longer()
    {
        var list = List(100);
        list.Snap = (0.5f, 0.5f);
        list.JumpTo(99);
        var end = list.Offset;
        test.Play(1);
        Assert.Equal((end, list.Range), (list.Offset, list.Offset));
        list.Remove(50, 50);
        test.Play(1);
        Assert.Equal(list.Range, list.Offset, 0.01);
        list.Object.Height += 100;
        test.Play(1);
        Assert.Equal(list.Range, list.Offset, 0.01);
        Check(list);
        // The same while the list is still moving to where the end was.
        list.Snap = null;
        list.JumpTo(0);
        test.Scroll(list.Object.WorldBounds.Center, -100).Frame();
        list.Remove(20, 30);
        test.Play(2);
        Assert.Equal(list.Range, list.Offset, 0.01);
        list.SetItems([1, 2]);
        Assert.Equal((0, 2), (list.Offset, list.Rows.Count));
    }

    [Fact]
    public void Nobody_waits_forever_for_a_list_to_arrive()
    {
        var list = List(100);
        var arrival = list.GlideTo(20, 1);
        list.StopTweens();
        test.Play(1.1);
        Assert.True(arrival.IsCompleted);
        list.Object.Active = false;
        arrival = list.GlideTo(80, 1);
        list.Object.Destroy();
        test.Frame();
        Assert.True(arrival.IsCompleted);
    }

    [Fact]
    public void A_touch_that_stops_the_list_is_not_a_tap()
    {
        var list = List(1000);
        var taps = 0;
        list.Shown.AddListener(row => { if (row.Object.Get<Button>() == null) row.Object.Attach<Button>().OnClick(() => taps++); });
        list.SetItems(Enumerable.Range(1000, 1000));
        list.JumpTo(500);
        test.TapAt(new(270, 480));
        Assert.Equal(1, taps);
        test.Drag(new(270, 300), new(270, 600), 0.1);
        Assert.True(list.IsMoving);
        test.TapAt(new(270, 480)).Play(0.5);
        Assert.False(list.IsMoving);
        Assert.Equal(1, taps);
    }

    [Theory]
    [InlineData(0.2, false), InlineData(0.5, true)]
    public void The_second_click_of_a_double_click_does_not_stop_what_the_first_one_set_in_motion(double after, bool stops)
    {
        var list = List(1000);
        var arrival = list.GlideTo(80, 1);
        test.Play(after).TapAt(new(270, 480));
        Assert.Equal(stops, arrival.IsCompleted);
        test.Play(1);
        Assert.Equal(!stops, list.Rows[0].Index == 80);
        // Whoever drags takes over at once.
        arrival = list.GlideTo(0, 1);
        test.Play(0.1).Drag(new(270, 300), new(270, 400));
        Assert.True(arrival.IsCompleted);
    }

    [Fact]
    public void A_sideways_drag_goes_to_the_ancestors_and_counts_as_one_swipe()
    {
        var list = List(100);
        var (swipes, drags) = (new List<int>(), 0);
        list.Swiped.AddListener(swipes.Add);
        test.Canvas.Attach<PointerCallbacks>().On(PointerEventKind.BeginDrag, _ => drags++);
        test.Drag(new(200, 500), new(400, 520));
        Assert.Equal((0.0, 1), (list.Offset, drags));
        test.Drag(new(400, 500), new(200, 520));
        test.Drag(new(200, 500), new(240, 500));
        Assert.Equal([1, -1], swipes);
        test.Drag(new(200, 500), new(220, 700));
        Assert.True(list.Offset > 100);
        Assert.Equal(3, drags);
    }

    [Fact]
    public void Pages_snap_and_overscroll_springs_back()
    {
        var pages = test.Canvas.Add("Pages").Size(400, 200)
            .Attach(new ListView<int> { Direction = Axis.Horizontal, Make = _ => new Page(), Snap = (0.5f, 0.5f) });
        pages.SetItems([1, 2, 3]);
        test.Frame().Drag(new(300, 480), new(180, 480)).Play(1);
        Assert.Equal(400, pages.Offset, 0.01);
        Assert.Equal(1, pages.Nearest(0.5f, 0.5f));
        pages.JumpTo(2);
        test.Press(new(400, 480)).Frame().Move(new(100, 480)).Frame();
        Assert.InRange(pages.Offset, 801, 1000);
        test.Release(new(100, 480)).Play(1);
        Assert.Equal((800.0, 800.0), (pages.Offset, pages.Range));
    }

    sealed class Page : Row<int>
    {
        protected override void Show(int item) => Object.Width = 400;
    }

    [Fact]
    public void A_view_scrolls_by_the_length_of_its_content()
    {
        var view = test.Canvas.Add<ScrollView>("View").Size(300, 300);
        var line = view.Content.Attach<Line>();
        line.SizesAlong = false;
        for (var i = 0; i < 10; i++) line.Object.Add($"{i}").Size(100, 100);
        test.Frame();
        Assert.Equal(700, view.Range);
        view.Offset = view.Range;
        Assert.Equal(view.Object.WorldBounds.Bottom, test.Find("9").WorldBounds.Bottom, 0.01f);
        for (var i = 5; i < 10; i++) test.Find($"{i}").Destroy();
        test.Play(1);
        Assert.Equal(200, view.Offset, 0.01);
        test.Scroll(view.Object.WorldBounds.Center, 1).Play(1);
        Assert.Equal(110, view.Offset, 0.5);
        // The window is wider than the canvas, and the pointer beside it.
        test.Scroll(new(-200, 480), -1).Play(1);
        Assert.Equal(200, view.Offset, 0.5);
        test.Scroll(new(800, 480), 1).Play(1);
        Assert.Equal(110, view.Offset, 0.5);
        // The pointer is on the screen, but not on the view.
        test.Scroll(new(270, 900), -1).Play(1);
        Assert.Equal(200, view.Offset, 0.5);
        view.IsDraggable = false;
        test.Drag(new(270, 400), new(270, 550));
        Assert.Equal(200, view.Offset, 0.5);
    }

    [Fact]
    public void A_list_that_jumped_to_a_row_before_it_appeared_shows_that_row()
    {
        var list = test.Canvas.Add("Panel").Hidden().Add<ListView<int>>("List").Size(400, 600);
        list.Make = _ => new NumberRow();
        list.SetItems(Enumerable.Range(1, 100));
        list.JumpTo(50, 0.5f, 0.5f);
        test.Frame().Find("Panel").Active = true;
        test.Frame();
        Assert.Equal(480, list.RowOf(50)!.Object.WorldBounds.Center.Y, 0.1f);
    }

    [Fact]
    public void Pages_stopped_by_a_touch_still_settle_and_leave_the_wheel_to_the_list_around_them()
    {
        var view = test.Canvas.Add<ScrollView>("View").Size(400, 400);
        view.Content.Attach<Line>().SizesAlong = false;
        var pages = AddPages(view.Content);
        pages.SetItems([1, 2, 3]);
        view.Content.Add("More").Size(10, 1000);
        test.Frame();
        var middle = pages.Object.WorldBounds.Center;
        test.Drag(middle, middle - new Vector2(200, 0)).Press(middle).Play(1);
        Assert.InRange(pages.Offset, 150, 390);
        test.Release(middle).Play(1);
        Assert.Equal(400, pages.Offset, 0.01);
        test.Scroll(middle, -1).Play(1);
        Assert.Equal((400, 90), (pages.Offset, view.Offset));
    }

    static ListView<int> AddPages(SceneObject parent) => parent.Add("Pages").Size(400, 200)
        .Attach(new ListView<int> { Make = _ => new Page(), Direction = Axis.Horizontal, FillsView = true, Snap = (0.5f, 0.5f) });

    [Fact]
    public void A_notch_or_a_flick_turns_one_page()
    {
        var pages = AddPages(test.Canvas);
        pages.SetItems([1, 2, 3, 4]);
        test.Frame();
        var middle = pages.Object.WorldBounds.Center;
        test.Scroll(middle, -1).Play(1);
        Assert.Equal(400, pages.Offset, 0.01);
        // The whole flick happens between two frames.
        test.Press(middle).Move(middle - new Vector2(70, 0)).Release(middle - new Vector2(90, 0)).Play(1);
        Assert.Equal(800, pages.Offset, 0.01);
        test.Scroll(middle, 1).Play(1);
        Assert.Equal(400, pages.Offset, 0.01);
    }

    [Fact]
    public void A_click_right_after_the_wheel_counts_but_a_touch_on_a_moving_list_only_stops_it()
    {
        var (list, clicks) = (List(1000), 0);
        list.Shown.AddListener(
            row => (row.Object.Get<Button>() ?? row.Object.Attach<Button>().OnClick(() => clicks++)).Interactable = true);
        list.SetItems(Enumerable.Range(0, 1000));
        test.Scroll(new(270, 480), -3).Play(0.1).TapAt(new(270, 480));
        Assert.Equal(1, clicks);
        test.Drag(new(270, 300), new(270, 700), 0.1).Play(0.1).TapAt(new(270, 480));
        Assert.Equal(1, clicks);
    }

    sealed class PictureRow : Row<string>
    {
        Image image = null!;
        public Picture? Picture => image.Picture;

        protected override void Created()
        {
            Object.Height = 500;
            image = Object.Add<Image>("Picture").Fill();
        }

        protected override void Show(string item) => image.Show(item);
    }

    [Fact]
    public void A_row_never_shows_the_picture_of_another_item_and_known_ones_at_once()
    {
        var list = test.Canvas.Add<ListView<string>>("List").Size(400, 400);
        list.Make = _ => new PictureRow();
        list.SetItems(["Reward_Cards", "Friend", "Search"]);
        for (var i = 0; i < 30_000 && Shown() == null; i++, Thread.Sleep(1)) test.Frame();
        var cards = Shown();
        Assert.NotNull(cards);
        list.JumpTo(2);
        test.Frame();
        Assert.NotSame(cards, Shown());
        list.JumpTo(0);
        test.Frame();
        Assert.Same(cards, Shown());

        Picture? Shown() => ((PictureRow)list.Rows[0]).Picture;
    }
}
