using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class TablesTests
{
    [Fact]
    public async Task Players_who_choose_a_table_when_a_season_ends_see_that_there_are_trophies_to_win_again()
    {
        await using var evening = await new Evening().OpenServer();
        // It ends on Sunday at six.
        evening.Sleep(new(days: 2, hours: 21, minutes: 56, seconds: 0));
        evening.Start().UntilShown("Play").Change((_, player) => player.Trophies["1"] = 50);
        evening.Start().OpenTables().UntilShown("50 / 50").UntilShown("0 / 50", 300);
    }

    [Fact]
    public async Task The_rules_played_last_are_offered_again_even_if_a_new_table_came_before_the_lesson_on_tables()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Change((world, player) =>
        {
            player.Level = 3;
            world.Tables.Announce(player, "4");
        });
        evening.Start().UntilShown("Quick Gin Rummy").Pass(1).Press("Play").UntilShown("Riverboat").Pass(5).Press("Classic").Pass(1)
            .Press("Garden Room").Search().Until(() => evening.IsAtTable).Pass(10).OpponentLeaves().UntilShown("Continue").Pass(1)
            .Press("Continue").UntilAt(SceneNames.Result);
        evening.Start().UntilShown("Classic Gin Rummy");
    }

    [Fact]
    public async Task A_table_is_bought_and_played_at_once()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().Press("<sprite=1> 40").UntilShown("Open this table now, whatever your level. It stays open. Entry is 2,500 chips.")
            .Pass(0.5).Test.Tap("purchaseTablePopup.priceText");
        evening.UntilShown("<sprite=0> 2,500").Pass(3).Press("<sprite=0> 2,500").UntilAt(SceneNames.Matchmaking);
        Assert.Equal(10, evening.State.hardCurrencyBalance);
    }

    [Fact]
    public async Task A_table_that_was_bought_stays_in_view_although_that_of_the_leagues_is_open()
    {
        await using var evening = await OpenOnTuesday();
        evening.Start().OpenTables().UntilShown("League table").Learn()
            .Happen(new RequestTablePurchaseAction([evening.Game!.Resolve<TablesService>().Find("4")!]))
            .UntilShown("Open this table now, whatever your level. It stays open. Entry is 2,500 chips.").Pass(0.5).Test.Tap("purchaseTablePopup.priceText");
        evening.UntilShown("<sprite=0> 2,500").Pass(3).Press("<sprite=0> 2,500").UntilAt(SceneNames.Matchmaking);
    }

    [Fact]
    public async Task The_table_of_the_leagues_is_offered_at_home_only_as_long_as_it_is_open()
    {
        await using var evening = await OpenOnTuesday();
        evening.Start().UntilShown("Play").Change((_, player) => player.Level = 5);
        evening.Start().OpenTables().UntilShown("League table").Learn()
            .Happen(new OpenTableAction(evening.Game!.Resolve<TablesService>().Find("9")!, GameVariant.Quick))
            .UntilAt(SceneNames.Matchmaking).Learn().Test.Tap("Back");
        evening.UntilAt(SceneNames.TableSelection).Pass(1).Press("Home").UntilShown("Entry 1,000 · Win 1,900");
        evening.Sleep(TimeSpan.FromHours(11));
        evening.Pass(5).Press("Items").UntilAt(SceneNames.Inventory).Pass(1).Press("Home").UntilShown("Entry 2,500 · Win 4,750");
    }

    [Fact]
    public async Task The_table_of_the_leagues_appears_at_home_when_it_opens()
    {
        // On Monday at five.
        await using var evening = await OpenAfter(new(days: 3, hours: 20, minutes: 58, seconds: 0));
        evening.Start().UntilShown("Play").UntilShown("League table", 200);
    }

    /// <summary>The table of the leagues is open.</summary>
    static Task<Evening> OpenOnTuesday() => OpenAfter(new(days: 4, hours: 9, minutes: 0, seconds: 0));

    /// <summary>The table of the leagues is for newcomers, too.</summary>
    static Task<Evening> OpenAfter(TimeSpan time)
    {
        var evening = new Evening { Opened = ["leagues"], Settings = """ "leagues": { "table": { "stake": { "level": 1 } } } """ };
        evening.Sleep(time);
        return evening.OpenServer();
    }

    [Fact]
    public async Task A_key_to_all_tables_is_used_when_the_player_sees_them()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play");
        evening.Backstage.SetBalance("tableunlock_100", 1);
        evening.Pass(2).Press("Play").UntilShown("<sprite=0> 100,000");
        Assert.DoesNotContain(evening.Pass(2).Texts, text => text.StartsWith("Level"));
        // And the shop sells tickets for them.
        Assert.NotNull(evening.Game!.Resolve<ShopService>().shopConfig.GetShopItem("ticket_5"));
    }

    [Fact]
    public async Task A_key_that_is_bought_opens_all_tables_at_once()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().Backstage.SetBalance("gems", 2400);
        evening.Pass(1).Happen(new RequestTablePurchaseAction(
                [.. evening.Game!.Resolve<TablesService>().tableList!.Where(table => table.GetPrice() != null)]))
            .UntilShown("Open this table now, whatever your level. It stays open. Entry is 100,000 chips. The tables before it open too: 5 in all. But look in the shop: the key to all tables costs only 2,400 gems.")
            .Pass(1).Happen(new BackButtonAction()).Pass(1).Happen(new RequestShopWithSectionAction("SHOP_TICKETS")).UntilShown("<sprite=1> 2,400").Pass(3)
            .Press("<sprite=1> 2,400").UntilShown("You can sit down as soon as you’ve paid.").Pass(1).Test.Tap("<sprite=1> 2,400");
        evening.UntilShown("Every table is open to you now. Go and play!").Pass(3);
        Assert.All(evening.Game!.Resolve<TablesService>().tableList!, table => Assert.True(table.IsPlayable()));
    }

    [Fact]
    public async Task A_table_that_is_paid_for_opens_wherever_the_player_has_gone_in_the_meantime()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().Press("Riverboat").UntilShown("Open this table now, whatever your level. It stays open. Entry is 2,500 chips.").Pass(0.5);
        evening.Wire.Trouble = ("v4/purchase", TimeSpan.FromMinutes(1));
        evening.Test.Tap("purchaseTablePopup.priceText");
        evening.UntilShown("No answer yet. Carry on, and we’ll keep trying.", 16).Pass(1).Press("Home").UntilAt(SceneNames.Home);
        evening.Pass(20).Wire.Trouble = null;
        evening.Pass(20).Press("Play").UntilShown("<sprite=0> 2,500");
        Assert.Equal(10, evening.State.hardCurrencyBalance);
    }

    [Fact]
    public async Task A_table_that_is_bought_while_the_new_season_loads_stays_open()
    {
        await using var evening = await new Evening { Opened = ["leagues"] }.OpenServer();
        evening.Start().OpenTables().Wire.Trouble = ("leaguesDivisionGlobalRanking", TimeSpan.FromSeconds(8));
        evening.Happen(new LeagueSeasonEndedAction()).Pass(1).Press("Riverboat")
            .UntilShown("Open this table now, whatever your level. It stays open. Entry is 2,500 chips.").Pass(0.5).Test.Tap("purchaseTablePopup.priceText");
        evening.UntilShown("<sprite=0> 2,500", 5).Pass(20);
        Assert.True(evening.Shows("<sprite=0> 2,500"));
    }

    [Fact]
    public async Task A_table_that_opens_late_is_not_offered_again()
    {
        const string Question = "Open this table now, whatever your level. It stays open. Entry is 2,500 chips.";
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().Press("Riverboat").UntilShown(Question).Pass(0.5);
        evening.Wire.Trouble = ("v4/purchase", TimeSpan.FromSeconds(20));
        evening.Test.Tap("purchaseTablePopup.priceText");
        evening.UntilShown("No answer yet. Carry on, and we’ll keep trying.", 16).Pass(1).Press("Riverboat").UntilShown(Question)
            .Until(() => !evening.Shows(Question), 10);
    }

    [Fact]
    public async Task A_link_to_a_table_selects_it()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?goto=table_selection&tableid=2"))
            .Pass(1).Test.Tap("Back");
        evening.Until(() => evening.IsHome).UntilShown("Entry 500 · Win 950", 1);
    }

    [Fact]
    public async Task Home_names_the_fee_of_the_chosen_table_even_if_the_player_leaves_the_list_while_it_moves()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play")
            .Change((_, player) => (player.Level, player.Items["ticket_3"], player.Items["ticket_4"]) = (12, 1, 1));
        evening.Start().OpenTables().Test.Drag(new(270, 700), new(270, 250), 0.08);
        evening.Pass(1).Test.Drag(new(270, 250), new(270, 700), 0.08);
        evening.Pass(0.14).Press("Home").Until(() => evening.IsHome).Pass(1);
        Assert.True(evening.Shows("Entry 100 · Win 190"));
    }

    [Fact]
    public async Task A_ticket_leads_newcomers_to_its_own_table()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome).Backstage.SetBalance("ticket_3", 1);
        evening.Pass(1).Press("Items").UntilAt(SceneNames.Inventory)
            .Happen(new SelectInventoryItemAction(evening.Game!.Resolve<InventoryService>().GetItem("ticket_3")!))
            .UntilShown("Find a table").Pass(1).Press("Find a table").UntilAt(SceneNames.TableSelection)
            .Learn().Press("Garden Room").UntilAt(SceneNames.Matchmaking, 5);
    }

    [Fact]
    public async Task Whoever_has_won_all_trophies_of_a_table_is_told_so_once_in_each_season()
    {
        await using var evening = await new Evening { Opened = ["leagues"] }.OpenServer();
        evening.Start().OpenTables();
        var (world, id) = (evening.Backstage.World, evening.State.userProfile!.serverUserId!);
        for (var season = 0; season < 2; season++)
        {
            evening.Quit();
            evening.Sleep(TimeSpan.FromDays(7 * season));
            world.Transact(() =>
            {
                world.Leagues.CatchUp(world.Players.Find(id)!);
                world.Players.Find(id)!.Trophies["1"] = world.Settings.Tables[0].MaxTrophies;
            });
            SitDown().UntilShown("All trophies won").Pass(1).Press("Play here").UntilAt(SceneNames.Matchmaking).Quit();
            SitDown().UntilAt(SceneNames.Matchmaking);
        }

        Evening SitDown() => evening.ComeBack().Press("Play").UntilShown("Back Porch").Pass(3).Press("<sprite=0> 100");
    }

    [Fact]
    public async Task The_warning_of_a_table_without_trophies_is_due_again_in_the_next_season()
    {
        await using var evening = await new Evening { Opened = ["leagues"] }.OpenServer();
        var (world, leagues) = (evening.Backstage.World, evening.Backstage.World.Settings.Leagues);
        evening.Sleep(TimeSpan.FromSeconds(leagues.EndOf(leagues.SeasonAt(world.Now)) - world.Now - 30));
        evening.Start().Until(() => evening.IsHome).Game!.Resolve<AddTemporaryUserFlagProcess>()
            .Execute([], TemporaryUserFlag.MaxTrophyPopUp).Forget();
        evening.Pass(2);
        Assert.False(evening.State.temporaryUserFlags.maxTrophyPopupActive);
        evening.Until(() => evening.State.temporaryUserFlags.maxTrophyPopupActive);
    }

    [Fact]
    public async Task A_ticket_that_arrives_pays_at_once()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().UntilShown("<sprite=0> 1,000");
        evening.Backstage.SetBalance("ticket_3", 1);
        evening.Until(() => !evening.Shows("<sprite=0> 1,000"), 2);
    }

    [Fact]
    public async Task The_lesson_on_Oklahoma_starts_no_match_and_ends_at_the_list()
    {
        const string Words = "The first card sets the limit for knocking in this round. A seven? Then you need seven points or less. And whoever wins a round gets 5 points more.";
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        evening.Game!.Resolve<OnboardingService>().SetDone(OnboardingFlag.Oklahoma);
        var chips = evening.State.softCurrencyBalance;
        evening.Pass(1).Happen(new OpenTutorialAction()).UntilShown("Oklahoma").Pass(1).Press("Oklahoma")
            .UntilShown(Words).Pass(0.5).Press("Got it").Pass(3);
        Assert.Equal((SceneNames.Tutorial, false, chips),
            (evening.State.currentScene, evening.Shows(Words), evening.State.softCurrencyBalance));
    }

    [Fact]
    public async Task Whoever_repeats_the_lesson_on_tables_keeps_their_own_rules()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables().Press("Classic").Pass(1).Test.Tap("Back");
        evening.Until(() => evening.IsHome).Pass(1).Happen(new OpenTutorialAction()).UntilShown("Tables").Pass(1).Press("Tables").Learn()
            .UntilAt(SceneNames.Tutorial).Pass(1).Test.Tap("Back");
        evening.Until(() => evening.IsHome).Pass(1).Press("Play").Pass(2);
        Assert.Equal((SceneNames.TableSelection, GameVariant.Classic), (evening.State.currentScene, evening.State.selectedGameMode));
    }
}
