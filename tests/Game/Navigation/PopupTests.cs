namespace GinRummy.Game.Tests;

public sealed class PopupTests : IDisposable
{
    readonly GameStage game = TestScreens.Start();
    public void Dispose() => game.Dispose();

    PopupTests Home()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        return this;
    }

    string? Shown => game.Dispatcher.AppState.currentScene;
    bool IsOpen(string popup) => game.Test.Stage.Scenes[popup] != null;

    [Fact]
    public void A_popup_blocks_clicks_and_the_back_key_for_everything_below_it()
    {
        Home().game.Test.Play(0.5);
        var clicks = 0;
        game.Test.Find("Home button").Get<Button>()!.OnClick(() => clicks++);
        game.Test.Tap("Home button");
        game.Popups.Show("Lower");
        game.Test.Tap("Home button");
        game.Test.Play(0.5).Tap("Home button");
        game.Popups.Show("Upper");
        game.Test.Play(0.5).PressKey(Key.Escape).Play(0.5);
        Assert.True(IsOpen("Lower") && !IsOpen("Upper"));
        game.Test.Find("Lower button").Active = false;
        game.Test.Tap("Home button");
        Assert.Equal(1, clicks);
        game.Test.PressKey(Key.Escape).Play(0.5).Tap("Home button");
        Assert.Equal(2, clicks);
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
    }

    [Fact]
    public void A_popup_can_be_reopened_at_once_and_a_quick_escape_leaves_nothing_behind()
    {
        Home();
        game.Popups.Show("Upper");
        game.Test.Play(0.5);
        game.Popups.Close("Upper");
        game.Popups.Show("Upper");
        game.Test.Play(0.5);
        Assert.True(IsOpen("Upper"));
        game.Popups.Close("Upper");
        game.Test.Play(0.5);
        game.Popups.Show("Lower");
        game.Popups.Close("Lower");
        game.Test.Play(0.5);
        Assert.False(IsOpen("Lower") || game.Popups.IsVisible("Lower"));
        game.Open(SceneNames.Shop).Popups.Show("Lower");
        game.Test.PressKey(Key.Escape).Play(0.5);
        Assert.False(IsOpen("Lower") || game.Popups.IsVisible("Lower"));
        Assert.Equal(SceneNames.Shop, game.Scenes.currentSceneName);
    }

    [Fact]
    public void The_back_key_is_for_the_popup_that_was_loading_even_if_it_fails()
    {
        Home();
        game.Popups.Show("Broken");
        game.Test.PressKey(Key.Escape).Play(0.5);
        game.Popups.Show("Upper");
        game.Test.Play(0.5);
        Assert.True(IsOpen("Upper"));
    }

    [Fact]
    public void A_popup_that_loads_too_late_does_not_let_another_one_open_while_scenes_change()
    {
        game.Open(SceneNames.Boot).Popups.Show("Upper");
        game.Scenes.Open(SceneNames.Home);
        while (game.Scenes.currentSceneName == SceneNames.Boot)
        {
            game.Popups.Show("Lower");
            game.Test.Frame();
        }
        game.Test.Play(1);
        Assert.Equal(["Main", "Home"], game.Test.Stage.Scenes.Loaded.Select(scene => scene.Name));
    }

    [Fact]
    public void No_click_gets_through_between_two_popups()
    {
        Home();
        game.Test.Find("Home button").Get<Button>()!.OnClick(() => Assert.Fail("Clicked"));
        game.Popups.Show("Upper");
        game.Test.Play(0.5);
        game.Popups.Close("Upper");
        game.Popups.Show("Lower");
        for (var i = 0; i < 5; i++) game.Test.Tap("Home button");
        Assert.True(IsOpen("Lower"));
    }

    [Fact]
    public void A_message_keeps_its_own_text_and_follow_up()
    {
        Home();
        var followed = new List<string>();
        game.App.AddListener<Followed>((_, _) => followed.Add("own"));
        game.App.AddListener<OtherFollowed>((_, _) => followed.Add("other"));
        game.Enqueue(new ShowGenericMessageAction(new("Clubs", "Not yet open", "Fine", new Followed())));
        // Nobody can have read it yet.
        game.Test.PressKey(Key.Escape).Play(0.5);
        Assert.True(game.Popups.IsVisible(PopupNames.GenericMessage));
        game.Enqueue(new ShowGenericMessageAction(new("Other", "", "", new OtherFollowed())));
        Assert.Equal("Not yet open", game.Test.Find("Body").Get<Label>()!.Text);
        game.Test.Tap("Close").Play(0.5);
        Assert.Equal(["own"], followed);
        Assert.Equal("Other", game.Test.Find("Title").Get<Label>()!.Text);
        game.Test.PressKey(Key.Escape).Play(0.5);
        Assert.Equal(["own", "other"], followed);
        Assert.False(IsOpen(PopupNames.GenericMessage));
    }

    [Theory]
    [InlineData("Later", "own"), InlineData("Now", "other"), InlineData("Close", "")]
    public void A_question_with_two_answers_goes_on_as_the_player_chooses(string answer, string expected)
    {
        Home();
        var followed = "";
        game.App.AddListener<Followed>((_, _) => followed += "own");
        game.App.AddListener<OtherFollowed>((_, _) => followed += "other");
        game.Enqueue(new ShowGenericOptionsAction(new("Clubs", "Join one?", "Later", "Now", new Followed(), new OtherFollowed())));
        game.Test.Play(0.5).Tap(answer).Play(0.5);
        Assert.Equal((expected, false), (followed, IsOpen(PopupNames.GenericOptions)));
    }

    [Fact]
    public void Messages_that_come_at_the_same_moment_are_read_one_after_the_other()
    {
        Home();
        foreach (var title in new[] { "Clubs", "Disk", "Disk", "Clubs" }) game.Enqueue(new ShowGenericMessageAction(new(title, "", "OK")));
        var read = new List<string>();
        for (game.Test.Play(0.5); IsOpen(PopupNames.GenericMessage); game.Test.Tap("Close").Play(0.5))
            read.Add(game.Test.Find("Title").Get<Label>()!.Text);
        // A message isn't repeated right after itself.
        Assert.Equal(["Clubs", "Disk", "Clubs"], read);
    }

    [Fact]
    public void A_message_without_texts_opens_and_its_answer_closes_no_other_popup()
    {
        Home();
        game.Popups.Show(PopupNames.GenericMessage);
        game.Test.Play(0.5);
        var message = game.Test.Stage.Scenes[PopupNames.GenericMessage]!;
        game.Popups.Show("Upper");
        game.Test.Play(0.5);
        message.Named("Button")!.Get<Button>()!.Clicked.Invoke();
        game.Test.Play(0.5);
        Assert.True(IsOpen("Upper") && !IsOpen(PopupNames.GenericMessage));
    }

    [Fact]
    public void Important_popups_are_shown_as_soon_as_nothing_is_loading()
    {
        Home();
        game.Scenes.Open(SceneNames.Shop);
        game.Popups.ShowSurely("Upper");
        game.Test.Play(1);
        Assert.True(IsOpen("Upper") && Shown == SceneNames.Shop);
        game.Popups.Show("Lower");
        game.Popups.ShowSurely(PopupNames.GenericMessage);
        game.Test.Play(1);
        Assert.True(IsOpen("Lower") && IsOpen(PopupNames.GenericMessage));
    }

    [Fact]
    public void Two_thousand_screens_leave_nothing_in_memory()
    {
        Home();
        var random = new Random(20260115);
        string[] scenes = [SceneNames.Home, SceneNames.Shop, TestScreens.Clubs], popups = ["Upper", "Lower"];
        for (var i = 0; i < 2000; i++)
        {
            switch (random.Next(4))
            {
                case 0: Change(scenes[random.Next(3)]); break;
                case 1: game.Popups.Show(popups[random.Next(2)]); break;
                case 2: game.Popups.Close(popups[random.Next(2)]); break;
                default: game.Test.PressKey(Key.Escape); break;
            }
            for (var frames = random.Next(12); frames > 0; frames--) game.Test.Frame();
        }
        game.Test.Play(1);
        game.Scenes.Open(SceneNames.Home, addToHistory: false);
        game.Test.Play(2);
        Assert.Equal(["Main", "Home"], game.Test.Stage.Scenes.Loaded.Select(scene => scene.Name));
        Assert.Equal(1, PlainView.Alive(game.Test.Stage));
        var clicks = 0;
        game.Test.Find("Home button").Get<Button>()!.OnClick(() => clicks++);
        game.Test.Tap("Home button");
        Assert.Equal(1, clicks);

        void Change(string scene)
        {
            if (random.Next(4) == 0) game.Scenes.ReloadCurrentScene();
            else game.Scenes.Open(scene, addToHistory: false);
        }
    }

    sealed record Followed : Action;
    sealed record OtherFollowed : Action;
}
