using System.Net;
using System.Net.Http.Json;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>A market stall: 10 gems for 1000 chips, while there are any.</summary>
sealed class Stall(World world) : Feature
{
    public override void Map(Routes routes) => routes.Call<Order>("/stall/buy", Buy);

    object Buy(Visit visit, Order order)
    {
        var paid = world.Inventory.Grant(visit.Player, new Goods("gems", -10));
        world.Records.The<Sales>().Count++;
        if (order.Fails) throw new InvalidOperationException("The stall fell over.");
        return new { state = "accepted", goodsUpdates = paid.Concat(world.Inventory.Grant(visit.Player, new Goods("chips", 1000))) };
    }

    public override void CatchUp()
    {
        var sales = world.Records.The<Sales>();
        for (sales.Since = sales.Since == 0 ? world.Now : sales.Since; sales.Since + 86400 <= world.Now; sales.Since += 86400) sales.Days++;
    }

    public sealed record Order(bool Fails);

    public sealed class Sales
    {
        public int Count { get; set; }
        public int Days { get; set; }
        public long Since { get; set; }
    }
}

public sealed class TransactionTests : IDisposable
{
    readonly List<World> worlds = [];
    readonly ServerOptions options;

    public TransactionTests() => options = new()
    {
        DataFolder = Directory.CreateTempSubdirectory("gin-transactions").FullName,
        Features = world =>
        {
            worlds.Add(world);
            return [new Stall(world)];
        },
    };

    public void Dispose() => Directory.Delete(options.DataFolder!, true);

    Stall.Sales Sales => worlds[^1].Transact(() => worlds[^1].Records.The<Stall.Sales>());

    [Fact]
    public async Task A_purchase_that_fails_halfway_leaves_everything_as_it_was()
    {
        await using var test = await TestServer.Start(options);
        using var marta = await test.SignIn("marta");
        using var socket = await marta.Listen();
        Assert.Equal(HttpStatusCode.InternalServerError, (await Buy(marta, "1", fails: true)).StatusCode);
        Assert.Equal((5000, 50, 0), (await marta.Chips(), await marta.Gems(), Sales.Count));
        Assert.Contains("The stall fell over", Assert.Single(test.Errors));
        test.Errors.Clear();

        // The next purchase succeeds, and is the first that the client is told of.
        var answer = await (await Buy(marta, "1")).Content.ReadAsStringAsync(TestServer.Cancel);
        Assert.Contains("""goodsUpdates":[{"item":{"name":"gems","amount":40,"type":"currency",""", answer);
        Assert.Equal(
            """{"id":1,"type":"notification","key":"balance_update","value":{"consumable":"gems","old_value":50,"new_value":40,"item_type":"currency"}}""", await socket.Receive());
        Assert.Equal((6000, 40, 1), (await marta.Chips(), await marta.Gems(), Sales.Count));

        // The sixth costs more gems than Marta has left.
        for (var i = 2; i <= 5; i++) await Buy(marta, $"{i}");
        Assert.Equal(HttpStatusCode.InternalServerError, (await Buy(marta, "6")).StatusCode);
        Assert.Equal((10000, 0, 5), (await marta.Chips(), await marta.Gems(), Sales.Count));
        test.Errors.Clear();
    }

    [Fact]
    public async Task A_purchase_sent_three_times_is_paid_once_even_if_the_server_is_killed_in_between()
    {
        var after = Directory.CreateTempSubdirectory("gin-killed").FullName;
        try
        {
            string first;
            await using (var test = await TestServer.Start(options))
            {
                using var marta = await test.SignIn("marta");
                first = await Read(await Buy(marta, "one"));
                Assert.Equal(first, await Read(await Buy(marta, "one")));
                // What is on the disk now is all that is left if the process is killed.
                foreach (var file in Directory.GetFiles(options.DataFolder!, "players.db*"))
                    File.Copy(file, Path.Combine(after, Path.GetFileName(file)));
            }
            await using (var test = await TestServer.Start(options with { DataFolder = after }))
            {
                using var marta = await test.SignIn("marta");
                Assert.Equal(first, await Read(await Buy(marta, "one")));
                Assert.Equal((6000, 40, 1), (await marta.Chips(), await marta.Gems(), Sales.Count));
                Assert.NotEqual(first, await Read(await Buy(marta, "two")));
            }
        }
        finally { Directory.Delete(after, true); }
    }

