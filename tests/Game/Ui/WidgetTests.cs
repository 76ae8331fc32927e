namespace GinRummy.Game.Tests;

public sealed class WidgetTests : IDisposable
{
    readonly TestStage test = new();
    readonly List<string> heard = [];

    SceneObject Canvas => test.Canvas;

    public void Dispose() => test.Dispose();

    [Fact]
    public void One_tab_is_on_however_it_was_selected()
    {
        var tabs = Canvas.AddTabs<string>().Size(300, 48);
        foreach (var name in new[] { "One", "Two", "Three" }) tabs.Add(name, name);
        tabs.Selected.AddListener(name => heard.Add("selected " + name));
        tabs.Toggles.onToggleClick.AddListener(name => heard.Add("tapped " + name));

        tabs.Select("Two").Select("Two");
        test.Frame().Tap("Three").Tap("Three");
        Assert.Equal(["selected Two", "selected Three", "tapped Three", "tapped Three"], heard);
        Assert.Equal([false, false, true], Canvas.All<Toggle>().Select(toggle => toggle.IsOn));

        tabs.Toggles.UpdateToggleStates("none of them");
        Assert.DoesNotContain(Canvas.All<Toggle>(), toggle => toggle.IsOn);
        tabs.Toggles.Disable();
        test.Frame().Tap("One");
        Assert.DoesNotContain(Canvas.All<Toggle>(), toggle => toggle.IsOn);
        tabs.Toggles.Enable();
        test.Frame().Tap("One");
        Assert.True(Canvas.All<Toggle>().First().IsOn);
    }

    [Fact]
    public void A_tab_lights_up_only_if_its_owner_agrees_and_tabs_can_be_replaced()
    {
        var tabs = Canvas.AddTabs<string>().Size(300, 48);
        foreach (var name in new[] { "One", "Two" }) tabs.Add(name, name);
        tabs.Selected.AddListener(heard.Add);
        tabs.Select("One").MaySelect = _ => false;
        test.Frame().Tap("Two");
        Assert.Equal(["One"], heard);
        tabs.Select("Two").Clear();
        tabs.Add("Three", "Three");
        tabs.Select("Three");
        test.Frame();
        Assert.Equal(["One", "Two", "Three"], heard);
        Assert.Equal(300, test.Find("Three").Width);
    }

    [Fact]
    public void A_countdown_shows_each_second_and_reports_its_end_once()
    {
        var texts = new LocalizationService();
        texts.LoadAppLocale("en-US");
        var clock = new FakeServerTime(test.Time);
        Canvas.Attach<Context>().Use(Container.Build(test.Stage, bindings => bindings.Instance(texts)),
            bindings => bindings.Instance<IServerTimeService>(clock));
        var countdown = Canvas.AddCountdown();
        countdown.Finished.AddListener(() => heard.Add("over"));
        countdown.RanOut.AddListener(() => heard.Add("seen"));
        countdown.Show((long)clock.GetInterpolatedTime() + 61);
        test.Play(0.1);
        Assert.EndsWith("1:01", countdown.Object.Find<Label>()!.Text);
        test.Play(58);
        Assert.EndsWith("0:03", countdown.Object.Find<Label>()!.Text);
        Assert.Empty(heard);
        test.Play(5);
        countdown.Show((long)clock.GetInterpolatedTime() - 1);
        Assert.Equal(["over", "seen", "over"], heard);

        // A row of a list may be reused for something without an end.
        heard.Clear();
        countdown.Show((long)clock.GetInterpolatedTime() + 5).Show(0);
        test.Play(6);
        Assert.Empty(heard);
        Assert.False(countdown.Object.Active);
        // What never ends may have the largest number there is.
        countdown.Show(long.MaxValue);
        Assert.False(countdown.Object.Active);
    }

