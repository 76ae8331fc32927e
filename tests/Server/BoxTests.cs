using System.Text.Json.Nodes;

namespace GinRummy.Server.Tests;

public sealed class BoxTests
{
    const string Open = """
        mutation($name:String, $openedFromInbox:Boolean) {openSuitcase(name:$name, openedFromInbox:$openedFromInbox) {state goodsUpdates {bookingReason {item reason }changeAmount item { amount clientConfig name type }}}}
        """;

    [Fact]
    public async Task Every_new_player_has_one_box_that_opens_once()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        var opened = await OpenBox(marta, "box_init");
        Assert.Equal("accepted", (string?)opened["state"]);
        Assert.Equal((2000, 7000), ((int)opened["goodsUpdates"]![0]!["changeAmount"]!, await marta.Chips()));
        foreach (var box in new[] { "box_init", "box_rare", "chips", null })
            Assert.Equal("""{"state":"rejected","goodsUpdates":[]}""", (await OpenBox(marta, box)).ToJsonString());
        Assert.Equal(7000, await marta.Chips());
    }

    [Fact]
    public async Task A_box_holds_what_is_promised_and_chips_in_place_of_duplicates()
    {
        await using var test = await TestServer.Start(new() { Seed = 7 });
        using var marta = await test.SignIn("marta");
        test.Backstage.SetBalance("box_epic", 40, "1");
        var (chips, duplicates) = (await marta.Chips(), 0);
        for (var i = 0; i < 40; i++)
        {
            var goods = (await OpenBox(marta, "box_epic"))["goodsUpdates"]!.AsArray();
            Assert.InRange((long)goods[0]!["changeAmount"]!, 3000, 10000);
            Assert.DoesNotContain(goods, good => (string?)good!["item"]!["name"] is "cardback_tower" or "af_crown");
            chips += goods.Where(good => (string?)good!["item"]!["name"] == "chips").Sum(good => (long)good!["changeAmount"]!);
            if ((string?)goods[^1]!["bookingReason"]!["reason"] == "duplicate") duplicates++;
        }
        Assert.Equal(chips, await marta.Chips());
        // There are 25 cards, frames and faces that new players lack.
        Assert.InRange(duplicates, 13, 39);
    }

    [Fact]
    public void A_card_back_that_a_new_level_brings_again_becomes_chips()
    {
        using var world = new World(new());
        world.Transact(() =>
        {
            var player = world.Players.Add("marta", world.Players.NewGuest());
            (player.Level, player.Items["cardback_amethyst"]) = (4, 1);
            var chips = player.Has("chips");
            var rewards = world.Levels.Grant(player, [new("win", "300")], "quick").Rewards.Single().Consumables;
            var worth = player.Has("chips") - chips;
            Assert.InRange(worth, 1, 1000);
            Assert.Equal([new("box_common", 1), new("cardback_amethyst", 0), new("chips", worth)], rewards);
            Assert.Equal((1, 1), (player.Has("cardback_amethyst"), player.WonAgain["cardback_amethyst"]));
        });
    }

    [Fact]
    public void A_level_may_bring_a_card_back_without_a_box_and_a_misspelt_item_costs_nobody_the_rest()
    {
        var errors = new List<string>();
        using var world = new World(new() { Errors = errors.Add });
        world.Transact(() =>
        {
            var player = world.Players.Add("marta", world.Players.NewGuest());
            (player.Level, player.Items["cardback_amethyst"]) = (4, 1);
            world.Settings.LevelRewards[5] = new() { ["box_common"] = 0, ["cardback_amethyst"] = 1, ["xp_bost"] = 1, ["gems"] = 3 };
            var gems = player.Has("gems");
            var rewards = world.Levels.Grant(player, [new("win", "300")], "quick").Rewards.Single().Consumables;
            Assert.Equal(["cardback_amethyst", "chips", "xp_bost", "gems"], rewards.Select(reward => reward.Name));
            Assert.Equal(gems + 3, player.Has("gems"));
        });
        Assert.Contains("xp_bost", Assert.Single(errors));
    }

    [Fact]
    public void After_the_last_level_with_a_reward_every_tenth_brings_it_again()
    {
        using var world = new World(new());
        world.Transact(() =>
        {
            var player = world.Players.Add("marta", world.Players.NewGuest());
            player.Level = world.Settings.LevelRewards.Keys.Max();
            var levels = world.Levels.Grant(player, [new("win", $"{20 * world.Settings.StepOf(player.Level)}")], "quick").Rewards;
            Assert.Equal(20, levels.Length);
            Assert.Equal([9, 19], from at in Enumerable.Range(0, 20) where levels[at].Consumables.Length > 0 select at);
        });
    }

    [Fact]
    public void From_certain_levels_on_there_are_more_chips_in_every_box_and_the_match_says_so()
    {
        using var world = new World(new() { Seed = 7 });
        world.Transact(() =>
        {
            var player = world.Players.Add("marta", world.Players.NewGuest());
            player.Level = 6;
            Assert.Empty(Gain(1));
            // Level 8 makes boxes richer, but clients only ask about the level that the player has now.
            Assert.Equal([new(9, Upgraded: true)], Gain(2));
            Assert.Empty(Gain(1));
            player.Level = 27;
            player.Items["box_rare"] = 40;
            var chips = Enumerable.Range(0, 40).Select(_ => world.Boxes.Open(player, "box_rare")[0].ChangeAmount).ToArray();
            Assert.InRange(chips.Min(), 1400, 1800);
            Assert.InRange(chips.Max(), 3800, 4200);
            // The game says that such a division adds 100% to the chips.
            Assert.Equal([2800, 8400], world.Boxes.ContentOf(world.Settings.Suitcases[2], player, 100).Chips);

            ChestUpgrade[] Gain(int levels) => world.Levels.Grant(player,
                [new("win", $"{Enumerable.Range(player.Level, levels).Sum(world.Settings.StepOf)}")], "quick").ChestUpgrades;
        });
    }

    [Fact]
    public void A_box_without_contents_of_its_own_can_be_opened()
    {
        using var world = new World(new());
        world.Transact(() =>
        {
            var player = world.Players.Add("marta", world.Players.NewGuest());
            Assert.NotEmpty(world.Boxes.Unpack(player, "box_wooden"));
        });
    }

    static Task<JsonNode> OpenBox(Client client, string? name) => client.Get<JsonNode>(Open, new { name, openedFromInbox = false });
}
