namespace GinRummy.Game.Tests;

public sealed class ListWidgetTests : IDisposable
{
    readonly TestStage test = new();
    readonly List<string> heard = [];

    SceneObject Canvas => test.Canvas;

    public void Dispose() => test.Dispose();

    [Fact]
    public void A_text_can_be_chosen_from_a_list()
    {
        var languages = Canvas.AddDropdown("English", "Deutsch").SetOptions("Polski");
        languages.Selected.AddListener(heard.Add);
        Assert.Equal("English", languages.GetSelectedText());
        languages.SelectText("Deutsch");
        languages.SelectText("Klingon");
        Assert.Equal("English", languages.GetSelectedText());

        test.Frame().Tap("Dropdown").Play(0.3);
        test.TapAt(Canvas.All<Label>().Last(label => label.Text == "Polski").Object.WorldBounds.Center).Play(0.3);
        Assert.Equal(("Polski", "Polski"), (languages.GetSelectedText(), string.Join(' ', heard)));
        Assert.Null(test.Stage.Scenes.Named("Flyout"));
    }

    [Fact]
    public void A_tap_outside_a_menu_or_the_back_key_closes_it_and_does_nothing_else()
    {
        var backs = 0;
        test.Stage.Keyboard.Unhandled += key => backs += key is { Kind: KeyEventKind.Released, Key: Key.Escape } ? 1 : 0;
        var languages = Canvas.AddDropdown("English", "Deutsch");
        Canvas.AddButton("Below").OnClick(() => heard.Add("clicked")).At(Corner.Bottom);

        // Whoever double-clicks doesn't close it again.
        test.Frame().Tap("Dropdown").Play(0.2).Tap("Dropdown").Play(0.3);
        test.Tap("Below").Play(0.3);
        test.Tap("Dropdown").Play(0.3).PressKey(Key.Escape).Play(0.3);
        Assert.Equal((0, 0, "English"), (heard.Count, backs, languages.GetSelectedText()));
        test.PressKey(Key.Escape).Tap("Below");
        Assert.Equal((1, 1), (heard.Count, backs));
    }

    [Fact]
    public void A_foldout_makes_room_for_its_content()
    {
        var column = Canvas.AddColumn();
        var foldout = column.AddFoldout("More");
        foldout.onEnabled.AddListener(isOpen => heard.Add($"{isOpen}"));
        var option = new FoldoutOption("Reset");
        option.onClick.AddListener(clicked => heard.Add(clicked.label));
        foldout.AddItem(option);
        test.Frame();
        var closed = column.Height;

        test.Tap("Header").Play(0.2);
        Assert.True(column.Height > closed + 50, $"{column.Height}");
        test.Tap("Reset").Tap("Header").Play(0.2);
        Assert.Equal(["True", "Reset", "False"], heard);
        Assert.Equal(closed, column.Height);
    }

    [Fact]
    public void A_carousel_turns_by_itself_and_pauses_after_the_player_has_turned_it()
    {
        var pages = Canvas.AddCarousel<int>(_ => new NumberRow()).Size(400, 200);
        (pages.rotationTime, pages.resumeTime) = (2, 5);
        pages.SetItems([0, 1, 2]);
        pages.StartAutoRotation();
        test.Frame();
        var seen = new List<int>();
        for (var i = 0; i < 4; i++)
        {
            seen.Add(pages.CurrentIndex);
            test.Play(2);
        }
        Assert.Equal([0, 0, 1, 2], seen);

        // The pages have turned by themselves, and page 1 is shown.
        test.Play(0.5).Drag(new(400, 500), new(150, 500));
        LeavePages();
        test.Play(4.5);
        Assert.Equal(2, pages.CurrentIndex);
        test.Play(1.5);
        Assert.Equal(0, pages.CurrentIndex);

        // The wheel counts as well.
        test.Scroll(new(270, 500), -1).Play(4.5);
        Assert.Equal(1, pages.CurrentIndex);

        // Nothing turns under the mouse, however long it rests there.
        test.Play(10);
        Assert.Equal(1, pages.CurrentIndex);
        test.Move(new(270, 800)).Play(2);
        Assert.Equal(2, pages.CurrentIndex);

        test.TapAt(pages.Indexer.Object.Children[0].WorldBounds.Center).Play(0.5);
        Assert.Equal(0, pages.CurrentIndex);
        pages.SetItems([0]);
        Assert.False(pages.Indexer.Object.Active);

        // A finger is lifted, and a mouse leaves the window.
        void LeavePages() => ((IWindowContent)test.Stage).PointerLeft();
    }

