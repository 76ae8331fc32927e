using System.Globalization;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>What players meet who never close the game.</summary>
public sealed class NewDayTests
{
    [Theory]
    [InlineData("awake")]
    [InlineData("asleep")]
    [InlineData("asleep, and the counting clock goes on")]
    public async Task Each_day_at_home_begins_with_its_bonus(string night)
    {
        await using var evening = await new Evening { Step = 0.1, IsHasty = true }.OpenServer();
        evening.Start().UntilShown("Starter bundle").Pass(1).Press("5 toy dollars").Until(() => evening.Texts.Count(text => text == "5 toy dollars") == 2);
        GoOnUntilMorning();
        // Whatever the player is looking at stays.
        Assert.Equal(SceneNames.Home, evening.Pass(10).State.currentScene);
        evening.Test.PressKey(Key.Escape);
        TakeBonus();

        evening.Press("Shop").UntilAt(SceneNames.Shop);
        GoOnUntilMorning();
        Assert.Equal(SceneNames.Shop, evening.State.currentScene);
        evening.Press("Home");
        TakeBonus();

        // Players who don't want it are asked once, even if it has been waiting since yesterday.
        GoOnUntilMorning();
        evening.UntilShown("Shuffle");
        GoOnUntilMorning();
        evening.SkipBonus().Until(() => evening.IsHome).Pass(5).Press("Shop").UntilAt(SceneNames.Shop).Pass(1)
            .Press("Home").Until(() => evening.IsHome);
        Assert.Equal(SceneNames.Home, evening.Pass(10).State.currentScene);
        // If they want it after all, it is still there.
        evening.Press("Bonus");
        TakeBonus();
        Assert.False(evening.Shows("Bonus"));

        void GoOnUntilMorning()
        {
            var day = TimeSpan.FromDays(1).TotalSeconds;
            var untilMidnight = day - evening.Test.Stage.Time.GetUtcNow().TimeOfDay.TotalSeconds;
            if (night == "asleep") evening.Sleep(TimeSpan.FromSeconds(untilMidnight + day / 3));
            else evening.Test.Frame(night == "awake" ? untilMidnight - 30 : untilMidnight + day / 3);
            evening.Pass(40);
        }

        void TakeBonus()
        {
            evening.UntilShown("Shuffle").Pass(2).Press("Shuffle").Pass(4);
            evening.Test.TapAt(evening.Test.Find("Cards").Children[1].WorldBounds.Center);
            evening.UntilShown("Collect").Pass(2).Press("Collect").Until(() => evening.IsHome);
            Assert.Equal(SceneNames.Home, evening.Pass(10).State.currentScene);
        }
    }

    [Fact]
    public async Task Newcomers_who_come_back_on_another_day_find_its_bonus_when_they_get_home()
    {
        await using var evening = await new Evening { GreetsPlayers = true }.OpenServer();
        evening.Start().UntilShown("Hello!").Quit();
        evening.Sleep(TimeSpan.FromDays(1));
        evening.Start().UntilShown("Hello!").Press("I know the game").UntilShown("This is for you").Pass(0.5).Press("Open it")
            .UntilShown("To my first match").Pass(1).Happen(new BackButtonAction()).UntilShown("Play").Pass(1)
            .Test.Tap("Back");
        evening.SkipBonus();
        Assert.Equal(SceneNames.Home, evening.Until(() => evening.IsHome).Pass(10).State.currentScene);
    }

    [Fact]
    public async Task The_day_is_over_in_time_however_often_the_lid_was_closed()
    {
        await using var evening = await new Evening { Seed = 1, Step = 0.1, IsHasty = true, Opened = ["missions"] }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Test.Frame(3.5 * 3600);
        for (var naps = 0; naps < 8; naps++) evening.Pass(10).Sleep(TimeSpan.FromMinutes(4));
        evening.Pass(20);
        Assert.Empty(Holdings.FindFalse(evening));
    }