    [Fact]
    public async Task An_answer_that_was_lost_is_still_known_after_many_others()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(options with { Time = time });
        using var marta = await test.SignIn("marta");
        test.Backstage.SetBalance("gems", 1000);
        var first = await Read(await Buy(marta, "lost"));
        for (var other = 0; other < 50; other++) await Buy(marta, $"{other}");
        Assert.Equal((first, 51), (await Read(await Buy(marta, "lost")), Sales.Count));
        // Hours later the answer is gone, but nothing is sold twice.
        time.Advance(TimeSpan.FromHours(23));
        await Buy(marta, "another");
        Assert.Equal((HttpStatusCode.Gone, 52), ((await Buy(marta, "lost")).StatusCode, Sales.Count));
    }

    [Fact]
    public async Task What_cannot_be_saved_does_not_happen_and_is_not_confirmed()
    {
        await using var test = await TestServer.Start(options);
        using var marta = await test.SignIn("marta");
        FillDisk(test.World);
        Assert.Equal(HttpStatusCode.InternalServerError, (await Buy(marta, "one")).StatusCode);
        Assert.NotEmpty(test.Errors);
        test.Errors.Clear();
        Assert.Equal(5000, await marta.Chips());
        test.World.Transact(() => test.World.Database.Run("DROP TRIGGER full"));
        await Buy(marta, "one");
        Assert.Equal(6000, await marta.Chips());
    }

    [Fact]
    public async Task A_disk_that_is_full_when_a_match_ends_holds_up_its_pack_and_not_the_match()
    {
        await using var test = await TestServer.Start(
            options with { Features = Feature.All, Seed = 2, SettingsFile = TestServer.Extra("hurry") });
        using var marta = await PlainClient.SignIn(test, "marta");
        var world = test.World;
        world.Transact(() => world.Players.Find(1)!.Level = 5);
        await marta.Search("quick");
        await marta.Account.Ask("mutation ($match:String) {tryGrantCollectionsPack(competitionId:$match) {status}}",
            new { match = marta.TableId });
        FillDisk(world);
        await marta.Connect();
        var end = marta.Play();
        // The whole match takes less than that.
        await Task.Delay(2000, TestServer.Cancel);
        Assert.False(end.IsCompleted);
        world.Transact(() => world.Database.Run("DROP TRIGGER full"));
        await end;
        Assert.Equal(1, world.Transact(() => world.Settings.Albums.Packs.Keys.Sum(world.Players.Find(1)!.Has)));
        // On a busy machine the file was copied in the meantime, trigger and all, and that copy can't be finished.
        await test.Server.DisposeAsync();
        test.Errors.Clear();
    }

    static void FillDisk(World world) => world.Transact(() =>
        world.Database.Run("CREATE TRIGGER full BEFORE INSERT ON records BEGIN SELECT RAISE(ABORT, 'full'); END"));

    [Fact]
    public async Task A_week_without_the_server_is_made_up_for()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using (await TestServer.Start(options with { Time = time }))
        {
            time.Advance(TimeSpan.FromDays(1));
            Assert.Equal(1, Sales.Days);
        }
        time.Advance(TimeSpan.FromDays(7));
        await using (await TestServer.Start(options with { Time = time }))
            Assert.Equal(8, Sales.Days);
    }

    [Fact]
    public async Task Timers_go_off_in_time_unless_their_turn_fails_or_they_are_called_off()
    {
        var time = new FakeTimeProvider();
        await using var test = await TestServer.Start(options with { Time = time });
        var (world, rung) = (worlds[^1], new List<string>());
        var second = TimeSpan.FromSeconds(1);
        var calledOff = world.Transact(() =>
        {
            world.Timers.Set(2 * second, () => rung.Add("bot"));
            return world.Timers.Set(2 * second, () => rung.Add("called off"));
        });
        Assert.Throws<InvalidOperationException>(() => world.Transact(() =>
        {
            world.Timers.Set(second, () => rung.Add("undone"));
            throw new InvalidOperationException();
        }));
        time.Advance(second);
        calledOff.Dispose();
        Assert.Empty(rung);
        time.Advance(second);
        time.Advance(60 * second);
        Assert.Equal(["bot"], rung);
    }

    [Fact]
    public async Task Players_who_ask_for_everything_at_once_wait_for_their_own_answers_and_others_do_not()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        using var otto = await test.SignIn("otto");
        test.Backstage.Fail(new("inbox") { Times = 4, Delay = Timeout.InfiniteTimeSpan });
        var calls = Enumerable.Range(0, 4).Select(_ => marta.Ask("{me {inbox {messageId}}}")).ToArray();
        while (!test.World.Faults.HaveStruck) await Task.Delay(1, TestServer.Cancel);
        var next = marta.UserId();
        for (var i = 0; i < 20; i++) Assert.Equal("2", await otto.UserId());
        Assert.False(next.IsCompleted);
        test.Backstage.Heal();
        Assert.Equal("1", await next);
        await Task.WhenAll(calls);
    }

    [Fact]
    public async Task Players_are_shown_to_others_without_their_secrets()
    {
        await using var test = await TestServer.Start(options);
        using var marta = await test.SignIn("marta");
        var world = worlds[^1];
        var computer = world.Transact(() => world.Computers.All[17].UserId);
        Assert.Equal(
            """{"data":{"users":[{"userId":"1000017","profile":{"name":"Ludovic","avatarURL":"DEFAULT:1"},"xp":{"status":{"level":25}},"publicInventory":{"activeAvatarFrame":{"name":"af_crown"}}}]}}""",
            (await marta.Ask(
                "query($ids:[String]){users(userIds:$ids){userId profile {name avatarURL} xp {status {level}} publicInventory {activeAvatarFrame {name}}}}", new { ids = new[] { computer, "nobody" } })).ToJsonString());
        Assert.NotNull((await marta.Ask("{users(userIds:[\"1\"]) {inventory {currencies {chips}}}}"))["errors"]);
        Assert.Throws<InvalidOperationException>(
            () => world.Transact(() => System.Text.Json.JsonSerializer.Serialize(new { Friend = world.Computers.All[0] }, Json.Options)));
        test.Errors.Clear();
    }

    static async Task<HttpResponseMessage> Buy(Client client, string id, bool fails = false)
    {
        using var request = new HttpRequestMessage(HttpMethod.Post,
            "/social/rest/gin/stall/buy")
        { Content = JsonContent.Create(new { fails }), Headers = { { "X-Request-ID", id } } };
        return await client.Http.SendAsync(request, TestServer.Cancel);
    }

    static Task<string> Read(HttpResponseMessage answer) => answer.EnsureSuccessStatusCode().Content.ReadAsStringAsync(TestServer.Cancel);
}
