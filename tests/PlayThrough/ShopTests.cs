using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>A player in the shop.</summary>
public sealed class ShopTests
{
    /// <summary>Opens a section of the shop by a link.</summary>
    static Evening Enter(Evening evening, string section) =>
        evening.Start().UntilAt(SceneNames.Home).Pass(1).Happen(new RequestShopWithSectionAction(section)).UntilAt(SceneNames.Shop).Pass(3);

    [Fact]
    public async Task Chips_cost_gems_and_one_question()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.SoftCurrency).Press("<sprite=1> 20").UntilShown("2,500 chips").Pass(1);
        Buy("<sprite=1> 20").UntilShown("7,500").UntilShown("30");
        Assert.Single(evening.Requests, line => line.Contains("/shop/v4/purchase"));

        // Players who can't afford something are led to the gems.
        evening.Pass(3).Press("<sprite=1> 50").UntilShown("7,500 chips").Pass(1);
        Buy("<sprite=1> 50").UntilShown("Not enough gems").Pass(1);
        Buy("1 toy dollar").UntilShown("No real money is taken here.").Pass(1).Press("Buy").UntilShown("100");

        Evening Buy(string price)
        {
            evening.Test.Tap(price);
            return evening;
        }
    }

    [Fact]
    public async Task The_plus_beside_chips_and_gems_leads_to_them_from_anywhere_and_from_within_the_shop()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1);
        evening.Test.Tap("GemsSingle");
        evening.UntilAt(SceneNames.Shop).Pass(4);
        AssertAtTop("They buy nearly everything else");
        evening.Test.Tap("ChipsSingle");
        evening.Pass(2);
        AssertAtTop("Your seat at every table");

        void AssertAtTop(string note) => Assert.InRange(evening.PlaceOf(note).Y, 800, 880);
    }

    [Fact]
    public async Task A_link_leads_straight_to_its_section_and_players_are_shown_around_the_next_time()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1);
        var lessons = evening.Game!.Resolve<OnboardingService>();
        var link = new DeeplinkReceivedAction($"com.velloran.cardgame://?goto=shop&section={ShopSection.HardCurrency}");
        // Many people double-click links.
        evening.Happen(link).Pass(0.1).Happen(link).UntilAt(SceneNames.Shop).Pass(1);
        Assert.InRange(evening.PlaceOf("They buy nearly everything else").Y, 800, 880);
        evening.Press("Home").Until(() => evening.IsHome).Pass(1).Happen(new OpenShopDeeplinkAction([])).UntilAt(SceneNames.Shop).Pass(1);
        Assert.True(lessons.IsDue(OnboardingFlag.Shop));
        evening.Press("Home").Until(() => evening.IsHome).Pass(1).Press("Shop").Until(() => !lessons.IsDue(OnboardingFlag.Shop));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public async Task A_subscription_that_ends_while_the_player_buys_something_is_offered_again_afterwards(bool isBought)
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        evening.Change((world, player) => (player.Subscription, player.SubscribedUntil) = ("vip_7", world.Now + 30));
        Enter(evening, ShopSection.SoftCurrency).Press("<sprite=1> 20").UntilShown("2,500 chips").Pass(30);
        Assert.False(evening.Shows("Stay a VIP?"));
        if (isBought) evening.Test.Tap("<sprite=1> 20");
        else evening.Happen(new BackButtonAction());
        evening.UntilShown("Stay a VIP?", 10);
    }

    [Fact]
    public async Task Nobody_has_to_wait_for_the_server_to_say_no_to_another_week_of_VIP()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        evening.Change((world, player) => (player.Subscription, player.SubscribedUntil) = ("vip_7", world.Now + 30));
        evening.Start().UntilShown("Play").Wire.Trouble = ("availableSubscriptions", TimeSpan.FromSeconds(12));
        evening.UntilShown("Stay a VIP?", 60).Pass(1).Happen(new BackButtonAction()).Pass(1);
        Assert.False(evening.Shows("Stay a VIP?"));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public async Task A_catalogue_that_comes_during_a_purchase_is_shown_afterwards(bool isBought)
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.SoftCurrency).Press("<sprite=1> 20").UntilShown("2,500 chips").Pass(1);
        if (isBought) evening.Press("<sprite=1> 20").Until(() => evening.Test.Stage.Scenes.Named("Sparks") != null);
        evening.Test.Stage.Post(() => evening.Game!.Resolve<ShopService>().RequestStoreProducts([]).Forget());
        if (!isBought) evening.Pass(1).Happen(new BackButtonAction());
        evening.Pass(3);
        Assert.False(evening.Shows("Your seat at every table"));
    }

    /// <param name="every">If it is sold each day, there is nothing new, but the old sale is over, and another one begins.</param>
    /// <param name="hours">Until that midnight. At the first one, the weekend's offers begin.</param>
    [Theory]
    [InlineData(7, 4), InlineData(1, 28)]
    public async Task What_goes_on_sale_at_midnight_is_there_after_a_purchase_that_was_begun_before(int every, int hours)
    {
        await using var evening = await new Evening
        {
            Settings = $$"""
                "shop": { "sections": { "SHOP_CARDBACKS": [
                { "id": "koi", "price": 20, "limit": 1, "goods": { "cardback_koi": 1 }, "look": {} },
                { "id": "tomorrow", "price": 25, "goods": { "cardback_lotus": 1 }, "sale": { "every": {{every}}, "days": 1, "from": 1 }, "look": {} }] } }
                """,
        }.OpenServer();
        Enter(evening, ShopSection.CardBacks).Test.Frame(hours * 3600 - 40);
        evening.Pass(3).Press("<sprite=1> 20").UntilShown("A new back for your cards, at every table.").Pass(45).Test.Tap("<sprite=1> 20");
        evening.Until(() => evening.State.chosenShopItem == null).UntilShown("<sprite=1> 25", 5).Pass(3).Press("<sprite=1> 25")
            .UntilShown("A new back for your cards, at every table.", 5);
    }

    [Fact]
    public async Task A_card_back_that_the_player_has_won_is_no_longer_on_sale()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilAt(SceneNames.Home).Pass(1);
        var shop = evening.Game!.Resolve<ShopService>();
        Assert.NotNull(shop.shopConfig.GetVisibleShopItem("cardback_koi"));
        evening.Backstage.SetBalance("cardback_koi", 1);
        evening.Until(() => shop.shopConfig.GetVisibleShopItem("cardback_koi") == null);
    }

    [Fact]
    public async Task Players_who_tap_again_because_no_answer_came_pay_once_and_get_it_when_the_connection_is_back()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.SoftCurrency).Backstage.SetBalance("gems", 20);
        evening.Pass(1).Press("<sprite=1> 20").UntilShown("2,500 chips").Pass(1);
        // All requests arrive, and no answer comes back.
        evening.Wire.Trouble = ("", null);
        evening.Test.Tap("<sprite=1> 20");
        evening.UntilShown("No answer yet. Carry on, and we’ll keep trying.").Pass(1).Press("<sprite=1> 20").UntilShown("2,500 chips")
            .Pass(1).Test.Tap("<sprite=1> 20");
        evening.Pass(5).Wire.Trouble = null;
        evening.Pass(15);
        Assert.Equal((7500, 0, false),
            (evening.State.softCurrencyBalance, evening.State.hardCurrencyBalance, evening.Shows("Not enough gems")));
    }

    [Fact]
    public async Task A_present_that_comes_late_does_not_let_the_player_buy_two_things_at_once()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        Enter(evening, "SHOP_FREE").Wire.Trouble = ("claimActivityBonusOfType", TimeSpan.FromSeconds(25));
        evening.Press("Take it").UntilShown("No answer yet. Carry on, and we’ll keep trying.")
            .Happen(new RequestShopWithSectionAction(ShopSection.Offer)).Pass(3);
        evening.Wire.Trouble = ("/shop/v4/purchase", TimeSpan.FromSeconds(14));
        evening.Press("<sprite=1> 40").Pass(11);
        var shop = evening.Test.Stage.Scenes[SceneNames.Shop]!.Find<Context>()!.Container!.Resolve<ShopView>();
        Assert.Equal((true, true), (evening.State.chosenShopItem != null, shop.IsHeld));
        evening.UntilShown("Yours");
    }

    [Theory]
    [InlineData("")]
    [InlineData(""" "useName": "true", "name": "chest", "isVip": "true" """)]
    public async Task Nothing_on_a_tile_overlaps(string look)
    {
        await using var evening = await new Evening
        {
            Settings = $$"""
                "shop": { "sections": { "SHOP_CHIPS": [{ "id": "chips_1", "price": 20, "goods": { "chips": 2500 }, "sale": { "every": 7, "days": 7, "from": 0 },
                    "look": { "iconId": "ShopChips6.png", "percentFree": "20", "promotionTag": "popular", {{look}} } }] } }
                """,
        }.OpenServer();
        Enter(evening, ShopSection.SoftCurrency).UntilShown("Popular");
        var tile = evening.Test.Stage.Scenes[SceneNames.Shop]!.Roots
            .SelectMany(root => root.All<ShopTile>(inactiveToo: false)).Single(tile => tile.Model?.id == "chips_1");
        var parts = tile.Object.Child("Face")!.Children.Where(part => part.IsActive && part.Get<Label>()?.Text != "").ToArray();
        Assert.True(parts.Length >= 6);
        foreach (var (i, part) in parts.Index())
            foreach (var other in parts[..i])
                Assert.False(part.WorldBounds.Overlaps(other.WorldBounds), $"{part.Name} lies on {other.Name}");
    }

    [Fact]
    public async Task An_offer_has_its_own_price_sign_and_is_sold_even_if_its_panel_is_newer_than_the_game()
    {
        await using var evening = await new Evening().OpenServer();
        var looks = evening.Backstage.Configuration["special_offer_styles"]!;
        looks["styles"]![0]!["priceIconUrl"] = "Ticket3.png";
        looks["shop"]!["offerStyles"]!["offers"]![0]!["template"] = "OfferOfNextYear";
        evening.Start().Until(() => evening.IsHome).Pass(1).Happen(new OpenMultiOfferPopupDeeplinkAction())
            .UntilShown("Special offers").Pass(1).Press("<sprite=Ticket3.png> 5 toy dollars").UntilShown("No real money is taken here.");
    }

    [Fact]
    public async Task A_link_to_the_best_offers_says_so_when_there_are_none()
    {
        await using var evening = await new Evening { Settings = """ "shop": { "sections": { "SHOP_OFFER": [] } } """ }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?open=multioffercrm"))
            .UntilShown("No offers here today. Look in again soon!", 5);
    }

    [Fact]
    public async Task A_bought_box_is_opened_at_once()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, "SHOP_CHESTS").Press("Rare box")
            .UntilShown("1,000 to 3,000 chips, 3 to 8 gems, boosters, and maybe a card back, frame or face.")
                .Pass(1).Test.Tap("<sprite=1> 40");
        evening.UntilShown("Click to open").Pass(1);
        // Or the question would be there again once the box is gone.
        Assert.False(evening.Game!.Resolve<IPopupService>().IsVisible(PopupNames.Shop));
        evening.Press("Click to open").UntilShown("Collect").Pass(1).Press("Collect").Until(() => !evening.Shows("Collect"));
        Assert.True(evening.State.softCurrencyBalance >= 6000);
        // The box is gone, and doesn't hold up any others, even if the news that the player has it comes only now.
        evening.Happen(new InventoryBalanceUpdateAction("box_rare", 0, 1, "box")).Pass(1);
        Assert.DoesNotContain(evening.Game!.Resolve<InventoryService>().GetPendingSuitcases(), box => box.name == "box_rare");
    }

    [Fact]
    public async Task A_box_that_only_a_link_offers_is_opened_at_once_in_the_shop_too()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, "SHOP_CHESTS")
            .Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?open=offer&section=LETTERS&name=leo"))
            .UntilShown("<sprite=1> 35").Pass(1).Press("<sprite=1> 35").UntilShown("Click to open", 10);
    }

    [Fact]
    public async Task Chips_that_only_a_link_offers_are_counted_as_they_arrive_in_the_shop_too()
    {
        await using var evening = await new Evening
        {
            Settings = """
                "shop": { "sections": { "LETTERS": [
                { "id": "letter_chips", "price": 35, "goods": { "chips": 1000 }, "look": { "displayInShop": "false", "name": "leo" } }] } }
                """,
        }.OpenServer();
        Enter(evening, ShopSection.SoftCurrency)
            .Happen(new DeeplinkReceivedAction("com.velloran.cardgame://?open=offer&section=LETTERS&name=leo"))
            .UntilShown("<sprite=1> 35").Pass(1).Press("<sprite=1> 35");
        var popup = evening.Test.Stage.Scenes[PopupNames.Shop]!.Canvas;
        evening.Until(() => popup.Named("Sparks") != null);
        Assert.Equal(5000, popup.All<Counter>().First().Shown);
        evening.UntilShown("All yours!").Pass(1);
        Assert.Equal(6000, popup.All<Counter>().First().Shown);
        evening.Test.Tap("Close");
        evening.Until(() => !evening.Shows("All yours!"), 5);
    }

    [Fact]
    public async Task A_free_box_is_there_every_day_and_stays_if_it_cannot_be_opened()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        Enter(evening, "SHOP_FREE").Backstage.Fail(new("claimActivityBonusOfType") { Status = 400 });
        evening.Press("Free box").UntilShown("Click to open").UntilShown("This box can’t be opened right now").Pass(3);
        Open();
        Assert.InRange(evening.State.softCurrencyBalance, 5100, 5250);
        // Today there is no other, but what can be in it can still be read, and when the next one comes.
        Assert.Contains(evening.Texts, text => text.Contains("19h"));
        Assert.False(evening.Press("Free box").Pass(2).Shows("Click to open"));
        var tile = evening.Test.Stage.Scenes[SceneNames.Shop]!.Canvas.All<ShopTile>().First(tile => tile.Model?.bonus?.Box != null);
        evening.Test.TapAt(tile.Object.Named("Info")!.WorldBounds.Center);
        evening.Until(() => evening.Game!.Resolve<IPopupService>().IsVisible(PopupNames.BoxInfo), 2).Pass(1).Happen(new BackButtonAction());
        evening.Sleep(TimeSpan.FromHours(20));
        evening.Pass(5);
        Open();
        Assert.InRange(evening.State.softCurrencyBalance, 5200, 5500);

        void Open() => evening.Press("Free box").UntilShown("Click to open").Pass(1).Press("Click to open").UntilShown("Collect").Pass(1)
            .Press("Collect").Until(() => !evening.Shows("Collect")).Pass(1);
    }

    [Fact]
    public async Task A_present_that_the_settings_have_set_to_0_is_not_in_the_shop_and_keeps_nobody_there_who_still_sees_it()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, "SHOP_FREE").Change((world, _) => world.Settings.Bonuses[ActivityBonusTypes.Common].Goods["chips"] = 0);
        evening.Test.TapAt(Find()!.Object.WorldBounds.Center);
        evening.UntilShown("Not yet. Try again in a moment.", 5).Press("Items").UntilAt(SceneNames.Inventory, 5);
        Enter(evening, "SHOP_FREE");
        Assert.Null(Find());

        ShopTile? Find() => evening.Test.Stage.Scenes[SceneNames.Shop]!.Canvas.All<ShopTile>()
            .FirstOrDefault(tile => tile.Model?.id == ActivityBonusTypes.Common);
    }

    [Fact]
    public async Task A_late_free_box_is_shown_once_even_if_the_player_has_asked_for_it_again()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        Enter(evening, "SHOP_FREE").Wire.Trouble = ("claimActivityBonusOfType", null);
        evening.Press("Free box").UntilShown("Click to open").Until(() => !evening.Shows("Click to open"), 20).Pass(1)
            .Press("Free box").UntilShown("Click to open").Pass(1).Wire.Trouble = null;
        evening.Press("Click to open").UntilShown("Collect", 20).Pass(1).Press("Collect").Until(() => !evening.Shows("Collect")).Pass(3);
        Assert.False(evening.Shows("Click to open"));
    }

    [Fact]
    public async Task The_shop_keeps_up_with_the_players_level_whatever_else_they_have_looked_at()
    {
        await using var evening = await new Evening
        {
            Opened = ["leagues"], Seed = 1, Step = 1 / 20.0, Settings = """ "richerBoxes": { "7": 10 } """,
        }.OpenServer();
        evening.Start().UntilShown("Play").Change((world, player) => (player.Level, player.Experience) = (6, world.Settings.StepOf(6) - 1));
        evening.Start().UntilShown("Play").Pass(1).Game!.Resolve<OnboardingService>().SetDone(OnboardingFlag.League);
        evening.Happen(new OpenLeaguesSceneAction(openInfo: true))
            .Until(() => evening.Game!.Resolve<IPopupService>().IsVisible(PopupNames.LeagueInfo)).Pass(1)
            .Happen(new DivisionInfoRequestedAction("10", 100)).UntilShown("20,000 to 80,000 chips").Pass(1);
        AssertBox("1,000 to 3,000");
        Assert.False(IsTicketSold());

        // The next level makes boxes richer and opens a table, also for players who don't see the result.
        new TablePlayer(evening, new(1)).SitDown(GameVariant.Classic).PlayFirstRound();
        evening.Pass(1).Happen(new BackButtonAction()).UntilShown("Leave").Pass(1).Press("Leave").Until(() => !evening.IsAtTable);
        AssertBox("1,100 to 3,300");
        Assert.True(IsTicketSold());

        bool IsTicketSold() => evening.Happen(new BackButtonAction()).Happen(new RequestShopWithSectionAction("SHOP_TICKETS")).Pass(2)
            .Shows("Night Train ticket");

        void AssertBox(string chips)
        {
            evening.Game!.Resolve<IPopupService>().CloseAll();
            evening.Pass(1).Happen(new RequestShopWithSectionAction("SHOP_CHESTS")).UntilShown("Rare box").Pass(3).Press("Rare box")
                .UntilShown($"{chips} chips, 3 to 8 gems, boosters, and maybe a card back, frame or face.", 5);
        }
    }

    [Fact]
    public async Task Things_that_arrive_from_elsewhere_while_the_shop_is_open_are_not_sold_again()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.CardBacks).UntilShown("Koi pond");
        evening.Backstage.SetBalance("cardback_koi", 1);
        evening.Until(() => !evening.Shows("Koi pond"));
    }

    [Fact]
    public async Task A_bundle_is_not_sold_to_players_who_have_just_bought_a_part_of_it()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.CardBacks).Backstage.SetBalance("gems", 250);
        evening.Until(() => evening.State.hardCurrencyBalance == 250).Press("<sprite=1> 250").Pass(1.5).Test.Tap("<sprite=1> 250");
        evening.UntilShown("Yours").Pass(3).Happen(new RequestShopWithSectionAction(ShopSection.Offer)).Pass(3).Press("5 toy dollars").Pass(2);
        Assert.False(evening.Shows("No real money is taken here."));
    }

    [Fact]
    public async Task Everything_that_players_can_get_has_its_texts()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilAt(SceneNames.Home);
        var (texts, shop, inventory) = (evening.Game!.Resolve<LocalizationService>(), evening.Game!.Resolve<ShopService>(),
            evening.Game!.Resolve<InventoryService>());
        var sold = shop.shopConfig.Items.Where(item => item.displayInShop).ToLookup(item => item.isShopOffer);
        var shown = new InventoryContent(inventory, shop).Tabs(evening.State).SelectMany(tab => tab.cells).ToArray();
        var items = shown.OfType<ItemCell>().Select(cell => cell.item).ToArray();
        string[] keys =
        [
            .. sold[false].Select(item => item.shopSection)
                .SelectMany(section => new[] { $"shop.sectionName.{section}", $"shop.sectionNote.{section}" }),
            .. items.Select(item => $"inventory.tile.name.{item.name}"),
        ];
        Assert.True(sold[true].Any() && sold[false].Any() && items.Length > 40);
        Assert.All(keys, key => Assert.True(texts.HasContent(key), key));
        Assert.All(items, item => Assert.True(
            new[] { item.name, item.type }.Any(about => texts.HasContent($"inventory.selectItemPopup.description.{about}")), item.name));
        Assert.All(sold[true], offer =>
        {
            texts.Describe(offer);
            Assert.True(texts.Say("shop.offer.title") != "", offer.name);
        });
        Assert.All(shown.OfType<CategoryCell>(), cell =>
        {
            texts.Describe(cell);
            Assert.True(texts.Say("inventory.category.name") != "", cell.category);
        });
        Assert.Empty(
            from item in sold.SelectMany(items => items)
            where item.shopSection != ShopSection.Subscription
            from good in item.shopGoods
            where texts.Describe(good.itemName, good.amount) == ""
            select good.itemName);
    }

    [Fact]
    public async Task Players_who_change_their_mind_may_choose_again()
    {
        await using var evening = await new Evening { IsForTesters = true }.OpenServer();
        evening.Start().ChooseWorld().UntilAt(SceneNames.Home);
        Enter(evening, ShopSection.HardCurrency).Press("1 toy dollar").UntilShown("Buy").Pass(1).Press("Cancel").Pass(1);
        evening.Press("3 toy dollars").UntilShown("220 gems").Pass(1).Press("Let it fail").UntilShown("That didn’t work").Pass(1)
            .Press("OK").Pass(1);
        evening.Press("1 toy dollar").UntilShown("70 gems").Pass(1).Press("Buy").UntilShown("120");
    }

    [Fact]
    public async Task A_link_that_takes_players_away_from_the_question_does_not_keep_them_in_the_shop_later()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.SoftCurrency).Press("<sprite=1> 20").UntilShown("2,500 chips").Happen(new GotoSocialDeeplinkAction())
            .UntilAt(SceneNames.Social).Pass(1).Press("Shop").UntilAt(SceneNames.Shop).Pass(1).Test.PressKey(Key.Escape);
        evening.UntilAt(SceneNames.Social, 5);
    }

    [Fact]
    public async Task Purchases_paid_for_while_the_server_was_away_are_there_after_a_restart()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.HardCurrency).Press("1 toy dollar").UntilShown("Buy").Pass(1);
        evening.Backstage.Fail(new("/social/rest/gin/store/purchase") { Times = 100, Status = 503 });
        evening.Press("Buy").UntilShown("No answer yet. Carry on, and we’ll keep trying.");
        evening.Quit();
        evening.Backstage.Heal();
        evening.Start().UntilShown("120").Quit();
        evening.Start().UntilShown("5,000");
        Assert.True(evening.Pass(5).Shows("120"));
    }

    /// <param name="isKilled">The program ends between payment and booking.</param>
    [Theory]
    [InlineData(false), InlineData(true)]
    public async Task Players_who_have_paid_for_VIP_get_it_however_late_and_are_not_asked_to_pay_again(bool isKilled)
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilAt(SceneNames.Home).Pass(1);
        evening.Backstage.Fail(new("/social/rest/gin/store/purchase") { Times = 100, Status = 503 });
        evening.Happen(new StartSubscriptionPurchaseAction("vip_7", isRenewal: false)).UntilShown("Become a VIP").Pass(1).Press("3 toy dollars");
        evening.UntilShown("No real money is taken here.").Pass(1).Press("Buy")
            .UntilShown("No answer yet. Carry on, and we’ll keep trying.").Pass(1);
        if (isKilled) evening.Quit();
        else evening.Happen(new StartSubscriptionPurchaseAction("vip_7", isRenewal: false)).UntilShown("Become a VIP");
        evening.Backstage.Heal();
        if (isKilled) evening.Start().UntilAt(SceneNames.Home);
        evening.Pass(15);
        Assert.False(evening.Shows("Become a VIP"));
        var vip = evening.Game!.Resolve<SubscriptionService>();
        Assert.Equal(("vip_7", false), (vip.Active?.config?.id, vip.Get("vip_30")!.isPurchasable));
    }

    [Theory]
    [InlineData("Special offers"), InlineData("Starter bundle")]
    public async Task Whoever_asks_again_for_an_offer_that_is_paid_for_does_not_pay_twice(string popup)
    {
        const string Store = "No real money is taken here.";
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1);
        Ask().Press("5 toy dollars").UntilShown(Store).Pass(1).Wire.Silent = "store/purchase";
        evening.Press("Buy").UntilShown("No answer yet. Carry on, and we’ll keep trying.").Pass(1);
        // The server is told at last, and the game waits for the new catalogue before it shows what has come.
        Ask().Wire.Trouble = ("shop", TimeSpan.FromMinutes(1));
        evening.Wire.Silent = null;
        evening.Until(() => evening.State.softCurrencyBalance == 15_000, 20).Press("5 toy dollars").Pass(1);
        Assert.False(evening.Shows(Store));
        evening.Until(() => !evening.Game!.Resolve<IPopupService>().IsAnyVisible, 10);

        Evening Ask() => evening.Happen(popup == "Special offers" ? new OpenMultiOfferPopupDeeplinkAction()
            : new OfferItemClickedAction(evening.Game!.Resolve<ShopService>().shopConfig.GetShopItem("offer_starter")!))
            .UntilShown(popup).Pass(1);
    }

    [Fact]
    public async Task An_offer_that_was_bought_on_another_device_is_not_sold_here_again()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1).Happen(new OpenMultiOfferPopupDeeplinkAction()).UntilShown("Special offers");
        var (world, id) = (evening.Backstage.World, evening.State.userProfile!.serverUserId!);
        world.Transact(() => world.Shop.Sell(
            world.Players.Find(id)!, world.Settings.Shop.Products.First(offer => offer.Id == "offer_starter")));
        Assert.False(evening.Pass(3).Press("5 toy dollars").Pass(1).Shows("No real money is taken here."));
    }

    /// <summary>On Monday a new fortnight begins for the week of gems.</summary>
    [Fact]
    public async Task An_offer_that_is_on_sale_again_at_once_can_be_bought_by_players_who_are_looking_at_it()
    {
        await using var evening = await new Evening { Step = 0.1, IsHasty = true }.OpenServer();
        evening.Start().UntilShown("Play").Quit();
        evening.Sleep(new(3, 3, 59, 0));
        evening.ComeBack().Happen(new OpenMultiOfferPopupDeeplinkAction()).UntilShown("Special offers").Pass(90).Press("2 toy dollars")
            .UntilShown("No real money is taken here.", 2);
    }

    [Fact]
    public async Task Nobody_waits_long_for_VIP_that_is_paid_for()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, "SHOP_VIP_DAY").Backstage.SetBalance("gems", 80);
        evening.Until(() => evening.State.hardCurrencyBalance == 80).Press("<sprite=1> 80").UntilShown("Become a VIP").Pass(1)
            .Press("<sprite=1> 80").Until(() => !evening.Game!.Resolve<IPopupService>().IsAnyVisible, 1).UntilShown("You’re a VIP", 1);
        // It has a time in place of a price.
        Assert.Equal(["VIP for a day", "You’re a VIP", "<sprite=16> 23h 59m", "7 days"],
            evening.Pass(1).Texts.SkipWhile(text => text != "VIP for a day").Take(4));
    }

    [Fact]
    public async Task An_offer_that_is_gone_does_not_move_what_the_player_looks_at()
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.Offer).Press("<sprite=1> 40").UntilShown("Your chips wait for you at home, day by day.")
            .UntilShown("Yours").Pass(3)
            .Happen(new RequestShopWithSectionAction(ShopSection.Subscription)).Pass(3);
        var before = evening.PlaceOf("7 days");
        evening.Press("8 toy dollars").UntilShown("Become a VIP").Pass(1).Press("8 toy dollars");
        evening.UntilShown("No real money is taken here.").Pass(1).Press("Buy").UntilShown("You’re a VIP").Pass(3);
        Assert.Equal(before.Y, evening.PlaceOf("7 days").Y, 1f);
    }

    [Fact]
    public async Task Prices_that_come_later_reach_the_open_shop()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Backstage.Fail(new("/social/rest/gin/store/products") { Times = 100, Status = 503 });
        Enter(evening, ShopSection.HardCurrency).UntilShown("No price").Pass(10).Backstage.Heal();
        evening.UntilShown("1 toy dollar");
    }

    [Fact]
    public async Task Without_the_store_the_game_starts_and_the_shop_has_no_prices()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Backstage.Fail(new("/social/rest/gin/store/products") { Times = 100, Status = 503 });
        Enter(evening, ShopSection.HardCurrency).UntilShown("No price");
    }

    /// <summary>A player who has too few chips for a table taps it, and is offered some.</summary>
    static Evening LackChips(Evening evening, long gems = 50)
    {
        evening.Start().UntilAt(SceneNames.Home);
        evening.Backstage.SetBalance("chips", 90);
        evening.Backstage.SetBalance("gems", gems);
        evening.UntilShown("90").Pass(1).Press("Play").UntilAt(SceneNames.TableSelection).Pass(2);
        while (evening.Shows("Go on")) evening.Press("Go on").Pass(1);
        return evening.Press("Back Porch").UntilShown("You need 10 more for this table.").Pass(1);
    }

    [Theory]
    [InlineData(50), InlineData(0)]
    public async Task Players_who_lack_chips_for_a_table_can_buy_them_and_sit_down(long gems)
    {
        await using var evening = await new Evening().OpenServer();
        LackChips(evening, gems);
        if (gems == 0)
        {
            Assert.True(evening.Shows("With these gems, you can buy enough chips."));
            evening.Test.Tap("1 toy dollar");
            evening.UntilShown("No real money is taken here.").Pass(1).Press("Buy").UntilShown("<sprite=1> 20").Pass(1);
        }
        evening.Wire.Trouble = ("/shop/v4/purchase", TimeSpan.FromSeconds(2));
        evening.Test.Tap("<sprite=1> 20");
        // By now, the shop would lead away from the table that the player is paying for.
        evening.Pass(0.5).Press("See all chips").Pass(1);
        Assert.Equal(SceneNames.TableSelection, evening.State.currentScene);
        evening.UntilAt(SceneNames.Matchmaking);
    }

    [Fact]
    public async Task Offers_from_a_link_do_not_follow_players_to_the_table_that_they_are_buying_chips_for()
    {
        await using var evening = await new Evening().OpenServer();
        LackChips(evening).Happen(new OpenMultiOfferPopupDeeplinkAction()).Pass(1).Test.Tap("<sprite=1> 20");
        Assert.False(evening.UntilAt(SceneNames.Matchmaking).Pass(3).Shows("Special offers"));
        evening.Happen(new BackButtonAction()).UntilShown("Special offers");
    }

    [Theory]
    [InlineData(300, "<sprite=1> 300"), InlineData(250, "1 toy dollar")]
    public async Task Money_is_asked_only_of_players_whose_gems_do_not_buy_enough_chips(long gems, string price)
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilAt(SceneNames.Home);
        evening.Backstage.SetBalance("chips", 0);
        evening.Backstage.SetBalance("gems", gems);
        evening.Until(() => evening.State.hardCurrencyBalance == gems).Happen(new OutOfFundsAction(50_000, "table"))
            .UntilShown("You need 50,000 more for this table.").Pass(1);
        Assert.True(evening.Shows("See all chips"));
        evening.Test.Tap(price);
        if (gems == 300) evening.Until(() => (evening.State.softCurrencyBalance, evening.State.hardCurrencyBalance) == (60_000, 0));
        else evening.UntilShown("No real money is taken here.").Pass(1).Press("Buy").UntilShown("<sprite=1> 300");
    }

    [Theory]
    [InlineData("Become a VIP", 1), InlineData("Special offers", 0), InlineData("Not enough gems", 0)]
    public async Task Leaving_an_offer_is_not_reported_as_an_error_of_what_was_bought_before(string offer, int errors)
    {
        await using var evening = await new Evening().OpenServer();
        Enter(evening, ShopSection.SoftCurrency).Press("<sprite=1> 20").UntilShown("2,500 chips").Pass(1).Test.Tap("<sprite=1> 20");
        evening.UntilShown("7,500").Pass(3)
            .Happen(offer switch
            {
                "Become a VIP" => new StartSubscriptionPurchaseAction("vip_7", isRenewal: false),
                "Special offers" => new OpenMultiOfferPopupDeeplinkAction(),
                _ => new OutOfFundsAction(500, "") { currency = CurrencyType.Gems },
            })
            .UntilShown(offer).Pass(1).Happen(new BackButtonAction()).Pass(20);
        // The chips cost gems, and the subscription costs money.
        Assert.Equal((errors, 0), (Count("Payment_Error"), Count("Purchase_Error")));

        int Count(string told) => evening.Requests.Count(line => line.Contains(told));
    }

    [Fact]
    public async Task Whoever_lacks_gems_for_chips_has_cancelled_a_purchase_and_whoever_lacks_chips_for_a_club_has_not()
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0 }.OpenServer();
        Enter(evening, ShopSection.SoftCurrency).Press("<sprite=1> 120").UntilShown("20,000 chips").Pass(1).Test.Tap("<sprite=1> 120");
        evening.UntilShown("Not enough gems").Pass(1).Happen(new BackButtonAction()).Pass(20).Backstage.SetBalance("chips", 700);
        Assert.Equal(1, CountCancelled());
        evening.Press("Clubs").UntilShown("Start a club").Pass(1).Press("Start a club").UntilShown("Start it for <sprite=0> 5,000").Pass(1);
        var name = evening.Test.Stage.Scenes[PopupNames.CreateClub]!.Roots.SelectMany(root => root.All<Engine.TextField>()).First();
        evening.Test.TapAt(name.Object.WorldBounds.Center).Type("Good Cats");
        evening.Press("Start it for <sprite=0> 5,000").UntilShown("Not enough chips").Pass(1).Happen(new BackButtonAction()).Pass(20);
        Assert.Equal((false, 1), (evening.Shows("Not enough chips"), CountCancelled()));

        int CountCancelled() => string.Join(' ', evening.Requests).Split("Purchase_Error").Length - 1;
    }

    [Fact]
    public async Task Chips_stay_on_offer_when_the_player_is_asked_about_a_subscription_that_ends_meanwhile()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilAt(SceneNames.Home);
        evening.Backstage.SetBalance("chips", 90);
        MakeVip(evening, 30);
        evening.UntilShown("90").Pass(1).Press("Play").UntilAt(SceneNames.TableSelection).Pass(2);
        while (evening.Shows("Go on")) evening.Press("Go on").Pass(1);
        evening.Press("Back Porch").UntilShown("You need 10 more for this table.").UntilShown("Stay a VIP?").Pass(5)
            .Happen(new BackButtonAction()).Pass(1);
        Assert.Equal((false, true), (evening.Shows("Stay a VIP?"), evening.Shows("You need 10 more for this table.")));
        evening.Test.Tap("<sprite=1> 20");
        evening.UntilAt(SceneNames.Matchmaking);
    }

    /// <param name="seconds">How long the answer to the first payment takes. After 15 seconds nobody waits for it.</param>
    [Theory]
    [InlineData(8), InlineData(20)]
    public async Task Whoever_is_asked_to_pay_is_asked_nothing_else_until_that_is_answered_and_gets_all_they_pay_for(int seconds)
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Starter bundle").Pass(1).Press("5 toy dollars")
            .Until(() => evening.Texts.Count(text => text == "5 toy dollars") == 2).Pass(1).Test.Tap("5 toy dollars");
        evening.UntilShown("No real money is taken here.").Happen(new StartSubscriptionPurchaseAction("vip_7", isRenewal: true))
            .Happen(new OpenMultiOfferPopupDeeplinkAction()).Pass(2);
        Assert.False(evening.Shows("Stay a VIP?") || evening.Shows("Special offers"));
        evening.Wire.Trouble = ("/store/purchase", TimeSpan.FromSeconds(seconds));
        evening.Press("Buy").UntilShown("Stay a VIP?").Pass(2).Press("3 toy dollars").UntilShown("VIP for a week").Pass(1);
        Assert.Equal((15_000, true), (evening.State.softCurrencyBalance, evening.Shows("Stay a VIP?")));
        evening.Wire.Trouble = null;
        evening.Press("Buy").Until(() => evening.Game!.Resolve<SubscriptionService>().Active != null).UntilShown("Special offers");
    }

    [Fact]
    public async Task Whoever_goes_elsewhere_while_they_buy_chips_for_a_table_stays_there_and_pays_no_entry()
    {
        await using var evening = await new Evening().OpenServer();
        LackChips(evening).Wire.Trouble = ("/shop/v4/purchase", TimeSpan.FromSeconds(3));
        evening.Test.Tap("<sprite=1> 20");
        evening.Pass(0.3).Happen(new GotoSocialDeeplinkAction()).Until(() => evening.State.softCurrencyBalance > 90).Pass(10);
        Assert.Equal((SceneNames.Social, 2590), (evening.State.currentScene, evening.State.softCurrencyBalance));
    }

    [Fact]
    public async Task Invitations_wait_until_the_last_question_about_a_purchase_is_answered()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Starter bundle").Pass(1).Press("5 toy dollars")
            .Until(() => evening.Texts.Count(text => text == "5 toy dollars") == 2).Pass(1)
            .Happen(new StartSubscriptionPurchaseAction("vip_7", isRenewal: true)).UntilShown("Stay a VIP?").Pass(3)
            .Happen(new BackButtonAction()).Until(() => !evening.Shows("Stay a VIP?"));
        Invite(evening);
        Assert.False(evening.Pass(3).Shows("wants to play a quick round"));
        evening.Happen(new BackButtonAction()).UntilShown("wants to play a quick round", 5);
    }

    static void Invite(Evening evening) => evening.Change((world, player) =>
    {
        var friend = world.Computers.All[0];
        player.Friends.Add(friend.Id);
        friend.Friends.Add(player.Id);
        world.Lobby.Challenge(friend, player, "quick");
    });

    [Theory]
    [InlineData(true), InlineData(false)]
    public async Task News_of_an_earlier_purchase_does_not_cover_the_card_table(bool comesDuringSearch)
    {
        await using var evening = await new Evening { Seed = 3, Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = new TablePlayer(evening, new(3));
        if (comesDuringSearch)
            evening.ChooseTable().Search().Until(() => evening.State.isSearching);
        else player.SitDown(GameVariant.Quick);
        evening.Happen(new HardCurrencyPurchaseErrorAction("Refused", PurchaseErrorSource.ServerError) { productId = "gems_1" });
        if (comesDuringSearch) player.TakeSeat();
        evening.Until(() => player.IsAsked).Pass(3);
        Assert.False(evening.Shows("That didn’t work"));
        evening.Happen(new BackButtonAction()).UntilShown("Leave").Pass(1).Press("Leave").UntilShown("That didn’t work");
        Assert.False(evening.IsAtTable);
    }

    [Fact]
    public async Task Some_things_cost_tickets_and_whoever_has_none_can_buy_one()
    {
        await using var evening = await new Evening
        {
            Settings = """
                "shop": { "sections": { "SHOP_CHIPS": [{ "id": "chips_1", "price": 1, "currency": "ticket_3", "goods": { "chips": 2500 }, "look": {} }] } }
                """,
        }.OpenServer();
        Enter(evening, ShopSection.SoftCurrency);
        Buy().UntilShown("Garden Room ticket").Pass(1).Test.Tap("<sprite=1> 6");
        evening.Until(() => evening.State.hardCurrencyBalance == 44).Pass(5);
        Buy().Until(() => evening.State.softCurrencyBalance == 7500);

        Evening Buy()
        {
            evening.Press("2,500").UntilShown("2,500 chips").Pass(1).Test.Tap("<sprite=13> 1");
            return evening;
        }
    }

    [Fact]
    public async Task Friends_can_invite_players_who_have_decided_against_an_offer()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        evening.Happen(new StartSubscriptionPurchaseAction("vip_7", isRenewal: false)).UntilShown("Become a VIP").Pass(1).Press("3 toy dollars")
            .UntilShown("No real money is taken here.").Pass(1);
        Invite(evening);
        Assert.False(evening.Pass(3).Shows("wants to play a quick round"));
        evening.Press("Cancel").UntilShown("wants to play a quick round", 5);
    }

    /// <summary>Makes the player a VIP for some seconds.</summary>
    static void MakeVip(Evening evening, int seconds)
    {
        evening.Change((world, player) => (player.Subscription, player.SubscribedUntil) = ("vip_7", world.Now + seconds));
        evening.Game!.Resolve<LoadUserDataProcess>().Reload().Forget();
        evening.Until(() => evening.Game!.Resolve<SubscriptionService>().Active != null);
    }

    [Fact]
    public async Task A_subscription_that_ends_while_the_machine_sleeps_is_offered_again_afterwards()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1).Press("Friends").UntilAt(SceneNames.Social).Pass(1);
        MakeVip(evening, 3600);
        evening.Pass(2).Sleep(TimeSpan.FromHours(2));
        evening.UntilShown("Stay a VIP?");
    }

    [Fact]
    public async Task Matches_with_friends_are_called_free_only_for_as_long_as_they_are()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().Until(() => evening.IsHome).Pass(1);
        MakeVip(evening, 20);
        evening.Happen(new ShowChallengeAction(new() { userId = "1" })).UntilShown("Free for VIPs", 10)
            .UntilShown("You pay <sprite=0> 100 for both", 30);
        Assert.False(evening.Shows("Free for VIPs"));
    }
}
