using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class WinStreakTests
{
    [Fact]
    public async Task A_streak_grows_with_each_win_burns_at_home_and_goes_out_with_a_match_that_is_left_or_the_last_present()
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

        // So does a complete one, when home has collected its present.
        evening.Backstage.SetStreak(5);
        evening.Start().UntilShown("Play").Pass(2);
        Assert.Null(Flame());

        string? Flame() => evening.Test.Stage.Scenes[SceneNames.Home]!.Canvas.Named("Flame")?.Get<Counter>()!.Number.Text;
    }

    [Fact]
    public async Task Whoever_closes_the_game_before_they_collect_what_a_complete_streak_has_brought_gets_it_at_home()
    {
        await using var evening = await new Evening { Seed = 1, Step = 1 / 20.0, Settings = """ "winStreak": { "goal": 1 } """ }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue").UntilShown("That calls for a present.");
        evening.Start().UntilShown("5,100", 10);
        Assert.Equal(0, evening.Game!.Resolve<WinStreakService>().config!.currentProgress);
    }
}