    [Theory]
    [InlineData(false, 0.7f, true)]
    [InlineData(false, 0.3f, false)]
    [InlineData(true, 0.3f, false)]
    [InlineData(true, 0.7f, true)]
    public void A_dragged_switch_moves_to_the_nearer_end(bool before, float to, bool after)
    {
        var onOff = Canvas.AddSwitch().Size(134, 34).SetActive(before);
        onOff.onStateChange.AddListener(isOn => heard.Add($"{isOn}"));
        test.Frame().Drag(new(270 + (before ? 50 : -50), 480), new(270 + (to - 0.5f) * 100, 480));
        Assert.Equal(to, onOff.GetValue(), 0.15f);
        test.Play(0.2);
        Assert.Equal(after ? 1 : 0, onOff.GetValue());
        Assert.Equal(before == after ? [] : [$"{after}"], heard);
    }

    [Fact]
    public void A_tapped_switch_flips_and_setting_it_from_code_is_silent()
    {
        var onOff = Canvas.AddSwitch();
        onOff.onStateChange.AddListener(isOn => heard.Add($"{isOn}"));
        onOff.SetActive(true);
        test.Frame().Tap("Switch").Tap("Switch");
        Assert.Equal(["False", "True"], heard);
    }

    [Fact]
    public void A_slider_leaves_vertical_drags_to_the_list_around_it()
    {
        var view = Canvas.Add<ScrollView>("View").Size(300, 200);
        view.Content.Add("Long").Size(300, 600).Attach<FixedSize>().Height = 600;
        view.Content.Attach<Line>();
        var slider = view.Content.Child("Long")!.AddSlider().At(Corner.Top, 0, -50);
        test.Frame().Drag(new(270, 510), new(275, 600));
        Assert.Equal(0, slider.Value);
        Assert.True(view.Offset > 50, $"{view.Offset}");
    }

    [Fact]
    public void A_progress_bar_shows_even_the_smallest_progress_but_nothing_for_zero()
    {
        var bar = Canvas.AddProgressBar().Size(204, 24).ShowPercentage();
        var fill = bar.Object.Child("Fill")!;
        Assert.Equal((1, "100%"), (bar.SetProgress(1.7f).Progress, bar.Object.Find<Label>()!.Text));
        Assert.Equal(200, fill.Width);
        Assert.Equal((20, true), (bar.SetProgress(0.001f).Object.Child("Fill")!.Width, fill.Active));
        Assert.False(bar.SetProgress(0).Object.Child("Fill")!.Active);
        bar.SetProgress(0.5f).Size(104, 24);
        test.Frame();
        Assert.Equal(50, fill.Width);
    }

    [Fact]
    public void The_last_value_wins_even_over_one_that_is_still_being_animated()
    {
        var (bar, counter) = (Canvas.AddProgressBar(), Canvas.AddCounter("ChipsSingle"));
        bar.GlideTo(1, 0.5f);
        counter.CountTo(5000);
        test.Play(0.2);
        bar.GlideTo(0.2f, 0.1f);
        counter.Show(700);
        test.Play(1);
        Assert.Equal((0.2f, "700"), (bar.Progress, counter.Number.Text));
    }

    [Fact]
    public void At_most_one_layer_is_shown()
    {
        var (on, off) = (Canvas.Add("On"), Canvas.Add("Off"));
        var layers = Canvas.Attach<LayerComposition>().Layer("On", on).Layer("Off", off).SetActiveLayer("On");
        Assert.Equal((true, false), (on.Active, off.Active));
        layers.SetActiveLayer("Off");
        Assert.Equal((false, true), (on.Active, off.Active));
        layers.SetActiveLayer("off");
        Assert.Equal((false, false), (on.Active, off.Active));
    }

