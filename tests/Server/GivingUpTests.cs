using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class GivingUpTests
{
    const string Tower =
        """{"key":"automatch","value":{"variant":"quick","competitionType":"specialEventsWinStreak","specialEventsWinStreakModeId":1}}""";

    /// <param name="when">The message upon which the player leaves.</param>
    [Theory]
    [InlineData(null, "roundSetup", false), InlineData(null, "discardRequest", false), InlineData(null, "roundEnded", true)]
    [InlineData(Tower, "roundSetup", false), InlineData(Tower, "discardRequest", false)]
    public async Task Whoever_gives_up_before_the_first_round_is_over_only_loses(string? search, string when, bool isPlayed)
    {
        // A tower is open, and the clubs count all matches.
        var time = new FakeTimeProvider(new(2026, 3, 13, 18, 0, 0, TimeSpan.Zero));
        await using var test = await TestServer.Start(new() { Time = time, Seed = 1, SettingsFile = TestServer.Extra("hurry") });
        using var marta = await PlainClient.SignIn(test, "marta");
        var world = test.World;
        world.Transact(() => (Marta().Level, Marta().MatchesPlayed, Marta().MatchesWon) = (10, 20, 10));
        await marta.Account.Post("/shop/v4/purchase", new[] { new { productId = "tower_lantern", consume = "True" } });
        world.Transact(() =>
        {
            Marta().Missions.All = [new("play", 0, 5)];
            Marta().Trophies["2"] = 40;
            world.Membership.Enter(Marta(), world.Records.All<Club>().First(club => world.Membership.HasSeat(club)));
        });
        var before = world.Transact(Belongings);

        await test.Pass(time, search == null ? marta.Search() : marta.Join(search));
        await marta.Account.Ask("mutation ($match:String) {tryGrantCollectionsPack(competitionId:$match) {status}}",
            new { match = marta.TableId });
        await marta.Connect();
        await test.Pass(time, marta.Play(async (key, _) =>
        {
            if (key == when) await marta.Say($$"""{"eventName":"leaveGame","turnBound":false,"slotIndex":{{marta.Seat}}}""");
        }));

        var (gain, loss) = (isPlayed ? 1 : 0, search == null);
        Assert.Equal(
            (gain, gain, gain, isPlayed, isPlayed, isPlayed, before.Chips - (loss ? 500 : 0), before.Trophies - (loss ? 2 : 0), loss ? 3 : 2),
            world.Transact(Belongings));

        Player Marta() => world.Players.Find(1)!;

        (long Packs, int Mission, int Club, bool HasExperience, bool IsInLeague, bool IsJudged, long Chips, long Trophies, int Hearts)
            Belongings() => (
                world.Settings.Albums.Packs.Keys.Sum(Marta().Has), Marta().Missions.All[0].Progress,
                world.Membership.ClubOf(Marta())!.Find(1)!.Progress, Marta().Experience > 0, world.Leagues.GroupOf(Marta()) != null,
                Marta().Strength != Computers.Newcomer, Marta().Has("chips"), Marta().Trophies.Values.Sum(), Marta().Climbs[1].Lives);
    }
}
