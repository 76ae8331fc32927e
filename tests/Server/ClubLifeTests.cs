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
        World.Transact(() => Marta.Level = 6);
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
        var before = club.Members.Select(member => member.Player).ToArray();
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
        Assert.Equal(World.Settings.Clubs.MaxMembers, World.Membership.SeatsOf(club));

        void Meet(string what)
        {
            if (!met.Contains(what)) met.Add(what);
        }
    }

    [Fact]
    public async Task Somebody_without_a_club_who_declines_an_invitation_has_a_week_of_peace()
    {
        var (invited, club) = (new List<int>(), Club("Night Owls"));
        for (var day = 0; day < 10; day++)
        {
            await Play(matches: 1);
            time.Advance(TimeSpan.FromHours(1));
            await Play(matches: 1);
            if (World.Transact(() => World.Records.All<Club>().FirstOrDefault(IsInviting)) is { } other)
            {
                invited.Add(day);
                club = other;
            }
            // On most days there is no invitation any more, and nothing changes.
            await marta.Get<string>($"mutation {{clubsCancelInvite(clubId:\"{club.Id}\", toUserId:\"{Marta.UserId}\")}}");
            time.Sleep(days: 1);
        }
        Assert.Equal([0, 7], invited);

        bool IsInviting(Club club) => club.Invitations.Exists(invitation => invitation.Player == Marta.Id);
    }

    [Theory]
    [InlineData("Night Owls", true), InlineData("Los Ases", false)]
    public async Task Only_a_club_that_says_so_makes_room_for_others_when_somebody_misses_a_whole_mission(string name, bool makesRoom)
    {
        var club = Club(name);
        await JoinByInvitation(club);
        time.Sleep(days: 3);
        await marta.UserId();
        Assert.NotNull(club.Find(Marta.Id));

        time.Sleep(days: 5);
        await marta.UserId();
        Assert.Equal(makesRoom, club.Find(Marta.Id) == null);
        Assert.Equal(makesRoom, Letters.Contains("club:kicked"));
    }

    [Fact]
    public async Task Whoever_was_in_a_club_before_it_made_room_for_others_stays_and_reads_that_it_does()
    {
        var club = Club("Night Owls");
        await JoinByInvitation(club);
        var text = club.Card.Description;
        World.Transact(() => (club.Find(Marta.Id)!.Since, club.Card) = (0, club.Card with { Description = "Wise by night." }));
        time.Sleep(days: 15);
        await marta.UserId();
        Assert.NotNull(club.Find(Marta.Id));
        Assert.Equal(text, club.Card.Description);
    }

    [Fact]
    public async Task A_founder_who_has_been_away_for_a_month_keeps_only_their_seat()
    {
        var club = await FoundWithOthers();
        time.Sleep(days: 29);
        await marta.UserId();
        Assert.Equal(Marta.Id, club.Founder);
        await Play(matches: 1);
        time.Sleep(days: 31);
        await marta.UserId();
        Assert.NotEqual(Marta.Id, club.Founder);
        Assert.NotNull(club.Find(Marta.Id));
        Assert.Contains("club:founder:replaced", Letters);

        // The letter is about the club that they are in. If they leave it, it would speak of the next one.
        World.Transact(() => World.Membership.Leave(Marta));
        Assert.DoesNotContain("club:founder:replaced", Letters);
    }

    [Fact]
    public async Task Whoever_has_led_a_club_keeps_their_seat_also_where_others_make_room()
    {
        var club = Club("Night Owls");
        await JoinByInvitation(club);
        World.Transact(() => World.Membership.HandOver(club, Marta.Id));
        foreach (var days in new[] { 31, 8 })
        {
            time.Sleep(days);
            await marta.UserId();
            Assert.NotEqual(Marta.Id, club.Founder);
            Assert.NotNull(club.Find(Marta.Id));
        }
    }

    [Fact]
    public async Task What_a_founder_has_written_about_a_club_stays_when_somebody_else_leads_it()
    {
        var club = Club("Los Ases");
        await JoinByInvitation(club);
        World.Transact(() => World.Membership.HandOver(club, Marta.Id));
        World.Transact(() => club.Card = club.Card with { Description = "Friends of Marta." });
        foreach (var days in new[] { 31, 1 })
        {
            time.Sleep(days);
            await marta.UserId();
        }
        Assert.NotEqual(Marta.Id, club.Founder);
        Assert.Equal("Friends of Marta.", club.Card.Description);
    }

    [Fact]
    public async Task Nobody_is_made_the_founder_of_a_club_while_they_are_away()
    {
        var club = Club("Felt and Fortune");
        await Join(club);
        World.Transact(() => club.Find(Marta.Id)!.Missions = World.Settings.Clubs.Pace.Heir - 1);
        await Play(matches: 6);
        time.Sleep(days: 35);
        await marta.UserId();
        Assert.DoesNotContain("club:founder:replaced", Letters);
    }

    [Fact]
    public async Task A_small_club_is_sometimes_full_and_its_last_seat_is_sometimes_promised()
    {
        var answers = new HashSet<string>();
        for (var day = 0; day < 90; day++)
        {
            time.Sleep(days: 1);
            answers.Add(await Join(Club("Caffè Scala")));
            World.Transact(() => World.Membership.Leave(Marta));
        }
        Assert.Equal(["ERROR_CLUB_FULL", "ERROR_CLUB_FULL_REQUESTS_PENDING", "SUCCESS"], answers.Order());
    }

    /// <param name="loses">A person beats one of the members again and again.</param>
    [Theory]
    [InlineData(false), InlineData(true)]
    public async Task Members_who_play_for_their_club_have_trophies_which_nobody_but_a_better_player_takes_away(bool loses)
    {
        var member = World.Players.Find(Club("Felt and Fortune").Founder)!;
        var most = new Dictionary<long, long>();
        // On Sunday, a season begins with a mission that counts lost matches, too.
        time.Sleep(days: 4);
        for (var hour = 0; hour < 96; hour += 3)
        {
            if (loses) World.Transact(() => World.Leagues.MatchFinished(Results.Of(Marta, member, World.Settings.Tables[3], isWon: true)));
            await marta.UserId();
            World.Transact(() =>
            {
                foreach (var one in World.Records.All<Club>().SelectMany(club => club.Members))
                {
                    var (player, month) = (World.Players.Find(one.Player)!, World.Legends.MonthOf(World.Players.Find(one.Player)!));
                    Assert.True(one.Score > 0 || one.Progress < 3, $"{player.Name} has played {one.Progress} times and has no trophy.");
                    Assert.InRange(one.Progress, 0, month.Played);
                    if (!loses) Assert.InRange(one.Score, most.GetValueOrDefault(one.Player), long.MaxValue);
                    most[one.Player] = one.Score;
                }
            });
            time.Advance(TimeSpan.FromHours(3));
        }
    }

    async Task JoinByInvitation(Club club)
    {
        await Play(matches: 1);
        World.Transact(() =>
        {
            World.Membership.Invite(World.Players.Find(club.Founder)!, Marta);
            Assert.Equal("SUCCESS", World.Membership.AcceptInvitation(Marta, club));
        });
    }

    async Task<Club> FoundWithOthers()
    {
        var club = World.Transact(() => World.Membership.Found(Marta, Club("Los Ases").Card with { Name = "Marta and friends" }));
        World.Transact(() => World.Membership.Ask(World.Computers.All.First(World.Membership.IsOpenTo), club));
        World.Transact(() => World.Membership.LetIn(Marta, club, club.Requests[0].Player));
        await Play(matches: 1);
        return club;
    }

    Club Club(string name) => World.Transact(() => World.Records.All<Club>().First(club => club.Card.Name == name));

    IEnumerable<string> Letters => World.Transact(() => Marta.Inbox.Select(message => message.Type).ToArray());

    Task<string> Join(Club club) => marta.Get<string>($"mutation {{clubsJoinPublicClub(clubId:\"{club.Id}\") {{status}}}}");

    /// <summary>An evening of quick matches, which count for all missions. She wins them.</summary>
    async Task Play(int matches)
    {
        for (var i = 0; i < matches; i++)
        {
            time.Advance(TimeSpan.FromMinutes(10));
            await marta.UserId();
            World.Play(Marta, World.Settings.Tables[3], isWon: true);
        }
    }
}
