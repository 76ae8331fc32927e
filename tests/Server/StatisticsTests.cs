using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class StatisticsTests
{
    const string Profile = "query($userId:String!){user(userId:$userId){xp{status{level}} leagues{divisionId} clubs{membership{clubInfo{name}}} achievementItems{cardbacks{item{name type amount clientConfig} itemCounter} avatarFramesPermanent{itemCounter} tableBackgrounds{item{name} itemCounter}} statistics{category statsList{name value}}}}";

    readonly FakeTimeProvider time = new(new(2030, 1, 1, 12, 0, 0, TimeSpan.Zero));

    [Fact]
    public async Task Every_match_counts_towards_the_lifetime_and_monthly_figures()
    {
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(90) });
        var world = test.World;
        using var marta = await test.SignIn("marta");

        Play(isWon: true, RoundResult.BigGin, RoundResult.Knock);
        time.Sleep(days: 29);
        Play(isWon: false, RoundResult.Undercut);
        const string Both =
            "matchesPlayed 2, matchesWon 1, winRate 50, winStreak 1, gins 1, bigGins 1, undercuts 1, chipsWon 950, bestPrize 950, trophies 4";
        Assert.Equal(Both, await Figures(0));
        Assert.Equal(Both, await Figures(1));
        time.Sleep(days: 1);
        Assert.Equal(Both, await Figures(0));
        Assert.Equal(
            "matchesPlayed 1, matchesWon 0, winRate 0, winStreak 0, gins 0, bigGins 0, undercuts 1, chipsWon 0, bestPrize 0, trophies 0",
            await Figures(1));

        void Play(bool isWon, params RoundResult[] rounds) => world.Transact(() =>
        {
            var player = world.Players.Find("1")!;
            player.WinsInARow = isWon ? 1 : 0;
            var match = Results.Of(player, player, null, isWon, [.. rounds.Select(round => new WonRound(1, round, 10))]);
            match.Outcomes.CurrencyOutcome = new(500, isWon ? 950 : 0);
            match.Outcomes.TrophyOutcome = new(isWon ? 4 : -2, 0, false);
            world.Statistics.MatchFinished(match);
        });

        async Task<string> Figures(int category) =>
            string.Join(", ",
                (await Ask(marta, "1"))["statistics"]![category]!["statsList"]!.AsArray().Select(figure => $"{figure!["name"]} {figure["value"]}"));
    }

    [Fact]
    public async Task A_streak_that_went_on_after_a_match_lost_elsewhere_is_as_long_in_the_profile_as_in_the_result()
    {
        await using var test = await TestServer.Start(new() { Time = time });
        var world = test.World;
        using var marta = await test.SignIn("marta");
        Play(world.Settings.Tables[0], isWon: true);
        Play(world.Settings.Tables[0], isWon: true);
        Play(null, isWon: false);
        Play(world.Settings.Tables[0], isWon: true);
        Assert.Equal(3, await marta.Get<int>("{me {winStreak {currentProgress}}}"));
        Assert.Equal("3", (await Ask(marta, "1"))["statistics"]![0]!["statsList"]!.AsArray()
            .Where(figure => (string?)figure!["name"] == "winStreak").Select(figure => (string?)figure!["value"]).Single());

        void Play(Stake? table, bool isWon) => world.Play(world.Players.Find("1")!, table, isWon);
    }

    [Fact]
    public async Task What_computer_players_have_done_fits_their_level()
    {
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(90) });
        var world = test.World;
        using var marta = await test.SignIn("marta");
        var all = world.Transact(() => world.Computers.All.Select(computer => (Id: computer.UserId, computer.Level)).ToArray());
        var lately = new HashSet<int>();
        for (var visit = 0; visit < 3; visit++, time.Sleep(days: 25))
            foreach (var (id, level) in all)
            {
                var player = await Ask(marta, id);
                Assert.True(level >= 6 || player["clubs"]!["membership"] == null);
                Assert.Equal(level >= 4, player["leagues"] != null);
                // All other tabletops are sold.
                Assert.All(player["achievementItems"]!["tableBackgrounds"]!.AsArray(),
                    won => Assert.Equal("background_harbour", (string?)won!["item"]!["name"]));
                var figures =
                    player["statistics"]!.AsArray()
                        .Select(category => category!["statsList"]!.AsArray()
                            .ToDictionary(figure => (string)figure!["name"]!, figure => int.Parse((string)figure!["value"]!))).ToArray();
                Assert.All(figures, of => Assert.True(of["matchesWon"] <= of["matchesPlayed"] && of["bigGins"] <= of["gins"]));
                Assert.All(figures, of => Assert.Equal(of["matchesWon"] > 0, of["winStreak"] > 0));
                Assert.All(figures[0].Keys.Where(name => name != "winRate"), name => Assert.True(figures[1][name] <= figures[0][name]));
                // Even players who lose every match reach the next level at some point.
                var most = Enumerable.Range(1, level).Sum(world.Settings.StepOf) / world.Settings.MatchExperience.Loss;
                Assert.InRange(figures[0]["matchesPlayed"], 1, most);
                if (id == all[^1].Id) lately.Add(figures[1]["matchesPlayed"]);
            }
        Assert.Equal(3, lately.Count);
        // Computer players of the highest levels have won more.
        Assert.True(await Won(all[^5..]) > await Won(all[..5]));

        async Task<int> Won((string Id, int)[] players)
        {
            var count = 0;
            foreach (var (id, _) in players)
                count += (await Ask(marta, id))["achievementItems"]!["cardbacks"]!.AsArray().Sum(won => (int)won!["itemCounter"]!);
            return count;
        }
    }

    [Fact]
    public async Task Only_what_was_won_is_an_achievement()
    {
        await using var test = await TestServer.Start();
        var world = test.World;
        using var marta = await test.SignIn("marta");
        Assert.Empty((await Ask(marta, "1"))["achievementItems"]!["cardbacks"]!.AsArray());
        world.Transact(() =>
        {
            var player = world.Players.Find("1")!;
            world.Inventory.Grant(player, new Goods("cardback_onyx", 1));
            world.Shop.Sell(player, world.Settings.Shop.Products.First(product => product.Id == "cardback_gold"));
            player.WonAgain["cardback_onyx"] = 2;
        });
        var won = Assert.Single((await Ask(marta, "1"))["achievementItems"]!["cardbacks"]!.AsArray())!;
        Assert.Equal(("cardback_onyx", 3), ((string?)won["item"]!["name"], (int)won["itemCounter"]!));
    }

    static Task<JsonNode> Ask(Client client, string userId) => client.Get<JsonNode>(Profile, new { userId });
}
