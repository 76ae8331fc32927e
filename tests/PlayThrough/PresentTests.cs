using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>What waits at home until the player takes it.</summary>
public sealed class PresentTests
{
    [Fact]
    public async Task Boxes_can_be_opened_at_home_one_by_one()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        // Newcomers have one already.
        evening.Start().UntilShown("Play").Pass(1).Backstage.SetBalance("box_rare", 1);
        Open("2").UntilShown("Later").Pass(1).Press("Later");
        Open("1").UntilShown("Collect").Pass(1).Press("Collect").Until(() => Find() == null, 5);

        SceneObject? Find() => evening.Test.Stage.Scenes[SceneNames.Home]!.Canvas.Named("home.boxes.title");

        Evening Open(string badge)
        {
            evening.Until(() => Find()?.All<Label>().Any(label => label.Text == badge) == true, 3).Pass(1).Test.Tap("home.boxes.title");
            return evening;
        }
    }

    [Fact]
    public async Task A_box_that_opened_late_is_no_longer_offered_at_home()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Wire.Trouble = ("openSuitcase", TimeSpan.FromSeconds(20));
        evening.Test.Tap("home.boxes.title");
        // What the player has is reloaded then, but that takes a while, too.
        evening.UntilShown("No answer yet. Carry on, and we’ll keep trying.").Wire.Trouble = ("configuration", TimeSpan.FromSeconds(8));
        evening.Until(() => evening.Test.Stage.Scenes.Named("home.boxes.title") == null, 7);
    }

    [Fact]
    public async Task Players_can_read_what_a_free_box_may_hold()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Take them").Pass(1).Press("Free chips").UntilShown("Free box").Pass(1);
        var tile = evening.Test.Stage.Scenes[SceneNames.Shop]!.Canvas.All<ShopTile>().First(tile => tile.Model?.bonus?.Box != null);
        evening.Test.TapAt(tile.Object.Named("Info")!.WorldBounds.Center);
        evening.UntilShown("100 to 250 chips", 3).Pass(1).Press("Got it").Until(() => !evening.Shows("100 to 250 chips"), 3);
    }

    [Fact]
    public async Task What_a_letter_has_brought_is_handed_out_once_and_the_counter_follows_what_comes_next()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Test.Tap("Inbox");
        evening.UntilShown("Welcome to the card room").Pass(1).Press("Welcome to the card room").UntilShown("Take the chips").Pass(1)
            .Press("Take the chips").UntilShown("A present for you").UntilShown("1,000").Pass(1).Press("OK").UntilShown("6,000", 5).Pass(1)
            .Backstage.SetBalance("chips", 7000);
        evening.UntilShown("7,000", 5).Press("Items").UntilAt(SceneNames.Inventory).Pass(1).Press("Home").Until(() => evening.IsHome).Pass(2);
        Assert.False(evening.Shows("A present for you"));
    }

    [Fact]
    public async Task Free_chips_are_ready_again_after_a_while()
    {
        await using var evening = await new Evening
        {
            Step = 1 / 20.0, Settings = """ "bonuses": { "common": { "hours": 0.01 } } """,
        }.OpenServer();
        evening.Start().UntilShown("Take them").Pass(1).Press("Free chips").UntilShown("Take it").Pass(2).Press("500").UntilShown("5,500").Pass(1)
            .Press("Home").UntilShown("Free chips").Pass(1);
        Assert.DoesNotContain("Take them", evening.Texts);
        // The daily box is still there.
        evening.UntilShown("In a box", 1).UntilShown("Take them", 40);
    }

    [Fact]
    public async Task Players_can_take_the_next_present_but_buy_nothing_while_free_chips_fly_to_them()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Take them").Pass(1).Press("Free chips").UntilShown("Take it").Pass(2).Press("500").Pass(0.5)
            .Press("5 toy dollars").Pass(0.5).Press("Free box").Until(() => !evening.Shows("Take it"), 5);
    }

    [Fact]
    public async Task Gems_are_counted_when_they_arrive_even_if_the_player_has_taken_chips_just_before()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1)
            .Change((world, player) => (player.Subscription, player.SubscribedUntil) = ("vip_7", world.Now + 3600));
        evening.Start().UntilShown("Take them").Pass(1).Press("Free chips").UntilShown("Take it").Pass(2).Press("500").Pass(0.9).Press("15")
            .UntilShown("5,500").Pass(0.2);
        Assert.False(evening.Shows("65"));
        evening.UntilShown("65", 2);
    }

    [Theory]
    [InlineData("gem_week", "70", "90")]
    [InlineData("chip_week", "6,000", "7,000")]
    public async Task Presents_for_a_week_come_at_home_day_by_day(string week, string first, string second)
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Test.Stage.Post(() => Buy(evening.Game!, week).Forget());
        evening.Until(() => IsReady(), 5).Pass(1).Test.Tap(week);
        evening.UntilShown(first, 5).Until(() => !IsReady());
        evening.Sleep(TimeSpan.FromDays(1));
        evening.Start().SkipBonus().Until(() => IsReady()).Pass(1).Test.Tap(week);
        evening.UntilShown(second, 5);

        bool IsReady() => evening.Test.Stage.Scenes.Named(week)?.All<Label>(inactiveToo: false).Any(label => label.Text == "!") == true;
    }

    static Task Buy(Container game, string week)
    {
        if (week == "gem_week") return Deed.Pay(game, "offer_gem_week");
        var shop = game.Resolve<ShopService>();
        return shop.Buy([shop.shopConfig.softCurrencyShopItems.First(item => item.AmountOf(week) != null)], consume: false);
    }
}
