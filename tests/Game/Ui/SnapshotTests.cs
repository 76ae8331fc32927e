using SkiaSharp;

namespace GinRummy.Game.Tests;

public sealed class SnapshotTests : IDisposable
{
    readonly GameStage game = TestScreens.Start();
    public void Dispose() => game.Dispose();

    [Fact]
    public void A_still_picture_is_shown_behind_popups_while_the_screen_goes_on()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        var test = game.Test;
        var mark = test.Find("Home button").Parent!.Add<Shade>("Mark").Size(60, 60).At(Corner.BottomLeft);
        mark.Colour = SKColors.Red;
        test.Play(0.5);
        Assert.Equal(SKColors.Red, At(30, 930));

        game.Popups.Show("Lower");
        test.Play(0.5);
        var still = At(30, 930);
        mark.SlideXTo(30, 1);
        test.Play(0.5);
        game.Popups.Show("Upper");
        test.Play(0.6);
        game.Popups.Close("Upper");
        test.Play(0.1);
        Assert.Equal(300, mark.Object.WorldBounds.Left);
        Assert.NotEqual(SKColors.Red, At(330, 930));

        game.Popups.Close("Lower");
        test.Play(0.1);
        Assert.Equal(SKColors.Red, At(330, 930));
        Assert.NotEqual(still, At(30, 930));
    }

    SKColor At(int x, int y)
    {
        using var picture = game.Test.Picture();
        return picture.GetPixel(x, y);
    }
}
