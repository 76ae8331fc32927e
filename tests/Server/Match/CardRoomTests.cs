using System.Text.Json.Nodes;

namespace GinRummy.Server.Tests;

public sealed class CardRoomTests
{
    const string Outcome = "query($id:String!){me{gameOutcomes(competitionId:$id){gameOutcome{win score opponentScore} currencyOutcome{entryFee winnings} trophyOutcome{trophiesDiff} xpOutcome{increments{xp detail{id value}} status{level progression{complete current}} rewards{level}} leaguesOutcome{points}}}}";

    static readonly ServerOptions hurry = new() { SettingsFile = Path.Combine(AppContext.BaseDirectory, "assets", "server", "extra", "hurry.json") };

    [Theory]
    [InlineData("target"), InlineData("quick"), InlineData("oklahoma")]
    public async Task A_whole_match_against_the_computer(string variant)
    {
        await using var test = await TestServer.Start(hurry with { Seed = 1 });
        using var marta = await PlainClient.SignIn(test, "marta");
        using var news = await marta.Account.Listen();
        Assert.Null(await marta.Search(variant));
        Assert.Equal(4500, await marta.Account.Chips());
        await marta.Connect();
        var end = await marta.Play();

        var results = end["accumulatedResults"]!.AsArray().Select(result => (int)result!["score"]!).ToArray();
        var own = int.Parse(marta.Seat, null);
        var won = results[own] > results[1 - own];
        Assert.Equal("REGULAR_END", (string?)end["type"]);
        Assert.Equal(won ? 5450 : 4500, await marta.Account.Chips());

        string? message;
        while (!(message = await news.Receive())!.Contains("availableResults", StringComparison.Ordinal)) ;
        Assert.Contains(marta.TableId, message);
        var outcome = (await marta.Account.Ask(Outcome, new { id = marta.TableId }))["data"]!["me"]!["gameOutcomes"]!;
        Assert.Equal((won, results[own], won ? 950 : 0), ((bool)outcome["gameOutcome"]!["win"]!, (int)outcome["gameOutcome"]!["score"]!, (int)outcome["currencyOutcome"]!["winnings"]!));
        Assert.Equal(won ? 50 : 10, (int)outcome["xpOutcome"]!["increments"]!["xp"]!);
    }
}
