namespace GinRummy.Game.Tests;

public sealed class SceneTests : IDisposable
{
    readonly GameStage game = TestScreens.Start();
    public void Dispose() => game.Dispose();

    string? Shown => game.Dispatcher.AppState.currentScene;

    [Fact]
    public void Escape_goes_back_the_way_the_player_came()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home).Open(SceneNames.Shop).Open(TestScreens.Clubs);
        foreach (var scene in new[] { SceneNames.Shop, SceneNames.Home, SceneNames.Home })
        {
            game.Test.PressKey(Key.Escape).Play(1);
            Assert.Equal(scene, Shown);
        }
        Assert.Equal(SceneNames.Home, game.Game.Resolve<NavigationHistory>().GetLast());
        Assert.Equal(["Main", "Home"], game.Test.Stage.Scenes.Loaded.Select(scene => scene.Name));

        // The game has restarted, and a link has led to the shop.
        game.Open(SceneNames.Boot).Open(SceneNames.Shop).Test.PressKey(Key.Escape).Play(1);
        Assert.Equal(SceneNames.Shop, Shown);
    }

    [Fact]
    public void A_request_during_a_change_of_scenes_has_no_effect_at_all()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        game.Scenes.Open(SceneNames.Shop);
        game.Scenes.Open(TestScreens.Clubs);
        game.Popups.Show("Upper");
        game.Test.Play(1);
        Assert.Equal(SceneNames.Shop, Shown);
        game.Scenes.Open(TestScreens.Clubs);
        game.Test.PressKey(Key.Escape).Play(1);
        Assert.Equal(TestScreens.Clubs, Shown);
        game.Test.PressKey(Key.Escape).Play(1);
        Assert.Equal(SceneNames.Shop, Shown);
    }

    [Fact]
    public void Whoever_is_on_the_way_to_another_scene_has_left_this_one()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        var home = game.Test.Stage.Scenes[SceneNames.Home]!.Canvas;
        game.Scenes.Open(SceneNames.Home);
        game.Test.Play(1);
        Assert.False(home.IsLeft);
        game.Scenes.Open(SceneNames.Shop);
        Assert.True(home.IsLeft);
        game.Test.PlayUntil(() => Shown == SceneNames.Shop);
        Assert.Equal((true, false), (home.IsLeft, game.Test.Stage.Scenes[SceneNames.Shop]!.Canvas.IsLeft));
    }

    [Fact]
    public void A_scene_that_has_gone_dark_is_seen_again_when_it_is_asked_for()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        var home = game.Test.Stage.Scenes[SceneNames.Home]!.Canvas;
        home.Get<SceneFader>()!.Fade(fadeIn: false).Forget();
        game.Test.Play(1);
        Assert.True(home.Child("Fader")!.Active);
        game.Scenes.Open(SceneNames.Home);
        game.Test.Play(1);
        Assert.False(home.Child("Fader")!.Active);
    }

    [Fact]
    public void Those_who_wait_until_nothing_is_loading_all_get_their_scene()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        var shown = new List<string>();
        game.App.AddListener<UpdateCurrentSceneAction>((action, _) => shown.Add(action.scene));
        game.Scenes.Open(SceneNames.Shop);
        Follow(TestScreens.Clubs).Forget();
        Follow(SceneNames.Home).Forget();
        game.Test.Play(3);
        Assert.Equal([SceneNames.Shop, TestScreens.Clubs, SceneNames.Home], shown);

        async Task Follow(string scene)
        {
            await game.Scenes.UntilLoaded();
            game.Scenes.Open(scene);
        }
    }

    [Fact]
    public void A_popup_that_is_loading_holds_up_no_scene()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        game.Popups.Show("Upper");
        game.Scenes.Open(SceneNames.Shop);
        game.Test.Play(1);
        Assert.Equal((SceneNames.Shop, false), (Shown, game.Popups.IsAnyVisible));
        Assert.Equal(["Main", "Shop"], game.Test.Stage.Scenes.Loaded.Select(scene => scene.Name));
    }

    [Fact]
    public void A_scene_that_does_not_exist_leaves_everything_as_it_is()
    {
        game.Open(SceneNames.Home);
        game.Scenes.Open("Cellar");
        game.Test.Play(0.5);
        Assert.Equal(SceneNames.Home, Shown);
        Assert.False(game.Scenes.OpenByName("Cellar") || game.Scenes.OpenByName(null) || game.Scenes.OpenByName(SceneNames.Boot));
        game.Open(SceneNames.Shop);
    }

    [Fact]
    public void If_a_screen_fails_the_player_stays_where_they_were()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        game.Popups.Show("Broken");
        game.Test.Play(0.5);
        Assert.False(game.Popups.IsVisible("Broken"));
        game.Scenes.Open(SceneNames.Inventory);
        game.Test.Play(2);
        Assert.Equal((SceneNames.Home, SceneNames.Home), (game.Scenes.currentSceneName, Shown));
        Assert.Equal(["Main", "Home"], game.Test.Stage.Scenes.Loaded.Select(scene => scene.Name));
        var clicks = 0;
        game.Test.Find("Home button").Get<Button>()!.OnClick(() => clicks++);
        game.Test.Tap("Home button");
        Assert.Equal(1, clicks);
        game.Open(SceneNames.Shop);
    }

    [Fact]
    public void If_the_player_cannot_go_back_either_the_game_restarts()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        game.Test.Stage.Scenes.Register(SceneNames.Home, _ => throw new InvalidOperationException("Broken"));
        game.Scenes.Open(SceneNames.Inventory);
        game.Test.Play(3);
        Assert.Equal((SceneNames.Boot, SceneNames.Boot), (game.Scenes.currentSceneName, Shown));
    }

    [Fact]
    public void A_scene_that_is_reloaded_cleans_up_first()
    {
        var cleanedUp = 0;
        game.App.AddListener<CleanedUpAction>((_, _) => cleanedUp++);
        game.Open(SceneNames.Home).Scenes.ReloadCurrentScene();
        game.Test.Play(1);
        Assert.Equal(1, cleanedUp);
    }

    [Fact]
    public void A_scene_can_be_built_before_it_is_needed()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        game.Scenes.PreloadScene(SceneNames.Shop);
        game.Scenes.PreloadScene(SceneNames.Shop);
        game.Test.Play(1);
        Assert.Equal((SceneNames.Home, 2), (Shown, PlainView.Alive(game.Test.Stage)));
        Assert.True(game.Test.Stage.UntilNextFrame.TotalSeconds > 10);
        game.Open(SceneNames.Shop);
        Assert.Equal(1, PlainView.Alive(game.Test.Stage));
    }

    [Fact]
    public void The_new_scene_can_be_held_back_between_two_scenes()
    {
        game.Open(SceneNames.Home);
        game.Scenes.onSceneLoadIntermediateStep.AddListener((from, to) =>
        {
            Assert.Equal(("Home", "Shop"), (from, to));
            game.Scenes.RetainLoadingSceneProcess();
        });
        game.Scenes.Open(SceneNames.Shop);
        game.Test.Play(2);
        Assert.Equal(SceneNames.Home, Shown);
        game.Scenes.ReleaseLoadingSceneProcess();
        game.Test.Play(1);
        Assert.Equal(SceneNames.Shop, Shown);
    }

    [Fact]
    public void Loading_times_are_reported_once_for_each_screen()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        game.Scenes.ReloadCurrentScene();
        game.Test.Play(1);
        game.Popups.Show("Upper");
        game.Test.Play(1);
        Assert.Equal(["Scene_Tracing Boot_Beta", "Scene_Tracing Home", "Startup_Tracing Home", "Scene_Tracing Home", "Scene_Tracing Upper"],
            game.Tracking.Events.Select(sent => $"{sent.Name} {sent.Parameters!["scene_name"]}"));
        Assert.All(game.Tracking.Events, sent => Assert.InRange((int)sent.Parameters!["scene_loading_time"]!, 1, 3000));
    }
}
