using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class SpecialEventTests : IAsyncLifetime
{
    readonly Evening evening = new()
    {
        Seed = 3,
        Step = 1 / 20.0,
        Opened = ["collections"],
        Settings = """ "levelSteps": [100000] """,
        Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1 """,
    };
    readonly TowerVisitor visitor;

    public SpecialEventTests() => visitor = new(evening);

    public async ValueTask InitializeAsync() => await evening.OpenServer();
    public ValueTask DisposeAsync() => evening.DisposeAsync();

    [Fact]
    public void A_tower_opens_and_is_climbed_by_winning_until_the_hearts_are_gone()
    {
        evening.Start().UntilShown("Play").Pass(2);
        Assert.Contains("Quick · opens in", evening.Texts);
        var table = evening.Texts.Single(text => text.StartsWith("Entry", StringComparison.Ordinal));
        evening.Press("The Night Tower").Pass(2);
        Assert.Equal(SceneNames.Home, evening.State.currentScene);

        evening.Quit();
        evening.Sleep(new(19, 58, 30));
        evening.Start().SkipBonus().UntilShown("Quick · opens in");
        evening.Reword("specialEvent.list.stageclear.banner", "Cleared for {specialEvent.list.reward.amount}");
        // It opens while the player is at home.
        evening.UntilShown("Quick · closes in", 90);
        visitor.Enter();
        evening.Pass(2).Test.Tap("Info");
        evening.UntilShown("Win to climb").Pass(1).Test.PressKey(Key.Escape);
        var chips = evening.State.softCurrencyBalance;
        visitor.Press("Go in for <sprite=0> 500");
        evening.UntilShown("Play").Pass(2).Test.Scroll(evening.Test.Stage.Canvas.Center, 30);
        evening.Until(() => !evening.Shows("Play"), 2).Test.Tap("Focus");
        Assert.Equal(chips - 500, evening.State.softCurrencyBalance);

        // The second floor has the first reward. Matches bring packs as they do elsewhere.
        var packs = evening.Game!.Resolve<CollectionsService>().AvailablePacks;
        for (var floor = 0; floor < 2; floor++) visitor.SitDown().Win().Return();
        Assert.True(evening.Shows("Cleared for 0") && evening.Shows("Cleared for 500"));
        Assert.Equal(chips, evening.Test.Stage.Scenes[SceneNames.SpecialEvent]!.Canvas.All<Counter>().First().Shown);
        Assert.Equal((2, 3, chips), (visitor.Climb.progress, visitor.Climb.remainingAttempts, evening.State.softCurrencyBalance));
        Assert.Equal(packs + 2, evening.Game!.Resolve<CollectionsService>().AvailablePacks);
        evening.Press("Home").UntilShown("On floor 3 of 5");
        visitor.Enter();

        for (var hearts = 2; hearts >= 0; hearts--)
        {
            visitor.SitDown().Lose().Return();
            Assert.Equal((2, hearts), (visitor.Climb.progress, visitor.Climb.remainingAttempts));
        }
        visitor.Press("Give up");
        // Impatient taps that were meant for giving up pay for no other climb.
        evening.UntilShown("Win 5 matches before you lose 3").Pass(0.8);
        evening.Press(evening.Texts.First(text => text.StartsWith("Go in for"))).Pass(2);
        Assert.Equal(chips, evening.State.softCurrencyBalance);

        // Home still offers the table where the player sat before.
        evening.Press("Home").UntilShown(table);
    }

    /// <summary>The server may name pictures that this game doesn't have, and towers whose look it doesn't describe.</summary>
    [Fact]
    public void A_tower_can_be_climbed_without_pictures_of_its_own()
    {
        var looks = evening.Backstage.Configuration["special_offer_styles"]!["specialEventsConfig"]!["modes"]!.AsArray();
        (looks[0]!["floorNormal"], looks[0]!["floorTop"]) = ("SpecialEventFloor", "https://127.0.0.1:1/top.png");
        looks.RemoveAt(1);
        visitor.WaitForOpening().Enter().Press("Go in for").SitDown().Win().Return();
        Assert.Equal(1, visitor.Climb.progress);
    }

    [Fact]
    public void A_match_that_did_not_count_changes_nothing_in_the_tower()
    {
        visitor.WaitForOpening().Enter().Press("Go in for").SitDown().Win().Return().SitDown().Lose().Return();
        // The player doesn't reach the table.
        evening.Backstage.Fail(new("/vl/atmosphere/gameserver") { Status = 0, Times = 20 });
        visitor.SitDown();
        evening.Happen(new LeaveGameConfirmedAction()).Until(() => visitor.IsInTower).UntilShown("Quick · closes in");
        for (var i = 0; i < 50; i++)
        {
            evening.Pass(0.1);
            var hearts = evening.Test.Stage.Scenes[SceneNames.SpecialEvent]!.Find<SpecialEventLifeSlotsView>()!.Object.All<Image>();
            Assert.Equal((true, 2), (evening.Shows("Play"), hearts.Count(heart => heart.Grey == 0)));
        }
    }

    [Fact]
    public void A_match_in_which_the_game_was_killed_counts_in_the_tower()
    {
        visitor.WaitForOpening().Enter().Press("Go in for").SitDown();
        evening.Pass(3).Wire.Silent = "leaveGame";
        evening.Start().UntilShown("Play").Pass(1);
        visitor.Enter().SitDown().Lose().Return();
        Assert.Equal(1, visitor.Climb.remainingAttempts);
    }

    [Fact]
    public void Players_who_reach_the_top_get_new_cards_and_may_start_again()
    {
        visitor.WaitForOpening().Enter().Press("Go in for");
        for (var floor = 1; floor < 5; floor++) visitor.SitDown().Win().Return();
        visitor.SitDown().Win();
        evening.UntilShown("New card back!").UntilShown("Tower by night");
        visitor.Press("Take it").Press("Go in for").SitDown();
        Assert.Equal((0, 1), (visitor.Climb.progress, evening.Game!.Resolve<InventoryService>().GetBalance("cardback_tower")));
    }

    [Fact]
    public void A_reward_that_was_left_in_a_tower_waits_there_and_is_the_players_when_the_tower_is_gone()
    {
        visitor.WaitForOpening().Enter().Press("Go in for").SitDown().Win(leadsBack: false).Return().SitDown().Win(leadsBack: false);
        evening.Start().UntilShown("A reward is waiting");
        var chips = evening.State.softCurrencyBalance;

        // Whoever leaves before the tower is there doesn't take it unseen.
        evening.Pass(2).Wire.Silent = "graphql";
        evening.Press("The Night Tower").Until(() => visitor.IsInTower).Pass(1).Test.PressKey(Key.Escape);
        evening.Pass(0.1).Wire.Silent = null;
        evening.Until(() => !visitor.IsInTower).Pass(3);
        Assert.Equal(chips, evening.State.softCurrencyBalance);
        evening.Quit();
        evening.Sleep(TimeSpan.FromDays(4));
        evening.Start().SkipBonus().UntilShown("Play").Pass(2);
        Assert.Equal(chips + 500, evening.State.softCurrencyBalance);
    }

    [Fact]
    public void Tickets_pay_for_entry_gems_pay_for_a_heart_and_players_with_too_few_chips_get_an_offer()
    {
        visitor.WaitForOpening().Enter();
        // Swipes to the other tower, back, and there again.
        foreach (var (from, to, floors) in new[] { (400, 140, 8), (140, 400, 5), (400, 140, 8) })
        {
            evening.Pass(2).Test.Drag(new(from, 480), new(to, 480));
            evening.UntilShown($"Win {floors} matches before you lose 3", 5);
        }
        evening.Pass(2).Backstage.SetBalance("chips", 10);
        visitor.Press("Go in for <sprite=0> 5,000");
        evening.UntilShown("Not enough chips").Happen(new BackButtonAction()).Pass(2).Backstage.SetBalance("tower_ticket", 1);

        visitor.EnterAgain().Press("Moon Tower").Press("Use your ticket");
        evening.UntilShown("Play").Pass(2);
        Assert.Equal((10, 0L), (evening.State.softCurrencyBalance, evening.Game!.Resolve<InventoryService>().GetBalance("tower_ticket")));

        // Home leads back to the tower that the player is climbing.
        visitor.EnterAgain();
        for (var hearts = 3; hearts > 0; hearts--) visitor.SitDown().Lose().Return();
        visitor.Press("Another heart");
        evening.UntilShown("Again").Pass(2);
        Assert.Equal(25, evening.State.hardCurrencyBalance);
        visitor.EnterAgain();
        evening.UntilShown("Play");
    }

    [Fact]
    public void Whoever_has_paid_for_a_tower_is_not_told_that_they_lack_the_chips_while_the_answer_is_late()
    {
        visitor.WaitForOpening().Enter();
        evening.Backstage.SetBalance("chips", 500);
        evening.Pass(1).Wire.Trouble = ("v4/purchase", TimeSpan.FromSeconds(25));
        visitor.Press("Go in for");
        evening.UntilShown("No answer yet. Carry on, and we’ll keep trying.", 16);
        visitor.Press("Go in for");
        Assert.False(evening.Pass(2).Shows("Not enough chips"));
        evening.UntilShown("Play", 10);
    }

    [Fact]
    public void Players_in_a_tower_are_told_when_it_closes_and_find_it_closed()
    {
        visitor.WaitForOpening().Enter();
        // The machine is asleep when the event ends, and wakes up half an hour later.
        evening.Sleep(TimeSpan.FromHours(68.5));
        // After a long sleep the game first asks the server what has changed.
        evening.Pass(1).UntilShown("The tower has closed", 90).Pass(10);
        evening.Backstage.Fail(new("specialEventsWinStreak") { Status = 500 });
        visitor.Press("OK");
        evening.UntilShown("That didn’t work");
        visitor.Press("OK");
        evening.UntilShown("Closed for now").Pass(3);
        Assert.False(visitor.Shows("Go in for"));
    }

    [Fact]
    public void Each_tower_has_its_own_rules()
    {
        evening.Start().UntilShown("Play").Change((_, player) => player.OnboardingFlags.Add(nameof(OnboardingFlag.SpecialEvent))).Quit();
        evening.Sleep(TimeSpan.FromDays(6));
        evening.Start().SkipBonus();
        // Whoever knows towers is told what is special about this one.
        evening.UntilShown("Classic · closes in").Pass(2).Press("The Lighthouse").UntilShown("Four floors above the sea").Pass(1).Press("Got it")
            .Until(() => !evening.Shows("Four floors above the sea"), 2);
        visitor.Press("Go in for").SitDown();
        Assert.Contains("Score 0 / 100", evening.Texts);
    }

    /// <summary>An hour after the end nobody sees it any more.</summary>
    [Theory]
    [InlineData(0, SceneNames.SpecialEvent)]
    [InlineData(1, SceneNames.Home)]
    public void A_match_that_begins_before_the_end_counts_after_it(double days, string scene)
    {
        visitor.WaitForOpening().Enter().Press("Go in for").SitDown();
        // Friday, eight o'clock: it closes on Monday at four.
        evening.Test.Time.Advance(TimeSpan.FromHours(68) + TimeSpan.FromDays(days) - TimeSpan.FromSeconds(5));
        evening.Pass(6);
        visitor.Win();
        evening.UntilAt(scene).Pass(6);
        if (days > 0) return;
        Assert.Equal(1, visitor.Climb.progress);
        Assert.Contains("Closed for now", evening.Texts);
    }

    [Fact]
    public void Players_who_lack_the_chips_for_entry_are_offered_some_and_counted_once()
    {
        visitor.WaitForOpening().Enter();
        evening.Backstage.SetBalance("chips", 100);
        evening.Pass(1);
        visitor.Press("Go in for");
        evening.UntilShown("Not enough chips").Pass(15);
        Assert.Equal(2, string.Join(' ', evening.Requests).Split("Open_Out_Of_Currency").Length);
    }

    /// <summary>Refuses one call after the other: for the events, entry, the rewards of a floor, and giving up.</summary>
    [Fact]
    public void After_a_refusal_the_tower_can_be_used_as_before()
    {
        visitor.WaitForOpening();
        evening.UntilShown("Quick · closes in").Pass(2);
        // The game tries again by itself.
        evening.Backstage.Fail(new("specialEventsWinStreak") { Times = 10, Status = 500 });
        evening.Press("The Night Tower");
        visitor.Press("OK");
        evening.UntilAt(SceneNames.Home);
        evening.Backstage.Heal();

        visitor.Enter();
        evening.Backstage.Fail(new("/social/rest/gin/shop/v4/purchase") { Status = 500 });
        visitor.Press("Go in for").Press("OK").Press("Go in for").SitDown();
        var chips = evening.State.softCurrencyBalance;
        visitor.Win().Return().SitDown();
        evening.Backstage.Fail(new("specialEventsWinStreakClaimReward") { Status = 500 });
        visitor.Win().Press("OK").Return();
        // The reward can be fetched at the next visit.
        visitor.EnterAgain();
        Assert.Equal(chips + 500, evening.State.softCurrencyBalance);

        // Home leads back to the tower that the player is climbing.
        visitor.EnterAgain();
        for (var hearts = 3; hearts > 0; hearts--) visitor.SitDown().Lose().Return();
        evening.Backstage.Fail(new("specialEventsWinStreakBuyAttemptCancelled") { Status = 500 });
        visitor.Press("Give up").Press("OK").Press("Give up");
        evening.UntilShown("Win 5 matches before you lose 3");
    }
}
