using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class LoanTests
{
    const string Frame = "af_champion", League = "{me {leagues {rewards {seasonId rewards {name}}}}}",
        Confirm = "mutation($id:String) {confirmLeaguesResult(seasonId:$id) {goodsUpdates {changeAmount item {name amount}}}}";

    readonly FakeTimeProvider time = new(new DateTimeOffset(2026, 3, 4, 12, 0, 0, TimeSpan.Zero));
    World world = null!;

    Player Marta => world.Players.Find("1")!;

    async Task<(TestServer, Client)> Start()
    {
        var test = await TestServer.Start(new() { Time = time, Seed = 5, TokenLifetime = TimeSpan.FromDays(1000) });
        world = test.World;
        var marta = await test.SignIn("marta");
        await marta.UserId();
        return (test, marta);
    }

    /// <summary>Plays a season with so many trophies, and collects what it brings.</summary>
    async Task<JsonArray> Win(Client marta, int trophies, int days = 7)
    {
        world.Transact(() =>
        {
            Marta.Level = Math.Max(4, Marta.Level);
            world.WinTrophies(Marta, trophies);
        });
        time.Sleep(days);
        var result = (await marta.Get<JsonArray>(League))[^1]!;
        var goods = await marta.Get<JsonArray>(Confirm, new { id = (string?)result["seasonId"] });
        // What is announced is what comes.
        Assert.Equal(result["rewards"]!.AsArray().Any(IsFrame), goods.Any(good => IsFrame(good!["item"])));
        return goods;

        static bool IsFrame(JsonNode? reward) => (string?)reward!["name"] == Frame;
    }

    [Fact]
    public async Task Whoever_was_first_may_wear_the_champions_frame_for_a_week_and_then_has_their_own_again()
    {
        var (test, marta) = await Start();
        await using var server = test;
        using var client = marta;
        test.Backstage.SetBalance("af_silver", 1);
        await Use("af_silver");
        await Win(marta, 5000);
        Assert.Equal(("af_silver", Until(days: 7)), (Worn(), await End()));
        await Use(Frame);
        // Whoever wins again keeps it longer, and gets no chips in its place.
        var goods = await Win(marta, 5000, days: 5);
        Assert.Equal((Frame, 1), ((string?)goods[^1]!["item"]!["name"], (int)goods[^1]!["item"]!["amount"]!));
        Assert.Equal((Frame, Until(days: 7)), (Worn(), await End()));
        time.Sleep(days: 7);
        Assert.Equal((0, 0, "af_silver"), (await End(), Marta.Has(Frame), Worn()));

        long Until(int days) => time.GetUtcNow().AddDays(days).ToUnixTimeSeconds();
        string Worn() => Marta.InUse.Single(item => item.StartsWith("af_", StringComparison.Ordinal));
        Task Use(string frame) => marta.Ask("mutation($name:String) {activateItem(name:$name) {status}}", new { name = frame });

        async Task<long> End() => (long)(await marta.Get<JsonArray[]>("{me {inventory {inventoryCategories {items {name expireTs}}}}}"))
            .SelectMany(items => items).Single(item => (string?)item!["name"] == Frame)!["expireTs"]!;
    }

    [Fact]
    public async Task A_computer_player_who_was_first_wears_the_frame_for_a_week()
    {
        var (test, marta) = await Start();
        await using var server = test;
        using var client = marta;
        await Win(marta, 1);
        Assert.Equal(0, Marta.Has(Frame));
        Assert.Single(world.Computers.All, computer => computer.InUse.Contains(Frame));
        time.Sleep(days: 7);
        time.Advance(TimeSpan.FromMinutes(1));
        Assert.All(world.Transact(() => world.Computers.All), computer => Assert.Equal(world.Computers.SettingsOf(computer).Frame,
            computer.InUse.Single(item => item.StartsWith("af_", StringComparison.Ordinal))));
    }
}
