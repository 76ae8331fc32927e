using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>What people meet in the computer players' clubs, and in their own, as days and weeks go by.</summary>
public sealed class ClubLifeTests : IAsyncLifetime
{
    readonly FakeTimeProvider time = new(new DateTimeOffset(2026, 2, 4, 18, 0, 0, TimeSpan.Zero));
    TestServer test = null!;
    Client marta = null!;

    World World => test.World;
    Player Marta => World.Players.Find("1")!;

    public async ValueTask InitializeAsync()
    {
        test = await TestServer.Start(new() { Time = time, Seed = 7, TokenLifetime = TimeSpan.FromDays(400) });
        marta = await test.SignIn("marta");
        await marta.UserId();
        World.Turn(() => Marta.Level = 6);
    }

    public async ValueTask DisposeAsync()
    {
        marta.Dispose();
        await test.DisposeAsync();
    }

    [Fact]
    public async Task A_member_sees_others_come_is_wanted_by_another_club_and_in_the_end_gets_this_one()
    {
        var club = Club("Felt and Fortune");
        Assert.Equal("SUCCESS", await Join(club));
        var (founder, before) = (club.Founder, club.Members.Select(member => member.Player).ToArray());
        var met = new List<string>();
        for (var day = 0; day < 15; day++)
        {
            await Play(matches: 6);
            if (club.Invitations.Count > 0) Meet("somebody is invited");
            if (club.Members.Exists(member => !before.Contains(member.Player))) Meet("somebody has joined");
            if (World.Membership.IsInvited(Marta)) Meet("another club invites her");
            if (club.Founder == Marta.Id) Meet("it is hers");
            Assert.True(World.Membership.HasSeat(club, except: Marta), "There is no seat for a friend of hers.");
            time.Sleep(days: 1);
        }
        Assert.Equal(["another club invites her", "it is hers", "somebody has joined", "somebody is invited"], met.Order());
        Assert.Equal("it is hers", met[^1]);
        Assert.Contains("club:newfounder", Letters);
        Assert.NotNull(club.Find(founder));
        Assert.Equal(World.Settings.Clubs.MaxMembers, World.Membership.SeatsOf(club));

        void Meet(string what)
        {
            if (!met.Contains(what)) met.Add(what);
        }
    }

    [Fact]
    public async Task Whoever_joined_before_that_was_written_down_has_to_wait_for_the_club_like_everybody()
    {
        var club = Club("Felt and Fortune");
        Assert.Equal("SUCCESS", await Join(club));
        World.Turn(() => club.Find(Marta.Id)!.Since = 0);
        for (var day = 0; day < 6; day++)
        {
            await Play(matches: 6);
            time.Sleep(days: 1);
        }
        Assert.NotEqual(Marta.Id, club.Founder);
    }

    [Theory]
    [InlineData(8), InlineData(30)]
    public async Task A_clock_that_was_ahead_for_an_evening_costs_nobody_their_seat(int days)
    {
        var club = Club("Night Owls");
        World.Turn(() =>
        {
            World.Membership.Invite(World.Players.Find(club.Founder)!, Marta);
            Assert.Equal("SUCCESS", World.Membership.AcceptInvitation(Marta, club));
        });
        await Play(matches: 1);

        time.Sleep(days);
        await marta.UserId();
        Assert.Null(club.Find(Marta.Id));
        time.Sleep(-days);
        await marta.UserId();
        Assert.Equal(club, World.Turn(() => World.Membership.ClubOf(Marta)));
        Assert.DoesNotContain("club:kicked", Letters);
    }

    /// <param name="description">What an older record says; null: it isn't older.</param>
    [Theory]
    [InlineData("Night Owls", null, true), InlineData("Night Owls", "Wise by night.", false), InlineData("Los Ases", null, false)]
    public async Task Only_a_club_that_says_so_makes_room_for_others_and_whoever_comes_back_has_their_seat_again(string name,
        string? description, bool makesRoom)
    {
        var club = Club(name);
        World.Turn(() =>
        {
            if (description != null) club.Card = club.Card with { Description = description };
            var founder = World.Players.Find(club.Founder)!;
            World.Membership.Invite(founder, Marta);
            Assert.Equal("SUCCESS", World.Membership.AcceptInvitation(Marta, club));
        });
        await Play(matches: 1);

        time.Sleep(days: 8);
        await marta.UserId();
        Assert.Equal(makesRoom, club.Find(Marta.Id) == null);
        Assert.Equal(makesRoom, Letters.Contains("club:kicked"));
        if (makesRoom)
            Assert.Equal("SUCCESS",
                (string?)(await marta.Ask($"mutation {{clubsAcceptInvite(clubId:\"{club.Id}\")}}"))["data"]!["clubsAcceptInvite"]);
        Assert.NotNull(club.Find(Marta.Id));
    }

    [Fact]
    public async Task One_club_is_always_full_and_the_last_seat_of_another_is_sometimes_promised()
    {
        var answers = new HashSet<string?>();
        for (var day = 0; day < 20; day++)
        {
            time.Sleep(days: 1);
            Assert.Equal("ERROR_CLUB_FULL", await Join(Club("Caffè Scala")));
            answers.Add(await Join(Club("The Soup Kitchen")));
            World.Turn(() => World.Membership.Leave(Marta));
        }
        Assert.Equal(["ERROR_CLUB_FULL_REQUESTS_PENDING", "SUCCESS"], answers.Order());
    }

    Club Club(string name) => World.Turn(() => World.Records.All<Club>().First(club => club.Card.Name == name));

    IEnumerable<string> Letters => World.Turn(() => Marta.Inbox.Select(message => message.Type).ToArray());

    async Task<string?> Join(Club club) => (string?)
        (await marta.Ask($"mutation {{clubsJoinPublicClub(clubId:\"{club.Id}\") {{status}}}}"))["data"]!["clubsJoinPublicClub"]!["status"];

    /// <summary>An evening of quick matches, which count for all missions. She wins them.</summary>
    async Task Play(int matches)
    {
        for (var i = 0; i < matches; i++)
        {
            time.Advance(TimeSpan.FromMinutes(10));
            await marta.UserId();
            World.Turn(() =>
            {
                var match = World.Matches.Begin(
                    World.Settings.Tables[3], "quick", [new(1, null, []), new(World.Computers.All[0].Id, null, [])]);
                World.Matches.Finish(match, 0, new(0, [0, 0], []), World.Features);
            });
        }
    }
}
