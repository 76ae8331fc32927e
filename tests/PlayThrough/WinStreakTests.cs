using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class WinStreakTests
{
    [Fact]
    public async Task A_streak_grows_with_each_win_burns_at_home_and_goes_out_with_a_match_that_is_left()
    {
        await using var evening = await new Evening { Seed = 1, Step = 1 / 20.0, Settings = """ "levelSteps": [100000] """ }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        for (var wins = 1; wins <= 2; wins++)
        {
            Assert.Null(Flame());
            new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
            evening.Pass(5).OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue")
                .Until(() => evening.Texts.Any(text => text.EndsWith(wins == 1 ? "One win" : "2 wins in a row", StringComparison.Ordinal)))
                .UntilShown("Home").Pass(1).Press("Home").Until(() => evening.IsHome).Pass(2);
        }
        Assert.Equal("2", Flame());
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).Happen(new BackButtonAction()).UntilShown("Leave").Pass(1);
        Assert.Contains(evening.Texts, text => text.Contains("your win streak ends", StringComparison.Ordinal));
        evening.Press("Leave").Until(() => evening.IsHome).Pass(2);
        Assert.Null(Flame());

        string? Flame() => evening.Test.Stage.Scenes[SceneNames.Home]!.Canvas.Named("Flame")?.Get<Counter>()!.Number.Text;
    }

    [Fact]
    public async Task Whoever_closes_the_window_when_asked_about_a_lost_streak_is_asked_again_at_home()
    {
        await using var evening = await new Evening { Seed = 1 }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Backstage.SetStreak(3, isBroken: true);
        evening.Start().UntilShown("Save your streak?").Start().UntilShown("Save your streak?").Pass(1.2);

        // While nobody knows yet whether they have paid, they aren't asked to do so again.
        evening.Wire.Trouble = ("v4/purchase", TimeSpan.FromSeconds(40));
        evening.Test.Tap("winStreak.lost.save");
        evening.UntilShown("No answer yet. Carry on, and we’ll keep trying.", 16).Pass(1).Press("Shop").Pass(2).Press("Home").Pass(3);
        Assert.False(evening.Shows("Save your streak?"));
        evening.Pass(30).Start().Until(() => evening.IsHome).Pass(3);
        Assert.Equal("3", evening.Test.Find("Flame").Get<Counter>()!.Number.Text);

        evening.Backstage.SetStreak(4, isBroken: true);
        evening.Start().UntilShown("Save your streak?").Pass(1.2).Press("Let it go").Pass(2).Start().Until(() => evening.IsHome).Pass(3);
        Assert.False(evening.Shows("Save your streak?"));
    }
}
