using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class BoosterTests
{
    [Fact]
    public async Task A_booster_that_was_bought_a_moment_ago_doubles_one_match()
    {
        await using var evening = await new Evening { Opened = ["booster"], Seed = 1 }.OpenServer();
        evening.Start().UntilShown("Play");
        evening.Backstage.SetBalance("xp_boost", 0);
        Choose();
        evening.Press("<sprite=1> 5").UntilShown("XP booster").Pass(1).Test.Tap("<sprite=1> 5");
        evening.UntilShown("XP × 2").Pass(3);
        Assert.Equal([false, false], Marks());
        evening.Press("XP × 2").Press("Trophies × 2").Pass(0.5).Press("Play").Pass(1);
        Assert.Equal([true, true], Marks());
        var outcomes = Win();
        var details = outcomes.xpOutcome!.increments!.detail;
        Assert.Equal(details.SkipLast(1).Sum(part => int.Parse(part.value)),
            int.Parse(details.Single(part => part.id == "xpBoostMultiplier").value));
        Assert.Equal(12, outcomes.trophyOutcome!.trophiesDiff);
        Assert.Equal((0, 2), (Has("xp_boost"), Has("trophy_boost")));

        // The next match has no boosters unless they are chosen again.
        Choose();
        Assert.Contains("One win", evening.Texts);
        // Whoever taps one twice doesn't want it. Minimising the game before the search changes nothing.
        evening.Press("Trophies × 2").Pass(0.5).Press("Trophies × 2").Pass(0.5).Happen(new EnterBackgroundAction()).Pass(1).Press("Play")
            .Pass(1);
        Assert.Empty(Marks());
        outcomes = Win();
        Assert.DoesNotContain(outcomes.xpOutcome!.increments!.detail, part => part.id == "xpBoostMultiplier");
        Assert.Equal((6, 2L), (outcomes.trophyOutcome!.trophiesDiff, Has("trophy_boost")));

        void Choose()
        {
            var table = evening.Game!.Resolve<TablesService>().tableList!.Last(table => !table.IsLocked());
            evening.Happen(new OpenTableAction(table, GameVariant.Quick)).UntilShown("Use a booster?").Learn();
        }

        // Whether each booster is chosen. During the search, the others are gone.
        bool[] Marks() => [.. evening.Test.Stage.Scenes[SceneNames.Matchmaking]!.Roots
            .SelectMany(root => root.All<BoosterSlot>(inactiveToo: false)).Select(slot => slot.Object.Named("Sign")!.IsActive)];

        // The opponent leaves, so the player wins.
        GameOutcomes Win()
        {
            evening.Until(() => evening.IsAtTable).Pass(5);
            evening.OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue").Until(() => !evening.IsAtTable).Pass(2);
            return evening.State.gameOutcomes!;
        }

        long Has(string booster) => evening.Game!.Resolve<InventoryService>().GetBalance(booster);
    }

    [Fact]
    public async Task The_match_that_opens_boosters_ends_with_a_word_about_them_before_a_higher_table_is_offered()
    {
        const string Lesson =
            "One booster doubles your XP for a match. The other doubles your trophies, and saves them if you lose. Choose one, or just play.";
        await using var evening = await new Evening { Seed = 1 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Change((_, player) => player.Experience = 90);
        evening.Backstage.SetBalance("chips", 2450);
        evening.Start().UntilShown("Play").Pass(1).ChooseTable().Search().Until(() => evening.IsAtTable).Pass(5);
        evening.OpponentLeaves().Until(() =>
        {
            if (evening.Shows(Lesson)) return true;
            foreach (var way in new[] { "Click to open", "Collect", "Continue" })
                if (evening.Shows(way))
                {
                    evening.Press(way).Pass(1);
                    break;
                }
            return false;
        });
        evening.Happen(new BackButtonAction()).Pass(2);
        Assert.Equal((true, false, false),
            (evening.Shows(Lesson), evening.Shows("Use a booster?"), evening.Shows("Ready for the next table?")));
        evening.Press("XP × 2").Until(() => !evening.Shows(Lesson)).UntilShown("Ready for the next table?").Pass(1).Press("New match")
            .Until(() => evening.IsAtTable);
        Assert.True(evening.State.HasActiveBooster("xp_boost"));
        Assert.False(evening.Game!.Resolve<OnboardingService>().IsDue(OnboardingFlag.BoosterOnboarding));
    }

    [Fact]
    public async Task A_booster_that_was_chosen_for_another_match_is_not_used_up_in_a_tower()
    {
        await using var evening = await new Evening { Opened = ["booster"], Seed = 1 }.OpenServer();
        var visitor = new TowerVisitor(evening).WaitForOpening();
        evening.UntilShown("Play").Pass(1).ChooseTable().UntilShown("Use a booster?").Learn().Press("XP × 2").Pass(0.5);
        Assert.True(evening.State.HasActiveBooster("xp_boost"));
        evening.Happen(new BackButtonAction());
        visitor.Enter().Press("Go in for").SitDown();
        Assert.False(evening.State.HasActiveBooster("xp_boost"));
    }

    [Fact]
    public async Task Players_who_first_buy_chips_for_the_next_match_keep_the_booster_chosen_for_it()
    {
        await using var evening = await new Evening { Opened = ["booster"], Seed = 1 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        evening.Game!.Resolve<OnboardingService>().SetDone(OnboardingFlag.BoosterOnboarding, OnboardingFlag.WinStreak);
        evening.ChooseTable().UntilShown("Use a booster?").Pass(1).Press("Play").Until(() => evening.IsAtTable).Pass(5);
        evening.OpponentLeaves().UntilShown("Continue").Pass(1).Press("Continue").UntilShown("New match").Pass(3);
        evening.Backstage.SetBalance("chips", 0);
        evening.Pass(2).Press("XP × 2").Pass(0.5).Press("New match").UntilShown("Not enough chips").Pass(1).Press("<sprite=1> 20")
            .Until(() => evening.IsAtTable);
        Assert.True(evening.State.HasActiveBooster("xp_boost"));
    }

    [Fact]
    public async Task Where_all_trophies_are_won_a_booster_is_there_to_save_them_and_a_win_doesnt_use_it_up()
    {
        await using var evening = await new Evening { Opened = ["booster"], Seed = 1 }.OpenServer();
        evening.Start().UntilShown("Play").Change((_, player) => player.Trophies["1"] = 50);
        // A win makes them rich enough for the next table, where there are more to win.
        evening.Backstage.SetBalance("chips", 2450);
        evening.Start().UntilShown("Play").Pass(1);
        evening.Game!.Resolve<OnboardingService>().SetDone(OnboardingFlag.BoosterOnboarding, OnboardingFlag.WinStreak);
        evening.ChooseTable().UntilShown("All trophies won").Pass(1).Press("Play here").UntilShown("Use a booster?").Pass(1)
            .Press("None lost").Pass(0.5).Press("Play");
        Win();
        // It would be used up in the next match.
        Assert.Empty(evening.State.activeBoosters!);
        evening.Press("Trophies × 2").Pass(0.5).Press("New match");
        Win();
        Assert.Equal(3, evening.Game!.Resolve<InventoryService>().GetBalance("trophy_boost"));

        void Win()
        {
            evening.Until(() => evening.IsAtTable).Pass(5).OpponentLeaves();
            FriendTests.Finish(evening, () => evening.Shows("New match"));
        }
    }

    [Fact]
    public async Task A_booster_saves_the_trophies_of_a_player_who_leaves()
    {
        await using var evening = await new Evening { Opened = ["booster", "leagues"], Seed = 1 }.OpenServer();
        evening.Start().UntilShown("Play");
        var (world, id) = (evening.Backstage.World, evening.State.userProfile!.serverUserId!);
        world.Transact(() => world.Players.Find(id)!.Trophies["1"] = 20);
        evening.Start().UntilShown("Play").Pass(1);
        evening.Game!.Resolve<OnboardingService>().SetDone(OnboardingFlag.BoosterOnboarding, OnboardingFlag.WinStreak);
        evening.ChooseTable().UntilShown("Use a booster?").Pass(1).Press("Trophies × 2").Pass(0.5).Press("Play");
        var player = new TablePlayer(evening, new(1)).Join();
        evening.Until(() => player.IsAsked).Happen(new BackButtonAction()).UntilShown("Leave").Pass(1).Press("Leave")
            .Until(() => evening.State.gameOutcomes != null);
        Assert.Equal(new(0, -1, trophyProtection: true), evening.State.gameOutcomes!.trophyOutcome);
        Assert.Equal((20, 2), world.Transact(() => (world.Players.Find(id)!.Trophies["1"], world.Players.Find(id)!.Has("trophy_boost"))));
    }

    [Fact]
    public async Task Beginners_see_the_boosters_that_are_still_locked_and_learn_about_them_once_they_are_open()
    {
        await using var evening = await new Evening().OpenServer();
        // Whoever buys some before reads when they can be used.
        evening.Start().UntilShown("Play").Pass(1).Happen(new RequestShopWithSectionAction(ShopSection.Boosters)).UntilAt(SceneNames.Shop)
            .Pass(3).Press("<sprite=1> 15").UntilShown("You can use boosters from level 2.", 5).Happen(new BackButtonAction()).Pass(1);
        evening.Happen(new OpenTableAction(Table(), GameVariant.Quick)).UntilAt(SceneNames.Matchmaking).UntilShown("Boosters").Pass(1);
        Assert.Equal(2, evening.Texts.Count(text => text == "Level 2"));
        evening.Learn();
        var onboarding = evening.Game!.Resolve<OnboardingService>();
        Assert.Equal((false, true), (onboarding.IsDue(OnboardingFlag.WinStreak), onboarding.IsDue(OnboardingFlag.BoosterOnboarding)));
        // Nobody has looked for an opponent yet.
        Assert.False(evening.State.isSearching);
        evening.Press("Level 2").Pass(1).Press("Play").Until(() => evening.IsAtTable, 10);

        TableConfigVo Table() => evening.Game!.Resolve<TablesService>().tableList![0];
    }

    [Fact]
    public async Task Players_who_have_neither_boosters_nor_gems_are_offered_one_for_a_video()
    {
        await using var evening = await new Evening { Opened = ["booster"], Settings = """ "adverts": { "areOn": true, "pause": 1 } """ }
            .OpenServer();
        evening.Start().UntilShown("Play");
        foreach (var item in new[] { "xp_boost", "trophy_boost", "gems" }) evening.Backstage.SetBalance(item, 0);
        evening.Game!.Resolve<OnboardingService>().SetDone(OnboardingFlag.BoosterOnboarding, OnboardingFlag.WinStreak);
        evening.Pass(1).ChooseTable().UntilShown("Use a booster?").Pass(1);
        evening.Press("Free").UntilShown("<sprite=1> 5").Pass(1).Press("<sprite=1> 5");
        // That they lack the gems is counted once.
        evening.UntilShown("Not enough gems").Pass(15);
        Assert.Equal(2, string.Join(' ', evening.Requests).Split("Open_Out_Of_Currency").Length);
        evening.Happen(new BackButtonAction()).Pass(1).Press("Watch a video").UntilShown("Done", 20);
        evening.Test.TapAt(evening.Test.Stage.Overlay.Canvas.Named("Advert")!.Named("Close")!.WorldBounds.Center);
        evening.Until(() => evening.State.HasActiveBooster("trophy_boost"), 10);
    }

    /// <param name="gift">What makes boosters free.</param>
    [Theory]
    [InlineData("VIP"), InlineData("an hour")]
    public async Task Players_whose_free_boosters_end_at_the_result_keep_their_own(string gift)
    {
        await using var evening = await new Evening { Opened = ["booster"], Seed = 1 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Change((world, player) =>
        {
            if (gift == "VIP") (player.Subscription, player.SubscribedUntil) = ("vip_7", world.Now + 90);
            else player.Effects["xp_hour"] = new(world.Now + 90);
        });
        evening.Start().UntilShown("Play").Pass(1);
        evening.Game!.Resolve<OnboardingService>().SetDone(OnboardingFlag.BoosterOnboarding, OnboardingFlag.WinStreak);
        new TablePlayer(evening, new Random(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).OpponentLeaves();
        FriendTests.Finish(evening, () => evening.Shows("New match"));
        Assert.True(evening.State.HasActiveBooster("xp_boost"));
        evening.Pass(90).Press("New match").Until(() => evening.IsAtTable);
        Assert.Empty(evening.State.activeBoosters!);
    }
}
