using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class ClubTests : IAsyncLifetime
{
    const string
        Membership = "{me {clubs {membership {clubInfo {clubId name currentMemberAmount currentLeaderboardSeasonScore} memberInfo {memberType mission {progress}} members {memberType user {userId}} " +
            "invitationsToJoinSent {user {userId}} requestsToJoinReceived {user {userId}} missions {current {name clubProgress} previous {id rewards {name amount}}}} requestToJoinSent {clubName} " +
            "invitationsToJoinReceived {clubId}} clubsLeaderboardPreviousSeasonResult {usersClubRanking {rank score}}}}",
        Card = "emblemColor:\"ruby\", emblemShape:\"shield\", emblemSymbol:\"heart\", language:\"English\"";

    readonly FakeTimeProvider time = new(new DateTimeOffset(2026, 2, 4, 12, 0, 0, TimeSpan.Zero));
    World world = null!;
    TestServer test = null!;
    Client marta = null!, paul = null!;

    public async ValueTask InitializeAsync()
    {
        test = await TestServer.Start(new() { Time = time, Seed = 7, TokenLifetime = TimeSpan.FromDays(400) });
        world = test.World;
        (marta, paul) = (await test.SignIn("marta"), await test.SignIn("paul"));
        // No computer player invites them in the meantime.
        world.Transact(() =>
        {
            foreach (var player in world.Players.All.Where(player => player.Computer == null))
                (player.Level, player.NextClubInvitation) = (6, long.MaxValue);
        });
    }

    public async ValueTask DisposeAsync()
    {
        marta.Dispose();
        paul.Dispose();
        await test.DisposeAsync();
    }

    [Fact]
    public async Task Players_leave_their_own_club_only_when_they_are_let_into_another()
    {
        var (own, other) = world.Transact(() => (Found(1, "Marta alone"), Found(2, "Paul's")));
        Assert.Equal("ERROR", await Say(marta, $"clubsAcceptInvite(clubId:\"{other}\")"));
        Assert.Equal(own, world.Players.Find("1")!.Club);

        Assert.Equal("SUCCESS", await Say(paul, "clubsSendInvite(toUserId:\"1\")"));
        Assert.Equal("SUCCESS", await Say(marta, $"clubsAcceptInvite(clubId:\"{other}\")"));
        Assert.Equal((other, null), (world.Players.Find("1")!.Club, world.Transact(() => world.Membership.Find(own))));

        // A member's invitations end with their membership.
        world.Transact(() => world.Membership.Invite(world.Players.Find("1")!, world.Computers.All.First(world.Membership.IsOpenTo)));
        Assert.Single(world.Transact(() => world.Membership.Find(other)!.Invitations));
        await Say(marta, "clubsLeave");
        Assert.Empty(world.Transact(() => world.Membership.Find(other)!.Invitations));

        string Found(long founder, string name) =>
            world.Membership.Found(world.Players.Find(founder)!,
                new(name, "", "English", ClubCard.Public, new("ruby", "shield", "heart"))).Id;
    }

    [Fact]
    public async Task A_club_is_founded_with_a_ticket_and_its_name_is_reserved_until_then()
    {
        Assert.False(await Use(marta));
        Assert.Equal("ERROR_BLOCKED_WORD_IDENTIFIED", await Plan(marta, "Shit happens"));
        Assert.Equal("ERROR_BLOCKED_WORD_IDENTIFIED", await Plan(marta, "night OWLS"));
        Assert.Equal("ERROR", await Plan(marta, "M"));
        Assert.Equal("SUCCESS", await Plan(marta, "Marta and friends"));
        Assert.Null(await Own(marta));
        Assert.Equal("ERROR_BLOCKED_WORD_IDENTIFIED", await Plan(paul, "Marta and friends"));
        Assert.False(await Use(marta));

        // Without a ticket one is bought and used at once.
        await marta.Post("/shop/v4/purchase", new[] { new { productId = "club_create_ticket", consume = "True" } });
        Assert.Equal(0, await marta.Chips());
        Assert.Equal("Marta and friends FOUNDER 1", Describe(await Own(marta)));
        test.Backstage.SetBalance("club_create_ticket", 2);
        Assert.False(await Use(marta));
        Assert.Equal("SUCCESS", await Plan(paul, "Paul alone"));
        Assert.True(await Use(paul));
        Assert.Equal("Paul alone FOUNDER 1", Describe(await Own(paul)));
    }

    [Fact]
    public async Task People_join_a_club_and_leave_it_again()
    {
        var id = await Found(marta, "Marta and friends", "PRIVATE");
        var (martaId, paulId) = (await marta.UserId(), await paul.UserId());
        Assert.Equal("ERROR_CLUB_NOT_PUBLIC", await Say(paul, $"clubsJoinPublicClub(clubId:\"{id}\") {{status}}"));

        // Asked and withdrawn, asked and refused, asked and let in.
        Assert.Equal("SUCCESS", await Say(paul, $"clubsSendJoinRequest(clubId:\"{id}\")"));
        Assert.Equal("Marta and friends", (string?)(await Clubs(paul))["requestToJoinSent"]!["clubName"]);
        Assert.Equal([$"club:joinrequest:received:{paulId}"], await Messages(marta));
        Assert.Equal("SUCCESS", await Say(paul, $"clubsCancelJoinRequest(clubId:\"{id}\", fromUserId:\"{paulId}\")"));
        Assert.Equal([], (await Messages(marta)).Concat(await Messages(paul)));
        await Say(paul, $"clubsSendJoinRequest(clubId:\"{id}\")");
        Assert.Equal("ERROR", await Say(paul, $"clubsAcceptJoinRequest(clubId:\"{id}\", fromUserId:\"{paulId}\")"));
        Assert.Equal("SUCCESS", await Say(marta, $"clubsCancelJoinRequest(clubId:\"{id}\", fromUserId:\"{paulId}\")"));
        Assert.Equal([$"club:joinrequest:rejected:{id}"], await Messages(paul));
        await Say(paul, $"clubsSendJoinRequest(clubId:\"{id}\")");
        Assert.Equal("SUCCESS", await Say(marta, $"clubsAcceptJoinRequest(clubId:\"{id}\", fromUserId:\"{paulId}\")"));
        Assert.Equal(["club:joinrequest:accepted"], await Messages(paul));
        Assert.Equal("Marta and friends MEMBER 2", Describe(await Own(paul)));

        // Removed, invited, and left with the club.
        Assert.Equal("ERROR", await Say(paul, $"clubsKickMember(toBeRemovedMemberId:\"{martaId}\")"));
        Assert.Equal("SUCCESS", await Say(marta, $"clubsKickMember(toBeRemovedMemberId:\"{paulId}\")"));
        Assert.Equal([$"club:kicked:{id}"], await Messages(paul));
        Assert.Null(await Own(paul));
        Assert.Equal("SUCCESS", await Say(marta, $"clubsSendInvite(toUserId:\"{paulId}\")"));
        Assert.Equal(id, (string?)(await Clubs(paul))["invitationsToJoinReceived"]![0]!["clubId"]);
        Assert.Contains($"club:invite:received:club:{id}", await Messages(paul));
        Assert.Equal("SUCCESS", await Say(paul, $"clubsAcceptInvite(clubId:\"{id}\")"));
        Assert.DoesNotContain($"club:kicked:{id}", await Messages(paul));
        Assert.Equal("SUCCESS", await Say(marta, "clubsLeave"));
        Assert.Equal("Marta and friends FOUNDER 1", Describe(await Own(paul)));
        Assert.Contains("club:newfounder", await Messages(paul));

        // Players who found a club leave their old one, which ends without members.
        await Found(paul, "Something new", "PUBLIC");
        Assert.DoesNotContain("club:newfounder", await Messages(paul));
        Assert.Null(await marta.Get<string?>($"{{me {{club(clubId:\"{id}\") {{clubInfo {{clubId}}}}}}}}"));
        Assert.Equal("ERROR_CLUB_NOT_EXIST", await Say(marta, $"clubsSendJoinRequest(clubId:\"{id}\")"));
    }

    [Fact]
    public async Task Matches_count_for_the_club_and_its_mission_pays_once()
    {
        await Found(marta, "Marta and friends", "PRIVATE");
        var task = world.Transact(() => world.Clubs.Task);
        for (var i = 0; i < task.Tiers[0].Goal; i++) Play(marta, isWon: true);
        Play(marta, isWon: false);
        var own = (await Own(marta))!;
        Assert.Equal($"{task.Name} {task.Tiers[0].Goal + (task.Wins ? 0 : 1)}",
            $"{own["missions"]!["current"]!["name"]} {own["missions"]!["current"]!["clubProgress"]}");
        Assert.Null(own["missions"]!["previous"]);

        // The season ends too. Results wait until somebody has looked at them.
        time.Sleep(days: 21);
        own = (await Own(marta))!;
        var id = (string?)own["missions"]!["previous"]!["id"];
        Assert.Equal(0, (int)own["memberInfo"]!["mission"]!["progress"]!);
        var before = await marta.Chips();
        var reward = task.Tiers[0].Rewards.GetValueOrDefault("chips");
        foreach (var status in new[] { "SUCCESS", "ERROR" })
            Assert.Equal(status, (string?)(await marta.Get<JsonNode>(
                $"mutation {{clubsMissionClaimReward(missionId:\"{id}\") {{status goodsUpdates {{changeAmount}}}}}}"))["status"]);
        Assert.Equal(before + reward, await marta.Chips());
        Assert.Null((await Own(marta))!["missions"]!["previous"]);

        Assert.NotNull((await marta.Get<JsonNode>(Membership))["clubsLeaderboardPreviousSeasonResult"]);
        await Say(marta, "clubsLeaderboardAckSeasonResultSeen");
        Assert.Null((await marta.Get<JsonNode>(Membership))["clubsLeaderboardPreviousSeasonResult"]);

        // A reward that hasn't been collected isn't lost with the membership.
        before = await marta.Chips();
        world.Transact(() => world.Players.Find("1")!.ClubRewards.Add(new("1", task.Name, 10, 1, 10, 1, 10, [new("chips", 1000)])));
        await Say(marta, "clubsLeave");
        Assert.Equal((before + 1000, before + 1000), (await marta.Chips(), await marta.Chips()));
    }

    [Fact]
    public async Task What_a_member_has_added_to_the_mission_stays_when_they_leave()
    {
        var id = await Found(marta, "Marta and friends", "PUBLIC");
        Assert.Equal("SUCCESS", await Say(paul, $"clubsJoinPublicClub(clubId:\"{id}\") {{status}}"));
        Play(marta, isWon: true);
        for (var i = 0; i < 2; i++) Play(paul, isWon: true);
        Assert.Equal(3, await Progress());
        await Say(paul, "clubsLeave");
        Assert.Equal(3, await Progress());
        time.Sleep(days: 4);
        Assert.Equal(0, await Progress());

        async Task<int> Progress() => (int)(await Own(marta))!["missions"]!["current"]!["clubProgress"]!;
    }

    [Fact]
    public async Task A_seat_that_an_invitation_promises_is_kept()
    {
        var id = await Found(marta, "Marta and friends", "PRIVATE");
        using var jonas = await test.SignIn("jonas");
        world.Transact(() =>
        {
            world.Players.Find("3")!.Level = 6;
            var club = world.Membership.Find(id)!;
            foreach (var computer in world.Computers.All.Take(world.Settings.Clubs.MaxMembers - 2))
                club.Members.Add(new() { Player = computer.Id });
        });
        Assert.Equal("SUCCESS", await Say(jonas, $"clubsSendJoinRequest(clubId:\"{id}\")"));
        Assert.Equal("SUCCESS", await Say(marta, "clubsSendInvite(toUserId:\"2\")"));
        Assert.Equal("ERROR_CLUB_FULL", await Say(marta, $"clubsAcceptJoinRequest(clubId:\"{id}\", fromUserId:\"3\")"));
        Assert.Equal("SUCCESS", await Say(paul, $"clubsAcceptInvite(clubId:\"{id}\")"));
        // The founder may have been about to let them in.
        Assert.Equal("SUCCESS", await Say(marta, $"clubsAcceptJoinRequest(clubId:\"{id}\", fromUserId:\"2\")"));
    }

    [Fact]
    public async Task A_member_can_promise_two_seats_and_the_founder_all()
    {
        var id = await Found(marta, "Marta and friends", "PUBLIC");
        await Say(paul, $"clubsJoinPublicClub(clubId:\"{id}\") {{status}}");
        var others = world.Transact(() =>
            world.Computers.All.Where(world.Membership.IsOpenTo).Take(6).Select(player => player.UserId).ToArray());
        Assert.Equal(["SUCCESS", "SUCCESS", "ERROR_USER_NOT_ALLOWED_SEND_INVITE"], await Invite(paul, others[..3]));
        Assert.All(await Invite(marta, others[2..]), answer => Assert.Equal("SUCCESS", answer));

        async Task<List<string?>> Invite(Client by, string[] players)
        {
            var answers = new List<string?>();
            foreach (var player in players) answers.Add(await Say(by, $"clubsSendInvite(toUserId:\"{player}\")"));
            return answers;
        }
    }

    /// <summary>Turkish has an i without a dot, too. Not everybody's keyboard has both.</summary>
    [Theory]
    [InlineData("ışık"), InlineData("IŞIK"), InlineData("isik"), InlineData("İŞİK")]
    public async Task A_club_is_found_whatever_dots_its_name_has(string words)
    {
        await Found(marta, "Işıklar", "PUBLIC");
        Assert.Equal(["Işıklar"],
            await paul.Get<string[]>("query ($words:String) {me {clubSearch(searchTerm:$words) {name}}}", new { words }));
        Assert.Equal("ERROR_BLOCKED_WORD_IDENTIFIED", await Plan(paul, "ışIKLAR"));
        Assert.Equal("ERROR_BLOCKED_WORD_IDENTIFIED", await Plan(paul, "Shıt happens"));
    }

    [Fact]
    public async Task Computer_players_live_in_their_clubs_and_find_those_of_players()
    {
        var ases = Assert.Single(await marta.Get<JsonArray>(
            "{me {clubSearch(searchTerm:\" ASES\") {clubId name type currentMemberAmount currentLeaderboardSeasonScore}}}"))!;
        Assert.True((long)ases["currentLeaderboardSeasonScore"]! > 0);
        Assert.Empty(await marta.Get<string[]>("{me {clubSearch(searchTerm:\"nobody\") {name}}}"));
        Assert.Single(await marta.Get<string[]>("{me {clubSearch(searchTerm:\"trefle ET\") {name}}}"));

        // Computer players answer a request after a while.
        Assert.Equal("SUCCESS", await Say(marta, $"clubsSendJoinRequest(clubId:\"{ases["clubId"]}\")"));
        await Pass(10);
        Assert.NotEmpty(await Messages(marta));
        Assert.Null((await Clubs(marta))["requestToJoinSent"]);

        await Found(paul, "Paul and friends", "PUBLIC");
        await Pass(60);
        Assert.True((await Own(paul))!["members"]!.AsArray().Count > 1);

        // Players without a club are invited to one.
        await Say(marta, "clubsLeave");
        world.Transact(() => world.Players.Find("1")!.NextClubInvitation = 0);
        await Pass(15);
        Assert.Single((await Clubs(marta))["invitationsToJoinReceived"]!.AsArray());
        time.Advance(TimeSpan.FromHours(12));
        await Pass(2);
        Assert.Single((await Clubs(marta))["invitationsToJoinReceived"]!.AsArray());
    }

    async Task Pass(int minutes)
    {
        for (var i = 0; i < minutes; i++)
        {
            time.Advance(TimeSpan.FromMinutes(1));
            await marta.UserId();
        }
    }

    /// <param name="tower">Null: it is played at a table.</param>
    void Play(Client client, bool isWon, int? tower = null)
    {
        time.Advance(TimeSpan.FromMinutes(1));
        world.Play(world.Players.Find(client == marta ? 1 : 2)!, tower == null ? world.Settings.Tables[3] : null, isWon, tower);
    }

    async Task<string> Found(Client client, string name, string type)
    {
        Assert.Equal("SUCCESS", await Plan(client, name, type));
        test.Backstage.SetBalance("club_create_ticket", 1, await client.UserId());
        Assert.True(await Use(client));
        return (string)(await Own(client))!["clubInfo"]!["clubId"]!;
    }

    static async Task<string?> Plan(Client client, string name, string type = "PUBLIC") => (string?)(await client.Get<JsonNode>(
        $"mutation {{clubsPrepareCreate(clubName:\"{name}\", description:\"\", {Card}, type:\"{type}\") {{clubInfo {{clubId}} checkForBlockedWordsResults {{blockedWords status}} status}}}}"))["status"];

    static async Task<bool> Use(Client client) =>
        (await (await client.Post("/shop/v3/consume", new[] { new { name = "club_create_ticket", amount = 1 } })).Content.ReadAsStringAsync(
            TestServer.Cancel)).Contains("accepted");

    string Name => world.Transact(() => world.Membership.ClubOf(world.Players.Find("1")!)!.Card.Name);

    static Task<string> Say(Client client, string call) => client.Get<string>($"mutation {{{call}}}");

    [Fact]
    public async Task A_founder_can_ask_what_an_edit_would_lead_to_before_they_make_it()
    {
        var id = await Found(marta, "Marta and friends", "PUBLIC");
        Assert.Equal("ERROR_BLOCKED_WORD_IDENTIFIED", await Edit(marta, "Prepare", "Night Owls"));
        Assert.Equal("ERROR", await Edit(paul, "Prepare", "Early Birds"));
        Assert.Equal("SUCCESS", await Edit(marta, "Prepare", "Early Birds"));
        Assert.Equal("Marta and friends", Name);
        Assert.Equal("SUCCESS", await Edit(marta, "", "Early Birds"));
        Assert.Equal("Early Birds", Name);

        Task<string> Edit(Client client, string how, string name) => Say(client,
            $"clubs{how}Edit(clubId:\"{id}\", clubName:\"{name}\", description:\"\", {Card}, type:\"PUBLIC\") {{status}}");
    }

    [Fact]
    public async Task Everybody_has_the_same_trophies_in_their_club_as_in_their_league()
    {
        await Found(marta, "Marta and friends", "PUBLIC");
        foreach (var isWon in new[] { true, true, false, true, false })
        {
            Play(marta, isWon);
            Assert.Equal((await League())["1"], (await Scores())["1"]);
        }
        for (var day = 0; day < 6; day++)
        {
            // The season ends after four days.
            time.Sleep(days: 1);
            if (day == 5) Play(marta, isWon: true);
            var (league, clubs) = (await League(), await Scores());
            var known = league.Keys.Intersect(clubs.Keys).ToArray();
            Assert.InRange(known.Length, 5, 20);
            Assert.All(known, id => Assert.Equal(league[id], clubs[id]));
            Assert.True(clubs.Values.Sum() > 0);
        }
        // They go with their player.
        await Found(marta, "Without friends", "PUBLIC");
        Assert.Equal((await League())["1"], (await Scores())["1"]);

        async Task<Dictionary<string, long>> League() =>
            (await marta.Get<JsonArray>("{me {leagues {ranking {points user {userId}}}}}"))
            .ToDictionary(row => (string)row!["user"]!["userId"]!, row => (long)row!["points"]!);
    }

    /// <summary>By then, computer players have trophies that people know from the clubs, and from other groups.</summary>
    [Theory]
    [InlineData(1), InlineData(4), InlineData(10)]
    public async Task Nobody_loses_trophies_when_somebody_plays_their_first_match_in_the_middle_of_a_season(int division)
    {
        world.Transact(() =>
        {
            foreach (var player in world.Players.All)
                if (player.Computer == null) (player.Level, player.League.Division) = (30, division + 1);
            world.LeagueGroups.Season.LatestDivision = division + 1;
        });
        for (var week = 0; week < 3; week++)
        {
            foreach (var player in new[] { marta, paul })
            {
                time.Sleep(days: 1.5);
                var before = await Scores();
                Play(player, isWon: true);
                var after = await Scores();
                // Some may have left their club for another.
                Assert.Equal([], before.Where(member => after.GetValueOrDefault(member.Key, member.Value) < member.Value));
            }
            time.Sleep(days: 11);
        }
    }

    /// <summary>Computer players have what is usual in the first group, and not in that of somebody who plays later and higher.</summary>
    [Fact]
    public async Task Somebody_elses_first_match_changes_no_place_of_a_club()
    {
        world.Transact(() => (world.Players.Find("2")!.Level, world.Players.Find("2")!.League.Division) = (30, 8));
        // A new season has just begun.
        time.Sleep(days: 4.5);
        Play(marta, isWon: true);
        time.Sleep(days: 0.5);
        var before = await Scores();
        Play(paul, isWon: true);
        Assert.Equal(before, await Scores());
    }

    [Fact]
    public async Task Clubs_begin_a_season_without_trophies()
    {
        await Found(marta, "Marta alone", "PRIVATE");
        Play(marta, isWon: true);
        time.AdjustTime(DateTimeOffset.FromUnixTimeSeconds(world.Settings.Clubs.Season.EndAfter(world.Now)));
        Assert.All((await Scores()).Values, score => Assert.Equal(0, score));
    }

    /// <summary>That season's mission is to win quick matches, five of them for the first reward.</summary>
    [Theory]
    [InlineData(10), InlineData(20), InlineData(75)]
    public async Task Whoever_was_away_is_told_how_the_season_ended_in_which_they_played_and_gets_what_its_mission_has_brought(double days)
    {
        await Found(marta, "Marta alone", "PRIVATE");
        for (var match = 0; match < 3; match++) Play(marta, isWon: true);
        for (var match = 0; match < 2; match++) Play(marta, isWon: true, world.Settings.Events[0].Modes[0].Id);
        var trophies = (await Scores())["1"];
        time.Sleep(days);
        var own = (await Own(marta))!;
        Assert.Equal("gems 5", string.Join(' ',
            own["missions"]!["previous"]!["rewards"]!.AsArray().Select(good => $"{good!["name"]} {good["amount"]}")));
        Assert.Equal((30, 30), (trophies,
            (int)(await marta.Get<JsonNode>(Membership))["clubsLeaderboardPreviousSeasonResult"]!["usersClubRanking"]!["score"]!));
    }

    async Task<Dictionary<string, long>> Scores()
    {
        await marta.UserId();
        return world.Transact(() => world.Records.All<Club>().SelectMany(club => club.Members)
            .ToDictionary(member => $"{member.Player}", member => member.Score));
    }

    static async Task<JsonNode> Clubs(Client client) => (await client.Get<JsonNode>(Membership))["clubs"]!;

    static async Task<JsonNode?> Own(Client client) => (await Clubs(client))["membership"];

    static async Task<string[]> Messages(Client client) =>
        [.. (await client.Get<string[]>("{me {inbox {messageId}}}")).Where(id => id.StartsWith("club:"))];

    static string Describe(JsonNode? own) =>
        $"{own?["clubInfo"]!["name"]} {own?["memberInfo"]!["memberType"]} {own?["clubInfo"]!["currentMemberAmount"]}";
}