    [Fact]
    public void A_carousel_that_is_filled_before_it_is_seen_starts_with_its_first_page()
    {
        var screen = Canvas.Add("Screen").Fill();
        screen.Active = false;
        var pages = screen.AddCarousel<int>(_ => new NumberRow()).Size(400, 200);
        pages.SetItems([0, 1]);
        screen.Active = true;
        test.Frame();
        Assert.Equal(0, pages.CurrentIndex);
    }

    sealed class NumberRow : Row<int>
    {
        protected override void Show(int item) { }
    }

    [Fact]
    public void A_list_says_why_it_is_empty_and_keeps_its_rows_while_it_is_reloaded()
    {
        var list = Canvas.AddList<string>(_ => new TextRow()).Size(300, 400);
        list.ShowFailed(() => heard.Add("again"));
        test.Frame().Tap("standby.again");
        list.ShowLoading();
        list.Show([], none: "No friends yet");
        Assert.Equal("again No friends yet", $"{heard.Single()} {list.Object.Named("Text")!.Get<Label>()!.Text}");

        list.Show(["Marta"], none: "No friends yet");
        test.Frame();
        list.ShowLoading();
        list.ShowFailed(() => { });
        Assert.False(list.Object.Named("Standby")!.Active);
    }

    [Fact]
    public void The_players_own_row_stays_at_the_edge_when_it_is_scrolled_away()
    {
        var list = Canvas.AddList<string>(_ => new TextRow()).Size(300, 400);
        list.SetItems(Enumerable.Range(0, 100).Select(number => $"{number}"));
        list.Pin(50);
        test.Play(0.1);
        var pinned = list.Object.Named("Pinned")!;
        Assert.Equal((list.Object.WorldBounds.Bottom, "50"), (pinned.WorldBounds.Bottom, pinned.Find<Label>()!.Text));
        list.JumpTo(50, 0.5f, 0.5f);
        test.Play(0.1);
        Assert.False(pinned.Child("Row")!.Active);
        list.JumpTo(90);
        test.Play(0.1);
        Assert.True(pinned.Child("Row")!.Active);
        Assert.Equal(list.Object.WorldBounds.Top, pinned.WorldBounds.Top);
        // Without such a row, as on another page of the same list, all others can be read.
        list.Pin(-1);
        list.JumpTo(80);
        test.Play(0.1);
        Assert.All(list.Rows, row => Assert.Equal(1, row.Object.Opacity));
    }

    [Fact]
    public void A_list_reports_when_its_end_becomes_visible()
    {
        var list = Canvas.AddList<string>(_ => new TextRow()).Size(300, 400).OnEnd(() => heard.Add("more"));
        list.SetItems(Enumerable.Range(0, 10).Select(number => $"{number}"));
        test.Play(0.1);
        Assert.Empty(heard);
        list.JumpTo(9, 1, 1);
        test.Play(0.1);
        Assert.Equal(["more"], heard);
    }

    [Fact]
    public void Rows_that_stay_move_to_their_new_places()
    {
        var list = Canvas.AddList<string>(_ => new TextRow()).Size(300, 400);
        list.SetItems(["Marta", "Ben", "Ida"]);
        test.Play(0.1);
        var (ida, before) = (list.Rows[2].Object, list.Rows[2].Object.WorldPosition.Y);
        list.Move(() => list.Remove(0));
        Assert.Equal(before, ida.WorldPosition.Y, 0.01f);
        test.Play(0.5);
        Assert.Equal(before + 112, ida.WorldPosition.Y, 0.01f);
    }

    sealed class TextRow : Row<string>
    {
        Label label = null!;
        protected override void Created() => label = Object.AddText();
        protected override void Show(string item) => label.Text = item;
    }
}