    [Theory]
    [InlineData(60, -20, 0.3, "Right")]
    [InlineData(-60, 20, 0.3, "Left")]
    [InlineData(60, 20, 0.7, "")]
    [InlineData(40, 0, 0.3, "")]
    [InlineData(60, 160, 0.3, "")]
    public void A_swipe_is_quick_and_horizontal(float x, float y, double seconds, string expected)
    {
        Canvas.Attach<SwipeReceiverComponent>().onSwipe.AddListener(direction => heard.Add($"{direction}"));
        Canvas.AddButton("Button").OnClick(() => heard.Add("clicked"));
        // How long the finger rests before it moves doesn't matter.
        test.Frame().Press(new(270, 480)).Play(0.4).Drag(new(270, 480), new(270 + x, 480 + y), seconds);
        Assert.Equal(expected, string.Join(' ', heard));
    }

    [Fact]
    public void Prizes_fly_to_their_place_and_waiting_for_them_always_ends()
    {
        var (prize, counter) = (Canvas.Add("Prize").At(0, -200), Canvas.AddCounter("ChipsSingle").At(Corner.Top));
        var landed = prize.Fly(counter, "ChipsSingle", 5);
        test.Play(0.5);
        Assert.False(landed.IsCompleted);
        test.Play(0.3);
        Assert.True(landed.IsCompleted);
        test.Play(0.5);
        Assert.Equal([prize, counter.Object], Canvas.Children);
        Assert.True(prize.Fly(counter, "ChipsSingle", 0).IsCompleted);

        var cutShort = prize.Fly(counter, "ChipsSingle", 5);
        Canvas.DestroyChildren();
        test.Play(0.1);
        Assert.True(cutShort.IsCompleted);
    }

    [Fact]
    public void A_dialog_is_as_high_as_its_content_and_no_higher_than_the_screen()
    {
        var panel = Canvas.AddDialog();
        var (title, body) = (panel.AddTitle("Leave the table?"), panel.AddBody("You lose this game."));
        var (stay, leave) = panel.AddChoice("Stay", "Leave");
        var height = test.Frame().Canvas.Child("Panel")!.Height;
        Assert.Equal(stay.Object.Width, leave.Object.Width);
        stay.Hidden();
        test.Frame();
        Assert.Equal((height, 376), (panel.Height, leave.Object.Width));
        title.Hidden();
        Assert.True(test.Frame().Canvas.Child("Panel")!.Height < height - 40);

        body.Text = string.Concat(Enumerable.Repeat("You lose this game. ", 110));
        test.Frame();
        Assert.InRange(panel.Height, 700, 912);
        Assert.False(body.Layout.IsCut);
        Assert.True(leave.Object.WorldBounds.Bottom > panel.WorldBounds.Bottom
            && leave.Object.WorldBounds.Top < body.Object.WorldBounds.Bottom);
    }

    [Fact]
    public void A_busy_button_cannot_be_tapped_again()
    {
        var buy = Canvas.AddButton("Buy");
        buy.OnClick(() =>
        {
            heard.Add("bought");
            buy.SetBusy();
        });
        test.Frame().Tap("Buy").Tap("Buy");
        Assert.Equal(["bought"], heard);
        buy.SetBusy(false);
        test.Tap("Buy");
        Assert.Equal(2, heard.Count);

        // An answer may arrive after the player has gone to another screen.
        var sell = Canvas.AddButton("Sell");
        sell.Object.Destroy();
        sell.SetBusy(false);
    }

    [Theory]
    [InlineData("12,500", 13_000, 12_500, "13,000")]
    [InlineData("12.5M", 12_509_500, 12_500_000, "12,509,500")]
    [InlineData("125M", 130_000_000, 125_000_000, "130M")]
    public void A_counter_continues_from_the_number_that_a_text_has_written(string before, long to, long least, string after)
    {
        var counter = Canvas.AddCounter("ChipsSingle");
        counter.Number.Text = before;
        counter.CountTo(to);
        test.Frame();
        Assert.InRange(counter.Shown, least, to);
        test.Play(1);
        Assert.Equal(after, counter.Number.Text);
    }
}
