using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class SpecialEventTests
{
    [Fact]
    public async Task A_tower_opens_and_is_climbed_by_winning_until_the_hearts_are_gone()
    {
        await using var evening = await new Evening
        {
            Seed = 3,
            Step = 1 / 20.0,
            Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1 """,
        }.OpenServer();
        evening.Start().UntilShown("Play").Pass(2);
        Assert.Contains("Opens in", evening.Texts);
        evening.Press("The Night Tower").Pass(2);
        Assert.Equal(SceneNames.Home, evening.State.currentScene);
        evening.Quit();

        evening.Test.Time.Advance(TimeSpan.FromDays(1));
        evening.Start().UntilShown("Shuffle").Pass(1).Happen(new BackButtonAction()).UntilShown("Closes in").Pass(2);
        evening.Press("The Night Tower").UntilShown("Tap to go on").Learn();
        var chips = evening.State.softCurrencyBalance;
        evening.UntilShown("Win 5 times before you lose 3").Pass(2);
        evening.Press(evening.Texts.First(text => text.StartsWith("Go in for", StringComparison.Ordinal)));
        evening.UntilShown("Play").Pass(2);
        Assert.Equal(chips - 500, evening.State.softCurrencyBalance);

        // The second floor has the first reward.
        Play(wins: true);
        Play(wins: true);
        Assert.Equal((2, 3, chips), (Climb().progress, Climb().remainingAttempts, evening.State.softCurrencyBalance));

        for (var hearts = 2; hearts >= 0; hearts--)
        {
            Play(wins: false);
            Assert.Equal((2, hearts), (Climb().progress, Climb().remainingAttempts));
        }
        evening.UntilShown("Give up").Pass(1).Press("Give up").UntilShown("Win 5 times before you lose 3");

        // One of the two leaves the table.
        void Play(bool wins)
        {
            var play = Climb().lastGameLost ? "Again" : "Play";
            evening.UntilShown(play).Pass(2).Press(play).Until(() => SceneNames.Gameplay.Contains(evening.State.currentScene)).Pass(5);
            if (wins)
            {
                evening.Backstage.Leave(evening.State.gameState.tableId!, 1 - evening.State.gameState.ownPlayerIndex);
                evening.UntilShown("Collect").Pass(1).Press("Collect").UntilShown("Back to the tower").Pass(2).Press("Back to the tower");
            }
            else evening.Happen(new BackButtonAction()).UntilShown("Leave").Pass(1).Press("Leave");
            evening.Until(() => evening.State.currentScene == SceneNames.SpecialEvent).Pass(6);
        }

        SpecialEventUserEntry Climb() => evening.Game!.Resolve<SpecialEventsService>().GetSpecialEvent("night_tower")!.streakModes[0].Climb!;
    }

    [Fact]
    public async Task Whoever_is_in_a_tower_when_it_closes_or_cannot_be_read_is_told_and_gets_home()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().Quit();
        evening.Test.Time.Advance(TimeSpan.FromDays(1));
        evening.Start().UntilShown("Closes in").Pass(2);

        // The first time it is tried again.
        evening.Game!.Resolve<SpecialEventsService>().updateNeeded = true;
        evening.Backstage.Fail(new("specialEventsWinStreak") { Times = 2, Status = 500 });
        evening.Press("The Night Tower").UntilShown("OK").Pass(1).Press("OK").UntilShown("Play");
        Assert.Equal(SceneNames.Home, evening.State.currentScene);

        evening.Pass(2).Press("The Night Tower").UntilShown("Tap to go on").Learn().UntilShown("Win 5 times before you lose 3").Pass(2);
        // The machine sleeps over the end.
        evening.Test.Time.Advance(TimeSpan.FromDays(3));
        evening.Pass(1).UntilShown("Event is over", 90).Pass(1).Press("OK").Pass(3);
        Assert.DoesNotContain("Win 5 times before you lose 3", evening.Texts);
    }

    /// <summary>The way in, what a floor brings, and giving up.</summary>
    [Fact]
    public async Task After_a_refusal_the_tower_can_be_used_as_before()
    {
        await using var evening = await new Evening { Step = 1 / 20.0, Waits = """ "search": 0.2, "seating": 0.1 """ }.OpenServer();
        evening.Start().Quit();
        evening.Test.Time.Advance(TimeSpan.FromDays(1));
        evening.Start().UntilShown("Closes in").Pass(2).Press("The Night Tower").UntilShown("Tap to go on").Learn();

        evening.UntilShown("Win 5 times before you lose 3").Pass(2).Backstage.Fail(new("/social/rest/gin/shop/v4/purchase") { Status = 500 });
        foreach (var end in new[] { "OK", "Play" })
        {
            evening.Press(evening.Texts.First(text => text.StartsWith("Go in for", StringComparison.Ordinal))).UntilShown(end).Pass(1);
            if (end == "OK") evening.Press("OK").Pass(4);
        }
        var chips = evening.State.softCurrencyBalance;
        evening.Backstage.Fail(new("specialEventsWinStreakClaimReward") { Status = 500 });
        for (var floor = 0; floor < 2; floor++)
        {
            evening.UntilShown("Play").Pass(2).Press("Play").Until(() => SceneNames.Gameplay.Contains(evening.State.currentScene)).Pass(5);
            evening.Backstage.Leave(evening.State.gameState.tableId!, 1 - evening.State.gameState.ownPlayerIndex);
            evening.UntilShown("Collect").Pass(1).Press("Collect").UntilShown("Back to the tower").Pass(2).Press("Back to the tower");
        }
        evening.UntilShown("OK").Pass(1).Press("OK").Pass(4);
        // It can be fetched at the next visit.
        evening.Press("Home").UntilShown("Closes in").Pass(2).Press("The Night Tower").UntilShown("Play").Pass(4);
        Assert.Equal(chips + 500, evening.State.softCurrencyBalance);
    }

    [Fact]
    public async Task A_ticket_pays_the_way_in_gems_pay_a_heart_and_who_has_too_few_chips_gets_an_offer()
    {
        await using var evening = await new Evening { Step = 1 / 20.0, Waits = """ "search": 0.2, "seating": 0.1 """ }.OpenServer();
        evening.Start().Quit();
        evening.Test.Time.Advance(TimeSpan.FromDays(1));
        evening.Start().UntilShown("Closes in").Pass(2).Press("The Night Tower").UntilShown("Tap to go on").Learn();

        evening.UntilShown("Win 5 times before you lose 3").Pass(2).Press("Moon Tower").UntilShown("Win 8 times before you lose 3").Pass(2).Backstage.SetBalance("chips", 10);
        evening.Pass(1).Press(Find("Go in for")).Pass(3);
        Assert.True(evening.Game!.Resolve<IPopupService>().IsAnyVisible);
        evening.Happen(new BackButtonAction()).Pass(2).Backstage.SetBalance("tower_ticket", 1);
        evening.Press("Home").UntilShown("Closes in").Pass(2).Press("The Night Tower").UntilShown("Win 5 times before you lose 3").Pass(2).Press("Moon Tower").UntilShown("Use your ticket").Pass(2).Press("Use your ticket").UntilShown("Play").Pass(2);
        Assert.Equal((10, 0L), (evening.State.softCurrencyBalance, evening.Game!.Resolve<InventoryService>().GetBalance("tower_ticket")));

        foreach (var play in new[] { "Play", "Again", "Again" })
        {
            evening.UntilShown(play).Pass(2).Press(play).Until(() => SceneNames.Gameplay.Contains(evening.State.currentScene)).Pass(5);
            evening.Happen(new BackButtonAction()).UntilShown("Leave").Pass(1).Press("Leave").Until(() => evening.State.currentScene == SceneNames.SpecialEvent).Pass(6);
        }
        evening.Press(Find("Another heart")).UntilShown("Again").Pass(2);
        Assert.Equal(25, evening.State.hardCurrencyBalance);

        string Find(string start) => evening.Texts.First(text => text.StartsWith(start, StringComparison.Ordinal));
    }
}
