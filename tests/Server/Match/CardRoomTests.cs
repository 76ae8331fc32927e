using System.Net.Http.Json;
using System.Net.WebSockets;
using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class CardRoomTests
{
    const string Outcome = "query($id:String!){me{gameOutcomes(competitionId:$id){gameOutcome{win score opponentScore} currencyOutcome{entryFee winnings} trophyOutcome{trophiesDiff} xpOutcome{increments{xp detail{id value}} status{level progression{complete current}} rewards{level}} leaguesOutcome{points}}}}";

    const string Loaded = "{\"eventName\":\"loaded\",\"turnBound\":false}";

    static readonly ServerOptions Hurry = new() { SettingsFile = TestServer.Extra("hurry") };

    /// <summary>Just as quick, but with a longer search, so that two players find each other even on a busy machine.</summary>
    static readonly ServerOptions Patient = Hurry with { SettingsFile = WriteLongerSearch() };

    static string WriteLongerSearch()
    {
        var file = Path.Combine(AppContext.BaseDirectory, "patient.json");
        File.WriteAllText(file, File.ReadAllText(Hurry.SettingsFile!)
            .Replace("\"search\": 0.2, \"alone\": 0.2", "\"search\": 60, \"alone\": 60", StringComparison.Ordinal));
        return file;
    }

    [Theory]
    [InlineData("target"), InlineData("quick")]
    public async Task A_whole_match_against_the_computer(string variant)
    {
        await using var test = await TestServer.Start(Hurry with { Seed = 1 });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var news = await marta.Account.Listen();
        Assert.Null(await marta.Search(variant));
        Assert.Equal(4500, await marta.Account.Chips());
        await marta.Connect();
        var end = await marta.Play();

        var (own, other) = marta.Scores(end);
        var won = own > other;
        Assert.Equal("REGULAR_END", (string?)end["type"]);
        // A first match that is lost is paid back.
        Assert.Equal(won ? 5450 : 5000, await marta.Account.Chips());

        string? message;
        while (!(message = await news.Receive())!.Contains("availableResults", StringComparison.Ordinal)) ;
        Assert.Contains(marta.TableId, message);
        var outcome = await marta.Account.Get<JsonNode>(Outcome, new { id = marta.TableId });
        Assert.Equal((won, own, won ? 950 : 0),
            ((bool)outcome["gameOutcome"]!["win"]!, (int)outcome["gameOutcome"]!["score"]!, (int)outcome["currencyOutcome"]!["winnings"]!));
        var moreRounds = marta.Heard.Count(message => (string?)message["key"] == "roundEnded") - 1;
        Assert.Equal((won ? 50 : 10) + 20 * moreRounds, (int)outcome["xpOutcome"]!["increments"]!["xp"]!);
    }

    [Fact]
    public async Task Two_players_who_search_at_the_same_time_meet_and_broken_connections_lose_nothing()
    {
        await using var test = await TestServer.Start(Patient with { Seed = 2 });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        Assert.Equal([null, null], await Task.WhenAll(marta.Search("quick"), otto.Search("quick")));
        Assert.Equal((marta.TableId, await marta.Account.UserId(), await otto.Account.UserId()),
            (otto.TableId, otto.Opponent, marta.Opponent));
        await Task.WhenAll(marta.Connect(), otto.Connect());
        var id = marta.TrackingId;

        var heard = 0;
        var ends = await Task.WhenAll(otto.Play(), marta.Play(async (_, _) =>
        {
            if (++heard % 3 != 0) return;
            marta.Cut();
            await marta.Connect();
        }));
        Assert.Equal(id, marta.TrackingId);
        Assert.Equal(ends[0].ToJsonString(), ends[1].ToJsonString());
        Assert.Equal([5000, 5450], new[] { await marta.Account.Chips(), await otto.Account.Chips() }.Order());

        // Players who come back after the end are told of it again. By then the notice that a client has left means nothing.
        await Leave(marta, marta.TrackingId);
        await marta.Connect();
        Assert.Equal(10450, await marta.Account.Chips() + await otto.Account.Chips());
    }

    [Fact]
    public async Task Players_who_leave_or_stay_away_lose_once()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await StartPatiently(time);
        using var marta = await PlainClient.SignIn(test, "marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        foreach (var (way, chips) in new[] { ("leaveGame", 5450), ("notice", 5900), ("away", 6350), ("timeout", 6800) })
        {
            await Sit(test, time, marta, otto);
            // Players can't give up somebody else's seat.
            await Leave(marta, otto.TrackingId);
            await marta.Say($$"""{"eventName":"leaveGame","turnBound":false,"slotIndex":{{otto.Seat}}}""");
            if (way == "leaveGame") await otto.Say($$"""{"eventName":"leaveGame","turnBound":false,"slotIndex":{{otto.Seat}}}""");
            if (way == "notice") await Leave(otto, otto.TrackingId);
            if (way == "away") otto.Cut();

            await test.Pass(time, marta.Play());
            Assert.Equal(["playerLeft", "gameEnded"], marta.Heard[^2..].Select(message => (string?)message["key"]));
            var end = marta.Heard[^1]["value"]!;
            // Until then she has played on, and may have won a round.
            var score = (int)end["gameResults"]![0]!["score"]!;
            Assert.Equal(
                $$"""{"type":"ONLY_ONE_PLAYER_REMAINING","accumulatedResults":[{"playerIndex":{{marta.Seat}},"score":{{score}}}],"gameResults":[{"playerIndex":{{marta.Seat}},"score":{{score}}}]}""", end.ToJsonString());
            time.Advance(TimeSpan.FromMinutes(2));
            Assert.Equal(chips, await marta.Account.Chips());
        }
        // The first match that they lost was paid back.
        Assert.Equal(3500, await otto.Account.Chips());
    }

    [Fact]
    public async Task Where_the_computer_plays_for_nobody_two_people_meet_again_and_again()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time, SettingsFile = TestServer.Extra("alone") });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        await Sit(test, time, marta, otto);
        await otto.Say($$"""{"eventName":"leaveGame","turnBound":false,"slotIndex":{{otto.Seat}}}""");
        await Until(marta, "gameEnded");

        var first = marta.TableId;
        await Find(test, time, marta, otto);
        var second = marta.TableId;
        Assert.NotEqual(first, second);
        // This time Otto doesn't come to the table.
        await marta.Connect();
        await marta.Say(Loaded);
        await test.Pass(time, Until(marta, "joinTimeout"));
        await Find(test, time, marta, otto);
        Assert.NotEqual(second, marta.TableId);
    }

    [Fact]
    public async Task Nobody_pays_or_waits_for_a_match_that_the_other_player_left_before_it_began()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var otto = new PlainClient(await test.SignIn("otto")) { LeavesWhenFound = true };
        var search = marta.Search();
        Assert.Equal("left", await otto.Search());
        await test.Pass(time, search);
        Assert.Equal(("TableRemoved", 5000, 5000), (await search, await marta.Account.Chips(), await otto.Account.Chips()));
    }

    [Fact]
    public async Task Fees_come_back_when_a_match_cannot_be_played()
    {
        var (data, after) = (Directory.CreateTempSubdirectory("gin-table").FullName,
            Directory.CreateTempSubdirectory("gin-killed").FullName);
        var time = new FakeTimeProvider(TestServer.Evening);
        await using (var test = await TestServer.Start(new() { Time = time, DataFolder = data }))
        {
            using var marta = await PlainClient.SignIn(test, "marta");
            await test.Pass(time, marta.Search());
            Assert.Equal(4500, await marta.Account.Chips());
            // What is on the disk now is all that is left if the process is killed.
            foreach (var file in Directory.GetFiles(data, "players.db*")) File.Copy(file, Path.Combine(after, Path.GetFileName(file)));
            await marta.Connect();
            await test.Pass(time, Until(marta, "joinTimeout"));
            Assert.Equal(5000, await marta.Account.Chips());
        }
        for (var start = 0; start < 2; start++)
            await using (var test = await TestServer.Start(new() { DataFolder = after }))
            {
                using var marta = await test.SignIn("marta");
                Assert.Equal(5000, await marta.Chips());
            }
        Directory.Delete(data, true);
        Directory.Delete(after, true);
    }

    [Fact]
    public async Task Whatever_is_not_allowed_is_refused_and_the_match_goes_on()
    {
        await using var test = await TestServer.Start(Hurry with { Seed = 4 });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        // In a match of several rounds it is certainly her turn once.
        Assert.Null(await marta.Search(more: ""","tableType":7,"xp_boost":"chips" """));
        Assert.Equal("ERROR-1", await otto.Search(table: "8"));
        Assert.Equal("ERROR-1", await otto.Search(variant: "poker"));
        test.Backstage.SetBalance("chips", 499, await otto.Account.UserId());
        Assert.Equal("ERROR-5", await otto.Search());

        await otto.Connect(marta.TableId);
        Assert.Equal("""{"id":1000000,"key":"error","value":"NO_GAME_OPEN"}""", (await otto.Hear())[0].ToJsonString());

        await marta.Connect();
        var refused = 0;
        await marta.Play(async (key, value) =>
        {
            if (key == "invalidMove") refused++;
            if (refused > 0 || key != "discardRequest") return;
            foreach (var nonsense in new[]
            {
                "{", "[]", "null", "7",
                """{"eventName":"discardResponse","eventProperties":{"response":"DISCARD","discardedCard":{"rank":"ELEVEN","suit":"HEARTS"}}}""",
                """{"eventName":"pretermGameFinish","turnBound":false,"eventProperties":{"winner":0}}""",
                """{"eventName":"shuffle","turnBound":false}""",
                """{"eventName":"drawResponse","turnBound":false,"eventProperties":{"response":"DRAW_STOCK_PILE"}}""",
                """{"eventName":"sendChatMessage","turnBound":false,"eventProperties":{"msg":"a | b"}}""",
                $$$"""{"eventName":"drawResponse","turnBound":true,"eventProperties":{"response":"{{{new string('x', 60_000)}}}"}}""",
            }) await marta.Say(nonsense);
            await marta.Say("""{"eventName":"drawResponse","turnBound":true,"eventProperties":{"response":"PASS"}}""");
        });
        Assert.NotEqual(0, refused);
        var after = marta.Heard[(marta.Heard.FindIndex(message => (string?)message["key"] == "invalidMove") + 1)];
        Assert.Equal(("discardRequest", ""), ((string?)after["key"], (string?)after["value"]!["response"]));
        Assert.Contains(marta.Heard, message => (string?)message["value"]?["message"] == "a | b");
        Assert.Contains("\"shuffle\"", Assert.Single(test.Errors));
        test.Errors.Clear();
        // The table keeps what it says, so nobody can make it repeat a book.
        Assert.All(marta.Heard, message => Assert.InRange(message.ToJsonString().Length, 0, 10_000));
    }

    [Theory]
    [InlineData(true, false, 4500), InlineData(false, false, 5000), InlineData(true, true, 5000)]
    public async Task Players_who_have_gone_from_a_table_when_the_game_is_closed_have_lost_unless_the_system_closes_it(
        bool hasGone, bool isInterrupted, int chips)
    {
        var options = Hurry with { DataFolder = Directory.CreateTempSubdirectory("gin-closed").FullName };
        await using (var test = await TestServer.Start(options))
        {
            using var marta = await PlainClient.SignIn(test, "marta");
            // Only the first match that a player loses is paid back.
            var player = await marta.Account.UserId();
            test.World.Transact(() => test.World.Players.Find(player)!.MatchesPlayed = 1);
            // The opponent may knock at once, which would end a quick match.
            await marta.Search();
            await marta.Connect();
            await marta.Say(Loaded);
            await Until(marta, "drawRequest");
            if (hasGone)
            {
                marta.Cut();
                while (test.World.Transact(() => test.World.CardRoom.Find(marta.TableId)!.Seats.Any(seat => seat.IsThere)))
                    await Task.Delay(1, TestServer.Cancel);
            }
            test.Server.IsInterrupted = isInterrupted;
            await test.Server.DisposeAsync();
        }
        await using (var next = await TestServer.Start(options))
        {
            using var again = await next.SignIn("marta");
            Assert.Equal(chips, await again.Chips());
        }
        Directory.Delete(options.DataFolder, true);
    }

    [Fact]
    public async Task Whoever_is_still_at_a_table_when_the_system_closes_the_opponents_game_has_won()
    {
        var options = Patient with { DataFolder = Directory.CreateTempSubdirectory("gin-closed").FullName };
        await using (var test = await TestServer.Start(options))
        {
            using var marta = await PlainClient.SignIn(test, "marta");
            using var otto = await PlainClient.SignIn(test, "otto");
            await Task.WhenAll(marta.Search(), otto.Search());
            await Task.WhenAll(marta.Connect(), otto.Connect());
            await Task.WhenAll(marta.Say(Loaded), otto.Say(Loaded));
            await Until(marta, "roundSetup");
            marta.Cut();
            test.Server.IsInterrupted = true;
            await test.Server.DisposeAsync();
        }
        await using (var next = await TestServer.Start(options))
        {
            using var again = await next.SignIn("otto");
            Assert.Equal(5450, await again.Chips());
        }
        Directory.Delete(options.DataFolder, true);
    }

    [Fact]
    public async Task A_feature_that_fails_costs_nobody_their_winnings()
    {
        await using var test =
            await TestServer.Start(
                Patient with { Seed = 7, Features = world => [.. Feature.All(world), new Clumsy(world), new Generous(world)] });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        await Task.WhenAll(marta.Search(more: ""","xp_boost":"xp_boost","trophy_boost":"trophy_boost" """), otto.Search());
        await Task.WhenAll(marta.Connect(), otto.Connect());
        var turns = 40;
        await Task.WhenAll(marta.Play(), otto.Play(async (key, _) =>
        {
            if (key == "drawRequest" && turns-- == 0)
                await otto.Say($$"""{"eventName":"leaveGame","turnBound":false,"slotIndex":{{otto.Seat}}}""");
        }));

        Assert.Contains("Clumsy", Assert.Single(test.Errors));
        test.Errors.Clear();
        const string Belongings = "{me{inventory{currencies{chips gems}} tablesSelection{tables{trophies{curr}}}}}";
        Assert.StartsWith(
            """{"data":{"me":{"inventory":{"currencies":{"chips":5450,"gems":51}},"tablesSelection":{"tables":[{"trophies":{"curr":0}},{"trophies":{"curr":8}},""",
            (await marta.Account.Ask(Belongings)).ToJsonString());
        var outcome = await marta.Account.Get<JsonNode>(Outcome, new { id = marta.TableId });
        Assert.Equal(
            """{"increments":{"xp":100,"detail":[{"id":"win","value":"30"},{"id":"firstWinOfTheDay","value":"20"},{"id":"xpBoostMultiplier","value":"50"}]},"status":{"level":2,"progression":{"complete":150,"current":0}},"rewards":[{"level":2}]}""",
            outcome["xpOutcome"]!.ToJsonString());
        Assert.Equal((5000, 51), (await otto.Account.Chips(), await otto.Account.Gems()));
    }

    sealed class Clumsy(World world) : Feature
    {
        public override void MatchFinished(FinishedMatch match)
        {
            world.Inventory.Grant(match.Player, new Goods("gems", 1000));
            throw new InvalidOperationException("Where was I?");
        }
    }

    sealed class Generous(World world) : Feature
    {
        public override void MatchFinished(FinishedMatch match) => world.Inventory.Grant(match.Player, new Goods("gems", 1));
    }

    [Fact]
    public async Task A_wish_that_comes_late_by_an_older_line_does_not_end_the_search_of_the_newer_one()
    {
        await using var test = await TestServer.Start(Patient);
        using var newer = await PlainClient.SignIn(test, "marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        var search = Task.FromResult<string?>("");
        using var older = new PlainClient(await test.SignIn("marta"))
        {
            Delay = async () =>
            {
                search = newer.Search();
                while (!test.World.Transact(() => test.World.Lobby.IsWaiting(test.World.Players.Find("1")!)))
                    await Task.Delay(10, TestServer.Cancel);
            },
        };
        Assert.Equal("ERROR-1", await older.Search());
        Assert.Equal([null, null], await Task.WhenAll(search, otto.Search()));
    }

    [Fact]
    public async Task One_player_challenges_another()
    {
        await using var test = await TestServer.Start(Hurry with { Seed = 6 });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        using var news = await otto.Account.Listen();
        var invitation =
            $$$"""{"key":"createDC","value":{"variant":"quick","opponentsList":"{{{await otto.Account.UserId()}}}","isRematch":false}}""";

        // A stranger's challenge is refused, and the other player never hears of it.
        Assert.EndsWith("\"timeout\":false}", await marta.Join(invitation));
        await marta.Account.Change("sendBuddyInvitation", await otto.Account.UserId());
        await otto.Account.Change("acceptBuddyInvitation", await marta.Account.UserId());
        // The same goes for a friend whose challenges are blocked.
        await otto.Account.Ask($"mutation {{blockChallengesRequestFromUser(userId:\"{await marta.Account.UserId()}\")}}");
        Assert.EndsWith("\"timeout\":false}", await marta.Join(invitation));
        await otto.Account.Ask($"mutation {{unblockChallengesRequestFromUser(userId:\"{await marta.Account.UserId()}\")}}");

        // A player who invites again, perhaps on another device, waits only there.
        var first = marta.Join(invitation);
        var id = await ChallengeId();
        var refused = marta.Join(invitation);
        Assert.Equal(("ERROR-1", id), (await first, await ChallengeId()));
        id = await ChallengeId();
        // Only the invited player can answer.
        Assert.Equal("ERROR-7", await marta.Join(Answer("acceptDC", id)));
        // What they answer on one device is over on the others, too.
        using (var other = await PlainClient.SignIn(test, "otto")) _ = other.Join(Answer("refuseDC", id));
        Assert.Equal(($$"""{"challengeId":"{{id}}","timeout":false}""", id), (await refused, await ChallengeId()));

        var accepted = marta.Join(invitation);
        id = await ChallengeId();
        Assert.Equal([null, null], await Task.WhenAll(accepted, otto.Join(Answer("acceptDC", id))));
        Assert.Equal((marta.TableId, id), (otto.TableId, await ChallengeId()));
        Assert.Equal((4900, 5000), (await marta.Account.Chips(), await otto.Account.Chips()));
        await Task.WhenAll(marta.Connect(), otto.Connect());
        var scores = marta.Scores((await Task.WhenAll(marta.Play(), otto.Play()))[0]);
        // Who invites pays, except for a first match that is lost.
        Assert.Equal((scores.Own > scores.Other ? 4900 : 5000, 5000), (await marta.Account.Chips(), await otto.Account.Chips()));
        Assert.Equal("ERROR-7", await otto.Join(Answer("acceptDC", id)));

        // Both want a rematch, but not the same one. Marta was first.
        accepted = marta.Join(invitation);
        id = await ChallengeId();
        var reply = invitation.Replace(await otto.Account.UserId(), await marta.Account.UserId()).Replace("quick", "oklahoma");
        Assert.Equal([null, null], await Task.WhenAll(accepted, otto.Join(reply)));
        Assert.Equal((marta.TableId, id), (otto.TableId, await ChallengeId()));
        Assert.Equal("quick", test.Backstage.World.Transact(() => test.Backstage.World.Records.Find<RunningMatch>(otto.TableId)!.Variant));

        async Task<string> ChallengeId()
        {
            while (true)
                if ((JsonNode.Parse((await news.Receive())!)!["value"] as JsonObject)?["challengeId"] is { } challenge)
                    return (string)challenge!;
        }

        static string Answer(string key, string challenge) =>
            $$$"""{"key":"{{{key}}}","value":{"accept":true,"challengeId":"{{{challenge}}}"}}""";
    }

    [Fact]
    public async Task Players_who_flood_the_server_disturb_nobody_and_can_play_on()
    {
        await using var test = await TestServer.Start(Hurry with { Seed = 5 });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        await marta.Search("quick");
        await marta.Connect();
        await marta.Say(Loaded);
        var flood = Task.Run(async () =>
        {
            for (var i = 0; i < 100; i++)
                await marta.Say(i % 2 == 0 ? """{"eventName":"discardResponse","eventProperties":{"response":"KNOCK"}}""" : "nonsense");
            await marta.Say(new string('x', 10_000_000));
        }, TestServer.Cancel);

        await otto.Search("quick");
        await otto.Connect();
        await otto.Play();
        try { await flood; }
        catch (Exception error) when (error is WebSocketException or IOException) { }
        await marta.Connect();
        await marta.Play();
    }

    [Theory]
    [InlineData("""{"key":"automatch","value":7}"""), InlineData("""{"key":"automatch","value":{"variant":"\ud800"}}"""),
        InlineData("""{"key":[]}""")]
    [InlineData("""{"key":"automatch","value":{"variant":"quick","variant":{},"tableConfigId":null}}"""), InlineData("[[[["),
        InlineData("")]
    public async Task The_lobby_survives_what_it_does_not_understand(string nonsense)
    {
        await using var test = await TestServer.Start(Hurry);
        using var marta = await PlainClient.SignIn(test, "marta");
        marta.Preamble = nonsense;
        await marta.Search();
        Assert.Null(await marta.Search());
    }

    /// <summary>However long it takes players to get to the lobby, they play against each other and not against the computer.</summary>
    static async Task<TestServer> StartPatiently(FakeTimeProvider time)
    {
        var settings = Path.GetTempFileName();
        File.WriteAllText(settings, """{ "settings": { "waits": { "alone": 100 } } }""");
        var test = await TestServer.Start(new() { Time = time, SettingsFile = settings });
        File.Delete(settings);
        return test;
    }

    static async Task Sit(TestServer test, FakeTimeProvider time, PlainClient one, PlainClient other)
    {
        await Find(test, time, one, other);
        await Task.WhenAll(one.Connect(), other.Connect());
        await other.Say(Loaded);
        await one.Say(Loaded);
        await Until(other, "drawRequest");
    }

    /// <summary>Both look for a match. Time passes once both are in the lobby.</summary>
    static async Task Find(TestServer test, FakeTimeProvider time, PlainClient one, PlainClient other)
    {
        PlainClient[] players = [one, other];
        var ids = await Task.WhenAll(players.Select(player => player.Account.UserId()));
        var searches = Task.WhenAll(players.Select(player => player.Search()));
        while (!test.World.Transact(() => Array.TrueForAll(ids, id => test.World.Lobby.IsWaiting(test.World.Players.Find(id)!))))
            await Task.Delay(1, TestServer.Cancel);
        await test.Pass(time, searches);
    }

    static async Task Until(PlainClient client, string key)
    {
        while (!client.Heard.Exists(message => (string?)message["key"] == key)) await client.Hear();
    }

    static async Task Leave(PlainClient client, string trackingId)
    {
        var notice = new { eventName = "leaveGame", turnBound = false, eventProperties = new { uuid = trackingId } };
        (await client.Account.Http.PostAsJsonAsync("/vl/gameserver/rest-dev/generic/leaveGame?X-Fixed-FE=local", notice,
            TestServer.Cancel)).EnsureSuccessStatusCode();
    }
}
