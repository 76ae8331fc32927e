using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>What can happen while home is on the screen.</summary>
public sealed class HomeTests
{
    [Fact]
    public async Task Chips_that_the_server_takes_are_gone_at_once()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("5,000");
        evening.Backstage.SetBalance("chips", 4500);
        evening.UntilShown("4,500", 5);
    }

    [Fact]
    public async Task A_ticket_makes_the_next_match_free_at_once()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().Start().UntilShown("Entry 1,000 · Win 1,900").Backstage.SetBalance("ticket_3", 1);
        evening.UntilShown("Free entry · Win 1,900", 3);
    }

    [Fact]
    public async Task Players_read_which_rules_the_next_match_has()
    {
        await using var evening = await new Evening().OpenServer();
        // New players are shown the tables of the simplest rules.
        evening.Start().UntilShown("Quick Gin Rummy").OpenTables().Press("Oklahoma").Pass(1).Press("<sprite=0> 100")
            .UntilShown("Got it, play").Pass(1).Press("Got it, play").UntilShown("Oklahoma · Entry 100 · Win 190").Search()
            .Until(() => evening.IsAtTable).Pass(3).OpponentLeaves().UntilShown("Continue").Start().UntilShown("Oklahoma Gin Rummy");
    }

    [Fact]
    public async Task An_offer_is_bought_right_at_home_and_then_gone()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Starter bundle").Pass(1).Press("5 toy dollars")
            .Until(() => evening.Texts.Count(text => text == "5 toy dollars") == 2).Pass(1);
        evening.Test.Tap("5 toy dollars");
        evening.UntilShown("No real money is taken here.").Pass(1).Press("Buy").UntilShown("15,000")
            .Until(() => !evening.Shows("Starter bundle"));
        Assert.Equal(SceneNames.Home, evening.State.currentScene);
        evening.Pass(3).Press("Free chips").UntilShown("Presents");
    }

    [Fact]
    public async Task Offers_go_and_come_on_time_even_if_the_computer_was_asleep()
    {
        const string offer = """ "title": "An offer", "currency": "MOBILE_CUR", "price": 5, "goods": { "gems": 500 } """;
        await using var evening = await new Evening
        {
            Settings = $$"""
                "shop": { "sections": { "SHOP_OFFER": [
                { "id": "today", {{offer}}, "sale": { "every": 7, "days": 1, "from": 0 }, "look": { "name": "starter", "style": "starter" } },
                { "id": "later", {{offer}}, "sale": { "every": 7, "days": 3, "from": 2 }, "look": { "name": "weekend", "style": "weekend" } }] } }
                """,
        }.OpenServer();
        evening.Start().UntilShown("Starter bundle").Pass(1).Press("Shop").UntilAt(SceneNames.Shop)
            .UntilShown("Starter bundle").Test.Frame(4 * 3600);
        evening.Until(() => !evening.Shows("Starter bundle"), 5);
        Assert.False(evening.Shows("Weekend bundle"));
        evening.Test.Frame(24 * 3600);
        evening.UntilShown("Weekend bundle", 5).Press("Home").SkipBonus().Until(() => evening.IsHome).UntilShown("Special offers", 5);
    }

    [Fact]
    public async Task Offers_that_begin_while_the_player_is_in_the_shop_are_not_news()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Shop").Pass(1).Press("Shop").UntilAt(SceneNames.Shop).Pass(1);
        Assert.False(evening.Shows("Weekend bundle"));
        evening.Test.Frame(5 * 3600);
        evening.UntilShown("Weekend bundle").Pass(10);
        Assert.Null(evening.Game!.Resolve<ShopNews>().GetBadge(evening.State));
    }

    [Fact]
    public async Task At_weekends_one_page_leads_to_all_offers()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("5 toy dollars").Quit();
        evening.Sleep(TimeSpan.FromDays(2));
        evening.Start().SkipBonus().UntilShown("Special offers");
        Assert.False(evening.Pass(1).Shows("5 toy dollars"));
        evening.Press("See all").UntilShown("5 toy dollars");
    }

    [Fact]
    public async Task After_a_long_absence_the_game_wants_to_be_restarted()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Backstage.Configuration["special_offer_styles"]!["home"]!["appInBackgroundTimeout"] = 20;
        evening.Start().UntilAt(SceneNames.Boot).Test.Minimise();
        evening.Pass(5).Test.Restore();
        evening.UntilShown("5,000").Test.Minimise();
        evening.Pass(19).Test.Restore();
        Assert.False(evening.Pass(1).Shows("Welcome back"));
        evening.Test.Minimise();
        evening.Pass(22).Test.Restore();
        evening.UntilShown("Welcome back").Pass(1).Press("Quit").Until(() => ((MemoryWindow)evening.Test.Stage.Window).IsClosed);
    }

    [Fact]
    public async Task The_player_is_told_when_the_server_is_lost_and_when_it_is_back()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("5,000");
        await evening.CloseServer();
        evening.Press("Friends").UntilShown("Try again");
        Assert.Contains("You’re offline", evening.Pass(75).Texts);
        await evening.OpenServer();
        evening.Pass(10).Until(() => !evening.Shows("You’re offline"));
        // What couldn't be loaded in the meantime is loaded now.
        evening.Until(() => !evening.Shows("Try again"));
    }

    [Fact]
    public async Task Bars_stay_in_sight_between_the_scenes_that_are_said_to_have_them()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilAt(SceneNames.Home);
        var (scenes, tried) = (evening.Test.Stage.Scenes, 0);
        foreach (var (name, _, kind) in evening.Game!.Resolve<IEnumerable<ScreenEntry>>())
        {
            if (scenes[name] != null) continue;
            var load = scenes.Load(name, held: true);
            evening.Until(() => load.Progress > 0.8f);
            // Popups have none.
            if (load.Scene.Find<SceneFader>(inactiveToo: true) is not { } fader) continue;
            Assert.True(kind.HasFlag(SceneKind.HasBars) == fader.Bars.Count > 1, name);
            tried++;
        }
        Assert.True(tried > 20, $"Only {tried} scenes");
    }
}