    [Fact]
    public async Task A_season_that_ends_while_the_lid_is_closed_makes_room_for_the_next()
    {
        await using var evening = await new Evening { Step = 0.1, IsHasty = true, Opened = ["leagues"] }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1)
            .Test.Stage.Post(() => evening.Game!.Resolve<SceneService>().Open(SceneNames.Leagues));
        evening.UntilAt(SceneNames.Leagues).Pass(5).Sleep(TimeSpan.FromDays(5));
        evening.Pass(30);
        Assert.DoesNotContain(evening.Texts, text => text.EndsWith(" 0:00"));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public async Task Missions_that_the_player_has_seen_coming_are_not_new_at_home(bool sleeps)
    {
        await using var evening = await new Evening { Seed = 1, Step = 0.1, IsHasty = true, Opened = ["missions"] }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1).Press("Missions").UntilShown("Weekly quest").Pass(5);
        var before = Mission();
        if (sleeps) evening.Sleep(TimeSpan.FromHours(10));
        else evening.Test.Frame(10 * 3600);
        Assert.NotEqual(before, evening.Pass(60).Shows("Weekly quest") ? Mission() : "");
        evening.Test.PressKey(Key.Escape);
        evening.SkipBonus();
        Assert.False(evening.Until(() => evening.IsHome).Pass(1).Game!.Resolve<InboxService>().HasMessage(MissionMessages.New));

