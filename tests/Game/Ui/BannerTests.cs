namespace GinRummy.Game.Tests;

public sealed class BannerTests : IDisposable
{
    readonly GameStage game = TestScreens.Start();
    readonly Banner first, second;
    int taps;

    public BannerTests()
    {
        game.Test.Canvas.AddButton("Below").At(Corner.Top).OnClick(() => taps++);
        var banners = game.Game.Resolve<Banners>();
        (first, second) = (banners.Add("First", 100), banners.Add("Second", 80));
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void Banners_appear_one_after_the_other_over_every_scene_and_block_touches_on_it()
    {
        first.Panel.AddText("topBar.level");
        first.Show().Forget();
        second.Show().Forget();
        game.Test.Play(0.4).Tap("Below");
        Assert.Equal((960 - 10, false, 0), (first.Panel.WorldBounds.Top, second.IsShown, taps));

        // A banner that is shown again while it is leaving stays.
        first.Hide().Forget();
        game.Test.Play(0.1);
        first.Show().Forget();
        game.Test.Play(0.4).Tap("Below");
        Assert.Equal((960 - 10, false, 0), (first.Panel.WorldBounds.Top, second.IsShown, taps));

        first.Hide().Forget();
        game.Test.Play(1);
        Assert.Equal((false, 960 - 10), (first.Object.Active, second.Panel.WorldBounds.Top));
        second.Hide().Forget();
        game.Test.Play(0.4).Tap("Below");
        Assert.Equal(1, taps);
    }

    [Fact]
    public void A_late_tap_on_a_banner_does_not_hit_the_button_below_it()
    {
        var place = first.Panel.AddButton("Yes").At(0, 20).Object;
        first.Show().Forget();
        game.Test.Play(1);
        var finger = place.WorldBounds.Center;
        first.Hide().Forget();
        game.Test.PlayUntil(() => game.Test.Stage.Pointer.Hit(finger)?.Scene != game.Test.Stage.Overlay).Play(0.3).TapAt(finger);
        Assert.Equal(0, taps);
        game.Test.Play(0.5).TapAt(finger);
        Assert.Equal(1, taps);
    }

    [Fact]
    public void Banners_are_hidden_while_the_player_opens_a_box()
    {
        first.Show().Forget();
        game.Test.Play(0.4);
        var box = game.Test.Canvas.Add("Box");
        box.Attach<BannerPause>();
        game.Test.Play(0.4).Tap("Below");
        Assert.Equal((0, 1), (first.Object.Parent!.Opacity, taps));

        // Its time ends, and other news comes.
        first.Hide().Forget();
        second.Show().Forget();
        var lesson = game.Test.Canvas.Add("Lesson");
        lesson.Attach<BannerPause>();
        box.Destroy();
        game.Test.Play(1);
        Assert.Equal((0, false), (first.Object.Parent!.Opacity, second.IsShown));
        lesson.Destroy();
        game.Test.Play(1).Tap("Below");
        Assert.Equal((1, true, 1), (first.Object.Parent!.Opacity, second.IsShown, taps));
    }

    [Fact]
    public void Banners_make_room_for_a_popup_that_opens_below_them()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        game.Test.Stage.Scenes.Last.Canvas.Attach(new BannerPlace(180));
        first.Show().Forget();
        game.Test.Play(0.4);
        Assert.Equal(960 - 180 - 10, first.Panel.WorldBounds.Top);
        game.Popups.Show("Lower");
        game.Test.Play(0.4);
        Assert.Equal(960 - 10, first.Panel.WorldBounds.Top);
        game.Popups.Close("Lower");
        game.Test.Play(0.1);
        Assert.Equal(960 - 180 - 10, first.Panel.WorldBounds.Top);
    }
}
