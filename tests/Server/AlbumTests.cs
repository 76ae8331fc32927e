using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class AlbumTests : IAsyncDisposable
{
    const string
        Goods = "{changeAmount item {name amount clientConfig}}",
        Duplicates = "{collectCooldownUntilTs pointsRewardGoal pointsRewardProgress rewardSlotTypeList {slot type}}",
        Finished = "finishedInfo {collectionInAlbumFinishedInfoList {collectionInAlbumId rewards " + Goods
            + "} albumFinishedInfo {finishedDueToPackOpening rewards " + Goods
            + "} allTimeFirstCollectionFinishedRewards " + Goods + "}",
        Page = "{id shortAlbumId endTs expireTs initialInventoryItemsAvailable clientProperties {name value} collectionList {collectionId enabled hasNewItems completableWithJokers itemsMaxCount "
            + "itemsOwnedCount items {name rarity status} rewardInfo {status}} packInfo {availablePackAmount packsByTypeList {type packItemList {name amount}}} rewardInfo {collectedRewards {name amount}} "
            + "shortAlbumChoiceInfo {available choices {shortAlbumId enabledCollections}} duplicates " + Duplicates
            + " jokerInfo {availableJokerAmount nextExpireTs itemList {name amount expireTs rarity}}}",
        Albums = "{me {collections {previousAlbumOverviewList {albumId itemsOwnedCount itemsMaxCount clientProperties {name value}} currentAlbumOverview {albumId itemsOwnedCount itemsMaxCount} currentAlbum " + Page + "}}}",
        Win = "mutation ($tableId: Int!, $competitionId: String!, $variant:String!) { tryGrantCollectionsPack(tableId:$tableId, competitionId:$competitionId, variant:$variant) {ingameShowGrantCooldownInSec packGranted status } }",
        Open = "mutation ($name: String!) {openCollectionsPack(name:$name) {status grantedAndDuplicateItems {collectionId duplicate item {name rarity status}} duplicatesUpdate {pointsRewardProgressIncrease updatedState "
            + Duplicates + "} " + Finished + "}}",
        Reward = "mutation { openCollectionsDuplicatePack {status grantedRewards " + Goods + " updatedDuplicatesInfo " + Duplicates + "}}",
        UseJoker = "mutation ($jokerItemName: String!, $requestedItem: String!) {useCollectionsJoker(jokerItemName: $jokerItemName, requestedItem: $requestedItem) {status " + Finished + "}}";

    readonly FakeTimeProvider time = new(new(2026, 3, 4, 20, 0, 0, TimeSpan.Zero));
    World world = null!;
    TestServer test = null!;
    Client marta = null!;

    Player Player => world.Players.Find("1")!;

    public async ValueTask DisposeAsync()
    {
        marta.Dispose();
        await test.DisposeAsync();
    }

    async Task<JsonNode> Start(int level = 5)
    {
        test = await TestServer.Start(new() { Time = time, Seed = 3, TokenLifetime = TimeSpan.FromDays(90) });
        world = test.World;
        marta = await test.SignIn("marta");
        await marta.UserId();
        world.Transact(() => Player.Level = level);
        return await Read();
    }

    Task<JsonNode> Read() => marta.Get<JsonNode>(Albums);

    Task<JsonNode> Ask(string query, object? values = null) => marta.Get<JsonNode>(query, values);

    [Fact]
    public async Task Each_match_at_a_table_brings_one_pack_while_the_album_can_use_it()
    {
        Assert.Null((await Start(level: 4))["currentAlbum"]);
        var match = Seat(table: "5");
        Assert.Equal("NO_PACK_GRANTED", await TryWin(match));
        world.Transact(() => Player.Level = 5);
        await Read();
        Assert.Equal("pack_express", (await TryWin(match)).Replace("_lucky", ""));
        var another = Seat(table: "5");
        await TryWin(another);
        Assert.Equal("NO_PACK_GRANTED", await TryWin(match));
        // Other people's matches bring none, and a match with a friend one of the smallest table.
        Assert.Equal("NO_PACK_GRANTED", await TryWin(Seat(table: "5", player: 77)));
        var challenge = Seat(table: null);
        Assert.Equal("pack_traveller", (await TryWin(challenge)).Replace("_lucky", ""));
        Assert.Equal("NO_PACK_GRANTED", await TryWin("nothing"));
        Array.ForEach([match, another, challenge], Finish);
        Assert.Equal(3, (int)(await Read())["currentAlbum"]!["packInfo"]!["availablePackAmount"]!);
        // At the leagues' table, there are two kinds. The client asks for tables by their numbers.
        var league = world.Settings.Leagues.Table!.Stake.Id;
        Assert.True(int.TryParse(league, out _));
        var found = new HashSet<string>();
        for (var i = 0; i < 20; i++) found.Add(await TryWin(Seat(league)));
        Assert.Equal(["pack_express", "pack_traveller"], found.Order());

        world.Transact(() => Player.Album!.CollectUntil = world.Now);
        Assert.Equal("NO_PACK_GRANTED_EXPIRE_PHASE", await TryWin(Seat(table: "1")));
        await AssertNoneOnTables();
        world.Transact(() =>
        {
            Player.Album!.CollectUntil = Player.Album.ExpireTs;
            Fill();
        });
        Assert.Equal("NO_PACK_GRANTED", await TryWin(Seat(table: "1")));
        await AssertNoneOnTables();

        async Task AssertNoneOnTables() =>
            Assert.All(await marta.Get<string[][]>("{me {tablesSelection {tables {possibleCollectionPacks}}}}"), Assert.Empty);

        async Task<string> TryWin(string match)
        {
            var answer = await Ask(Win, new { tableId = 5, competitionId = match, variant = "quick" });
            return (string?)answer["packGranted"] ?? (string)answer["status"]!;
        }
    }

    string Seat(string? table, long? player = null)
    {
        var match = new RunningMatch
        {
            Id = Guid.NewGuid().ToString("N"), Table = table, Variant = "quick",
            Entrants = [new(player ?? Player.Id, null, []), new(1_000_000, null, [])]
        };
        world.Transact(() => world.Records.Add(match.Id, match));
        return match.Id;
    }

    void Finish(string match) => world.Transact(() =>
        world.Matches.Finish(world.Records.Find<RunningMatch>(match)!, new(1, [0, 20], []), world.Features));

    /// <summary>A match at a table, from the deal to the end.</summary>
    /// <returns>The pack that it has brought.</returns>
    async Task<string> Play(string table)
    {
        var match = Seat(table);
        var pack = (string)(await Ask(Win, new { tableId = 0, competitionId = match, variant = "quick" }))["packGranted"]!;
        Finish(match);
        return pack;
    }

    [Fact]
    public async Task On_the_first_evening_most_cards_are_new()
    {
        await Start();
        await Ask("mutation { grantCollectionsInitialInventoryItems { status } }");
        for (var match = 0; match < 4; match++) await Play("5");
        var found = new List<bool>();
        foreach (var pack in world.Settings.Albums.Packs.Keys)
            while (Player.Has(pack) > 0)
                found.AddRange((await Ask(Open, new { name = pack }))["grantedAndDuplicateItems"]!.AsArray()
                    .Select(card => !(bool)card!["duplicate"]!));
        Assert.Equal(26, found.Count);
        Assert.InRange(found.Count(isNew => isNew), 16, 26);
    }

    [Fact]
    public async Task A_pack_fills_the_album_and_everything_complete_is_rewarded_once()
    {
        await Start();
        Assert.Equal("ERROR", (string?)(await Ask(Open, new { name = "pack_grand" }))["status"]);
        test.Backstage.SetBalance("pack_grand_lucky", 400, "1");
        var (found, duplicates, rewarded, chips) = (0, 0, new List<int>(), await marta.Chips());
        JsonNode opened;
        do
        {
            opened = await Ask(Open, new { name = "pack_grand_lucky" });
            Assert.Equal("SUCCESS", (string?)opened["status"]);
            var cards = opened["grantedAndDuplicateItems"]!.AsArray();
            Assert.Equal(5, cards.DistinctBy(card => (string?)card!["item"]!["name"]).Count());
            var known = cards.Count(card => (bool)card!["duplicate"]!);
            Assert.Equal(known, cards.Count(card => (string?)card!["item"]!["status"] == "DUPLICATE"));
            Assert.True(known <= 3 || Player.Album!.Found.Count == 56);
            (found, duplicates) = (found + 5 - known, duplicates + known);
            Assert.Equal((known, duplicates), ((int)opened["duplicatesUpdate"]!["pointsRewardProgressIncrease"]!,
                (int)opened["duplicatesUpdate"]!["updatedState"]!["pointsRewardProgress"]!));
            foreach (var finished in opened["finishedInfo"]!["collectionInAlbumFinishedInfoList"]!.AsArray())
            {
                if (rewarded.Count == 0)
                    Assert.Equal("gems", (string?)opened["finishedInfo"]!["allTimeFirstCollectionFinishedRewards"]![0]!["item"]!["name"]);
                rewarded.Add((int)finished!["collectionInAlbumId"]!);
                chips += (long)finished["rewards"]![0]!["changeAmount"]!;
            }
        }
        while (!(bool)opened["finishedInfo"]!["albumFinishedInfo"]!["finishedDueToPackOpening"]!);
        Assert.Equal((56, "1 2 3 4 5 6 7 8"), (found, string.Join(' ', rewarded.Order())));
        Assert.Equal(chips + 50000, await marta.Chips());
        Assert.Equal("ERROR_NOT_ALLOWED", (string?)(await Ask(Open, new { name = "pack_grand_lucky" }))["status"]);
        var album = (await Read())["currentAlbum"]!;
        Assert.All(album["collectionList"]!.AsArray(), collection =>
            Assert.Equal(("COLLECTED", true), ((string?)collection!["rewardInfo"]!["status"], (bool)collection["hasNewItems"]!)));
        Assert.NotEmpty(album["rewardInfo"]!["collectedRewards"]!.AsArray());
        await Ask("mutation { removeCollectionsItemsNewTag {status } }");
        Assert.False((bool)(await Read())["currentAlbum"]!["collectionList"]![0]!["hasNewItems"]!);
    }

    [Theory]
    [InlineData(3), InlineData(10), InlineData(40)]
    public async Task An_album_lasts_for_weeks_however_many_packs_a_player_wins(int packsADay)
    {
        await Start();
        var day = 0;
        world.Transact(() =>
        {
            var album = world.Albums.Of(Player)!;
            for (; !album.IsFull; day++)
            {
                for (var pack = 0; pack < packsADay; pack++)
                    foreach (var card in world.Albums.Draw(album, world.Settings.Albums.Packs["pack_express"]))
                        Server.Albums.Collect(album, card);
                album.Progress.CollectUntil -= World.Day;
            }
        });
        Assert.InRange(day, 20, 27);
    }

    [Fact]
    public async Task One_pack_a_day_is_a_lucky_one()
    {
        await Start();
        var table = world.Transact(() => world.Settings.Tables.Single(table => world.Albums.IsLucky(table.Id, Player)).Id);
        string[] packs = [await Play(table), await Play(table), await Play(table)];
        Assert.Equal([true, false, false], packs.Select(pack => pack.EndsWith("_lucky", StringComparison.Ordinal)));
        time.Sleep(days: 1);
        Assert.Equal(1, world.Transact(() => world.Settings.Tables.Count(table => world.Albums.IsLucky(table.Id, Player))));
    }

    [Fact]
    public async Task Enough_duplicates_bring_the_next_reward_after_a_pause()
    {
        await Start();
        world.Transact(() => Player.Duplicates = 7);
        Assert.Equal("ERROR_NOT_ENOUGH_POINTS", (string?)(await Ask(Reward))["status"]);
        world.Transact(() => Player.Duplicates = 17);
        var first = await Ask(Reward);
        Assert.Equal(("SUCCESS", "chips", 9, "pack_express"),
            ((string?)first["status"], (string?)first["grantedRewards"]![0]!["item"]!["name"],
            (int)first["updatedDuplicatesInfo"]!["pointsRewardProgress"]!,
            (string?)first["updatedDuplicatesInfo"]!["rewardSlotTypeList"]![0]!["type"]));
        Assert.Equal("ERROR_COOLDOWN", (string?)(await Ask(Reward))["status"]);
        time.Advance(TimeSpan.FromHours(6));
        Assert.Equal("pack_express", (string?)(await Ask(Reward))["grantedRewards"]![0]!["item"]!["name"]);
        Assert.Equal(1, Player.Has("pack_express"));
    }

    [Fact]
    public async Task Whoever_plays_every_day_gets_a_joker_for_the_rarest_cards()
    {
        await Start();
        for (var day = 0; Player.Has("joker_star") == 0; day++, time.Sleep(days: 1))
        {
            Assert.InRange(day, 0, 20);
            for (var match = 0; match < 5; match++) await Play("1");
            foreach (var pack in world.Settings.Albums.Packs.Keys)
                while (Player.Has(pack) > 0) await Ask(Open, new { name = pack });
            await Ask(Reward);
        }
        var used = await Ask(UseJoker, new { jokerItemName = "joker_star", requestedItem = "Golden spade" });
        Assert.Equal(("SUCCESS", true), ((string?)used["status"], Player.Album!.Found.Contains("Golden spade")));
    }

    [Fact]
    public async Task Jokers_stand_for_cards_up_to_their_rarity_until_they_expire()
    {
        await Start();
        test.Backstage.SetBalance("joker_silver", 1, "1");
        test.Backstage.SetBalance("joker_gold", 2, "1");
        var jokers = (await Read())["currentAlbum"]!["jokerInfo"]!;
        Assert.Equal((3, time.GetUtcNow().AddDays(8).ToUnixTimeSeconds()),
            ((int)jokers["availableJokerAmount"]!, (long)jokers["nextExpireTs"]!));

        Assert.Equal("ERROR_NOT_ALLOWED", await Use("joker_silver", "Cake stand"));
        Assert.Equal("ERROR_NOT_ALLOWED", await Use("joker_gold", "Ace of hearts"));
        Assert.Equal("ERROR_NOT_ALLOWED", await Use("joker_star", "Teapot"));
        Assert.Equal("ERROR_NOT_ALLOWED", await Use("chips", "Teapot"));
        Assert.Equal("SUCCESS", await Use("joker_gold", "Cake stand"));
        Assert.Equal("ERROR_NOT_ALLOWED", await Use("joker_gold", "Cake stand"));
        Assert.Equal(1, Player.Has("joker_gold"));

        // A collection is rewarded too if a joker stands for its last card.
        world.Transact(() => Player.Album!.Found.UnionWith(
            world.Settings.Albums.List[0].Collections[0].Items.Keys.Except(["Porcelain cup"])));
        Assert.True((bool)(await Read())["currentAlbum"]!["collectionList"]![0]!["completableWithJokers"]!);
        var last = await Ask(UseJoker, new { jokerItemName = "joker_gold", requestedItem = "Porcelain cup" });
        Assert.Equal(1, (int)last["finishedInfo"]!["collectionInAlbumFinishedInfoList"]![0]!["collectionInAlbumId"]!);

        // If the reward is another joker, that one lasts its full time.
        world.Settings.Albums.List[0].Collections[1].Rewards["joker_silver"] = 1;
        world.Transact(() => Player.Album!.Found.UnionWith(
            world.Settings.Albums.List[0].Collections[1].Items.Keys.Except(["Ticket"])));
        time.Sleep(days: 6);
        Assert.Equal("SUCCESS", await Use("joker_silver", "Ticket"));
        time.Sleep(days: 6);
        Assert.Equal(1, (int)(await Read())["currentAlbum"]!["jokerInfo"]!["availableJokerAmount"]!);

        // Another joker of the same kind isn't lost with the first.
        time.Sleep(days: 6);
        await Read();
        test.Backstage.SetBalance("joker_silver", 2, "1");
        await Read();
        time.Sleep(days: 6);
        Assert.Equal(2, (int)(await Read())["currentAlbum"]!["jokerInfo"]!["availableJokerAmount"]!);

        world.Transact(() => Player.JokersUntil["joker_silver"] = world.Now);
        Assert.Equal((0, 0), ((int)(await Read())["currentAlbum"]!["jokerInfo"]!["availableJokerAmount"]!, Player.Has("joker_silver")));

        async Task<string?> Use(string jokerItemName, string requestedItem) =>
            (string?)(await Ask(UseJoker, new { jokerItemName, requestedItem }))["status"];
    }

    [Fact]
    public async Task A_card_that_was_found_under_another_name_stays_in_the_album()
    {
        await Start();
        var found = (int)(await Read())["currentAlbumOverview"]!["itemsOwnedCount"]!;
        world.Transact(() => Player.Album!.Found.Add("First joker"));
        Assert.Equal(found + 1, (int)(await Read())["currentAlbumOverview"]!["itemsOwnedCount"]!);
        Assert.All(world.Settings.Albums.Renamed.Values,
            name => Assert.Contains(world.Settings.Albums.List[0].Collections, collection => collection.Items.ContainsKey(name)));
    }

    [Fact]
    public async Task An_album_ends_and_the_next_begins_with_a_choice_of_routes()
    {
        const string First = "mutation { grantCollectionsInitialInventoryItems { grantedItems { item { name amount clientConfig } changeAmount } status } } ";
        var album = (await Start())["currentAlbum"]!;
        Assert.True((bool)album["initialInventoryItemsAvailable"]!);
        Assert.Equal(2, (int)(await Ask(First))["grantedItems"]![0]!["changeAmount"]!);
        Assert.Equal("ERROR_NOT_ALLOWED", (string?)(await Ask(First))["status"]);
        Assert.Equal("SUCCESS", (string?)(await Ask(Open, new { name = "pack_traveller" }))["status"]);

        // The next album begins when the player comes back, however long they have stayed away.
        world.Transact(() => Player.Album!.ExpireTs = world.Now - 12 * World.Day);
        var next = await Read();
        Assert.Equal((1, 3, 2), ((int)next["previousAlbumOverviewList"]![0]!["albumId"]!,
            (int)next["previousAlbumOverviewList"]![0]!["itemsOwnedCount"]!, (int)next["currentAlbum"]!["id"]!));
        Assert.Equal(time.GetUtcNow().AddDays(28).ToUnixTimeSeconds(), (long)next["currentAlbum"]!["expireTs"]!);
        Assert.Equal("The Grand Tour 2", (string?)next["currentAlbum"]!["clientProperties"]![0]!["value"]);
        var past = await Ask("query ($albumId:Int!) {me {collections {previousAlbum(albumId:$albumId) " + Page + "}}}",
            new { albumId = 1 });
        Assert.Equal(3, past["collectionList"]!.AsArray().Sum(collection => (int)collection!["itemsOwnedCount"]!));

        // Packs can't be opened until the player has chosen a route.
        Assert.Equal("ERROR_NOT_ALLOWED", (string?)(await Ask(Open, new { name = "pack_traveller" }))["status"]);
        Assert.Equal("ERROR_SHORT_ALBUM_ID_NOT_FOUND", await Choose(101));
        Assert.Equal("SUCCESS", await Choose((int)next["currentAlbum"]!["shortAlbumChoiceInfo"]!["choices"]![0]!["shortAlbumId"]!));
        Assert.Equal("ERROR_NOT_ALLOWED", await Choose(202));
        var chosen = await Read();
        Assert.Equal((201, false, 21), ((int)chosen["currentAlbum"]!["shortAlbumId"]!,
            (bool)chosen["currentAlbum"]!["shortAlbumChoiceInfo"]!["available"]!, (int)chosen["currentAlbumOverview"]!["itemsMaxCount"]!));
        Assert.Equal("1 3 8",
            string.Join(' ', chosen["currentAlbum"]!["collectionList"]!.AsArray().Where(collection => (bool)collection!["enabled"]!)
                .Select(collection => (int)collection!["collectionId"]!)));

        Task<string> Choose(int shortAlbumId) =>
            marta.Get<string>("mutation ($shortAlbumId: Int!) { startCollectionsShortAlbum(shortAlbumId:$shortAlbumId) { status } }",
                new { shortAlbumId });
    }

    [Fact]
    public async Task Whoever_has_yet_to_find_a_card_begins_the_first_album_again_and_needs_no_route()
    {
        await Start();
        world.Transact(() => Player.Album!.ExpireTs = world.Now);
        var album = (await Read())["currentAlbum"]!;
        Assert.Equal((1, false, time.GetUtcNow().AddDays(28).ToUnixTimeSeconds()),
            ((int)album["id"]!, (bool)album["shortAlbumChoiceInfo"]!["available"]!, (long)album["expireTs"]!));
    }

    [Fact]
    public async Task Other_players_have_albums_too()
    {
        await Start();
        var ids = world.Transact(() => world.Computers.All.Select(player => player.UserId).ToArray());
        var albums = await marta.Get<JsonNode?[]>(
            "query ($ids:[String]) {users(userIds: $ids) {collections {currentAlbumOverview {itemsOwnedCount itemsMaxCount clientProperties {name value}}}}}",
            new { ids });
        var found = albums.OfType<JsonNode>().Select(album => (int)album["itemsOwnedCount"]!).ToArray();
        Assert.True(found.Distinct().Count() > 3);
        Assert.All(found, count => Assert.InRange(count, 0, 55));
    }

    void Fill() => Player.Album!.Found.UnionWith(world.Settings.Albums.List[0].Collections.SelectMany(collection => collection.Items.Keys));
}