        string Mission() => evening.Game!.Resolve<MissionService>().data!.missions[0].id;
    }

    [Theory]
    [InlineData(SceneNames.Leagues), InlineData(SceneNames.PlayerProfile)]
    public async Task The_league_and_the_profile_show_in_the_morning_where_the_player_is_now(string scene)
    {
        await using var evening = await new Evening { Seed = 1, Step = 0.1, IsHasty = true, Opened = ["leagues"] }.OpenServer();
        JoinLeague(evening, scene);
        var before = evening.State.league!.Place;
        evening.Sleep(TimeSpan.FromDays(1));
        var place = evening.Pass(60).State.league!.Place;
        Assert.NotEqual(before, place);
        if (scene == SceneNames.Leagues) Assert.Contains(evening.Test.Find("Pinned").All<Label>(), label => label.Text == $"{place}");
        else Assert.Contains(evening.Texts, text => text.StartsWith($"Rank {place}", StringComparison.Ordinal));
    }

    /// <summary>Wins trophies in a match, and then opens a scene.</summary>
    static void JoinLeague(Evening evening, string scene)
    {
        evening.Start().Until(() => evening.IsHome);
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Quick);
        evening.Pass(5).OpponentLeaves();
        evening.UntilShown("Continue").Pass(1).Test.Stage.Post(() => evening.Game!.Resolve<SceneService>().Open(SceneNames.Home));
        evening.Until(() => evening.IsHome).Pass(1);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<SceneService>().Open(scene));
        evening.UntilAt(scene).Pass(8);
    }

    [Fact]
    public async Task Whoever_reads_the_league_stays_where_they_are_while_nothing_changes_there()
    {
        await using var evening = await new Evening { Seed = 1, Step = 0.1, IsHasty = true, Opened = ["leagues"] }.OpenServer();
        JoinLeague(evening, SceneNames.Leagues);
        evening.Test.Scroll(new(270, 480), 30);
        evening.Pass(1).UntilShown("For the winner, with the champion’s frame", 1).Happen(new OutOfStepAction()).Pass(5);
        Assert.True(evening.Shows("For the winner, with the champion’s frame"));
    }

    [Fact]
    public async Task Whoever_looks_away_for_a_second_after_a_night_is_not_sent_away()
    {
        await using var evening = await new Evening { Step = 0.1, IsHasty = true }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1).Test.Tap("Settings");
        evening.UntilAt(SceneNames.Settings).Pass(5).Sleep(TimeSpan.FromHours(10));
        evening.Pass(2).Test.Minimise();
        evening.Pass(1).Test.Restore();
        Assert.False(evening.Pass(5).Shows("Quit"));
    }

    /// <summary>Its battery is empty, and the game was open. The network tells it the time a little later.</summary>
    [Fact]
    public async Task A_machine_that_wakes_up_without_knowing_the_time_ends_nothing()
    {
        await using var evening = await new Evening { Seed = 1, Step = 0.1, IsHasty = true, Opened = ["missions"] }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(70);
        var missions = evening.Game!.Resolve<MissionService>();
        var today = Names();
        foreach (var days in new[] { -4000, 4000 })
        {
            evening.Sleep(TimeSpan.FromDays(days));
            evening.Pass(70);
            Assert.Equal((true, today), (evening.IsHome, Names()));
        }

        string Names() => string.Join(' ', missions.data!.missions.Select(mission => mission.id));
    }

    [Fact]
    public async Task A_bonus_that_was_refused_yesterday_does_not_take_the_place_of_todays()
    {
        await using var evening = await new Evening { Step = 0.1, IsHasty = true }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Sleep(TimeSpan.FromHours(10));
        evening.UntilShown("Shuffle").Pass(2).Press("Shuffle").Pass(4);
        evening.Backstage.Fail(new("grantConsecutiveActivityBonus") { Status = 400, Times = 10 });
        evening.Test.TapAt(evening.Test.Find("Cards").Children[1].WorldBounds.Center);
        evening.UntilShown("OK").Pass(1).Press("OK");
        evening.Until(() => evening.IsHome).Pass(1).Press("Shop").UntilAt(SceneNames.Shop).Sleep(TimeSpan.FromHours(24));
        evening.Backstage.Heal();
        evening.Pass(10).Press("Home").UntilShown("Shuffle").Pass(2).Press("Shuffle").Pass(4);
        evening.Test.TapAt(evening.Test.Find("Cards").Children[1].WorldBounds.Center);
        Assert.False(evening.Pass(3).Shows("OK"));
    }

    [Fact]
    public async Task A_bonus_that_the_player_has_seen_in_their_balance_does_not_come_in_once_more()
    {
        await using var evening = await new Evening { Step = 1 / 20.0, IsHasty = true, Seed = 1 }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Sleep(TimeSpan.FromHours(10));
        evening.UntilShown("Shuffle").Pass(2).Press("Shuffle").Pass(4);
        evening.Test.TapAt(evening.Test.Find("Cards").Children[1].WorldBounds.Center);
        evening.Happen(new CampaignRewardsReceivedAction(["welcome"], []));
        evening.UntilShown("Collect").Pass(3).Press("Collect").UntilShown("A present for you").Pass(1).Happen(new BackButtonAction())
            .Until(() => !evening.Shows("A present for you"));
        var balance = evening.State.softCurrencyBalance.ToString("n0", CultureInfo.InvariantCulture);
        for (var end = evening.Test.Stage.RealTime + 3; evening.Test.Stage.RealTime < end;)
            Assert.True(evening.Pass(0.05).Shows(balance));
    }

    [Fact]
    public async Task Cards_that_have_waited_overnight_bring_what_they_show()
    {
        await using var evening = await new Evening { Step = 0.1, IsHasty = true, Seed = 1 }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Test.Frame(10 * 3600);
        evening.UntilShown("Shuffle").Test.Frame(24 * 3600);
        var before = evening.Pass(5).State.softCurrencyBalance;
        evening.Press("Shuffle").Pass(4);
        var card = evening.Test.Find("Cards").Children[1];
        evening.Test.TapAt(card.WorldBounds.Center);
        evening.UntilShown("Collect").Pass(3);
        Assert.Equal((evening.State.softCurrencyBalance - before).ToString("n0", CultureInfo.InvariantCulture), card.All<Label>().Single().Text);
    }

    [Fact]
    public async Task Cards_do_not_show_what_a_subscription_brings_that_has_ended_in_front_of_them()
    {
        await using var evening = await new Evening { Step = 0.1, IsHasty = true }.OpenServer();
        evening.Start().Until(() => evening.IsHome)
            .Change((world, player) => (player.Subscription, player.SubscribedUntil) = ("vip_1", world.Now + 4 * 3600 + 90))
            .Test.Frame(4 * 3600 - 30);
        evening.UntilShown("Shuffle").Pass(90).Press("Shuffle").Pass(4);
        evening.Test.TapAt(evening.Test.Find("Cards").Children[1].WorldBounds.Center);
        Assert.False(evening.UntilShown("Collect").Pass(3).Shows("VIP"));
    }
}
