using System.Globalization;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class ResultTests
{
    [Fact]
    public async Task One_match_leads_to_the_next()
    {
        await using var evening = await new Evening
        {
            Seed = 5,
            Step = 1 / 20.0,
            Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1, "thinking": [0.1, 0.6] """,
        }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = new TablePlayer(evening, new Random(5)).SitDown(GameVariant.Quick);
        for (var matches = 0; matches < 3; matches++)
        {
            player.PlayToTheEnd();
            Assert.Equal(SceneNames.Result, evening.State.currentScene);
            // Goes through everything that comes before the next match: a new level, boxes, a lost streak.
            evening.Until(() =>
            {
                foreach (var way in new[] { "Go on", "Click to open", "Collect", "Next box", "Let it go", "New match", "Continue" })
                    if (evening.Shows(way))
                    {
                        evening.Press(way).Pass(1);
                        break;
                    }
                return evening.State.currentScene != SceneNames.Result;
            });
            player.TakeSeat();
        }
    }

    /// <summary>The box and the prize arrive one after the other, and no counter ever goes back.</summary>
    [Fact]
    public async Task A_streaks_box_is_opened_before_the_prize_is_counted()
    {
        await using var evening = await new Evening { Seed = 1 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        evening.Backstage.SetStreak(2);
        evening.Start().UntilShown("Play").Pass(1);
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue").UntilShown("That calls for a present.").Pass(1);
        // Whoever saw it there would press it afterwards, and pay for another match.
        Assert.False(evening.Shows("Continue"));
        evening.Press("Collect").UntilShown("Click to open").Pass(1);
        Assert.Equal((true, false), (evening.Shows("4,900"), evening.Shows("5,090")));
        evening.Press("Click to open").UntilShown("Collect").Pass(1);
        var chips = evening.State.softCurrencyBalance;
        evening.Press("Collect").UntilShown(Write(chips - 190)).UntilShown("New match").UntilShown(Write(chips));

        static string Write(long number) => number.ToString("n0", CultureInfo.InvariantCulture);
    }

    [Fact]
    public async Task Whoever_repeats_the_first_game_in_between_comes_back_to_the_same_result()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue").UntilShown("New match").Pass(1)
            .Happen(new OpenTutorialAction()).UntilShown("How to play gin").Pass(1).Press("How to play gin")
            .Until(() => evening.IsAtTable).Pass(3).Happen(new GameLayoffCompleteAction()).UntilShown("How to play gin").Pass(1)
            .Happen(new BackButtonAction()).UntilAt(SceneNames.Result);
        Assert.True(evening.Pass(6).Shows("New match"));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public async Task What_a_new_level_opens_is_open_even_for_players_who_have_left_the_match_or_its_result(bool hasWon)
    {
        await using var evening =
            await new Evening { Seed = 3, Step = 1 / 20.0, Settings = """ "levelSteps": [1, 1, 1, 1, 1000] """ }.OpenServer();
        evening.Start().UntilShown("Play");
        new TablePlayer(evening, new(3)).SitDown(GameVariant.Classic).PlayFirstRound();
        if (hasWon)
        {
            evening.OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue").UntilShown("You win!").Happen(new BackButtonAction())
                .UntilShown("The leagues are open!").Pass(1).Happen(new BackButtonAction());
        }
        else evening.Happen(new BackButtonAction()).UntilShown("Leave").Pass(1).Press("Leave");
        evening.UntilShown("Albums").Pass(1).Press("Albums").UntilShown("Packs");
    }

    [Fact]
    public async Task Nobody_waits_at_home_for_what_a_streak_has_brought_if_it_is_still_being_collected()
    {
        await using var evening = await new Evening { Seed = 1, Step = 1 / 20.0, Settings = """ "winStreak": { "goal": 1 } """ }.OpenServer();
        evening.Start().UntilShown("Play");
        Win(evening).UntilShown("That calls for a present.").Pass(1).Wire.Trouble = ("claimWinStreakReward", TimeSpan.FromSeconds(40));
        evening.Press("Collect").UntilShown("No answer yet. Carry on, and we’ll keep trying.", 16).UntilShown("Home").Pass(1).Press("Home")
            .Until(() => evening.IsHome).Pass(2);
        Assert.False(evening.Game!.Resolve<IPopupService>().IsAnyVisible);
        evening.UntilShown("5,100", 40);
    }

    [Fact]
    public async Task A_match_that_ends_behind_a_minimised_window_still_shows_what_it_has_brought()
    {
        await using var evening = await new Evening { Seed = 1, Step = 1 / 20.0, Opened = ["missions"] }.OpenServer();
        evening.Start().UntilShown("Play");
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).Test.Minimise();
        evening.OpponentLeaves().Pass(20).Test.Restore();
        evening.UntilShown("Continue").Pass(1).Press("Continue").UntilAt(SceneNames.Result);
        Assert.True(evening.State.currentUserXpData!.currentXpValue > evening.State.previousUserXpData!.currentXpValue);
        evening.Until(() => evening.Test.Stage.Overlay.Canvas.Named("Mission")?.IsActive == true, 10);
    }

    [Fact]
    public async Task A_new_level_is_shown_even_if_the_game_has_heard_of_it_before_the_result()
    {
        await using var evening = await new Evening { Seed = 1, Step = 1 / 20.0, Settings = """ "levelSteps": [1, 1000] """ }.OpenServer();
        evening.Start().UntilShown("Play").Wire.Trouble = ("gameOutcomes(", TimeSpan.FromSeconds(4));
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        // Just then the game loads everything again.
        evening.Pass(5).OpponentLeaves().Pass(1).Happen(new OutOfStepAction());
        evening.UntilShown("Continue").Pass(1).Press("Continue").UntilShown("Level 2");
    }

    [Fact]
    public async Task What_an_earlier_match_has_brought_is_seen_as_soon_as_it_is_booked()
    {
        await using var evening = await new Evening { Seed = 3, Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play");
        Win(evening).UntilShown("Home").Pass(5).Press("Home").Until(() => evening.IsHome);
        var before = evening.State.currentUserXpData!.currentXpValue;
        evening.Change((world, player) =>
        {
            var match = world.Matches.Begin(world.Settings.Tables[0], "quick",
                [new(player.Id, null, []), new(world.Players.All.First(other => other.Computer != null).Id, null, [])]);
            world.Matches.Finish(match, new(0, [20, 0], []), world.Features);
            world.AfterSave(() => world.Pushes.Send(player, "availableResults", new { competitionId = match.Id }));
        });
        evening.Until(() => evening.State.currentUserXpData!.currentXpValue > before, 10);
    }

    [Fact]
    public async Task An_old_result_that_is_announced_again_takes_nothing_back()
    {
        await using var evening = await new Evening { Seed = 1, Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play");
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).Backstage.Fail(new("/social/ws/gin/v2/notification") { Status = 0, Times = 2 });
        evening.Start().UntilShown("Play").Pass(3);
        Win(evening).Until(() => evening.State.gameOutcomes != null).Start().UntilShown("Play").Pass(1);
        var before = evening.State.currentUserXpData;
        evening.Backstage.DropSockets();
        evening.Pass(20);
        Assert.Equal(before, evening.State.currentUserXpData);
    }

    static Evening Win(Evening evening)
    {
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).OpponentLeaves();
        return evening.UntilShown("Continue").Pass(1).Press("Continue");
    }
}
