using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class ClubTests
{
    [Fact]
    public async Task Matches_count_for_the_club_and_all_members_share_its_success()
    {
        await using var evening = await new Evening
        {
            Seed = 5,
            Opened = ["clubs"],
            Step = 1 / 20.0,
            Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1, "thinking": [0.1, 0.6] """,
            Settings =
                """ "clubs": { "missions": [{ "name": "regulars", "wins": false, "qualify": 1, "tiers": [{ "goal": 1, "rewards": { "chips": 700 } }] }] } """,
        }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Press("Clubs").UntilShown("Felt and Fortune").Pass(1).Press("Felt and Fortune")
            .UntilShown("Join");
        // The second tap of a double tap on the club's name doesn't join it.
        Assert.True(evening.Press("Join").Pass(1).Shows("Join"));
        evening.Press("Join").UntilShown("Got it").Pass(1).Press("Got it").Pass(1);
        Assert.Equal((0, false), Progress());
        evening.Press("Home").UntilShown("Play").Pass(1);
        new TablePlayer(evening, new Random(5)).SitDown(GameVariant.Quick).PlayToTheEnd();
        evening.Pass(4);
        Assert.Equal((1, false), Progress());
        evening.Quit();

        // The week ends, and the player comes back.
        evening.Sleep(TimeSpan.FromDays(4));
        evening.Start().SkipBonus().UntilShown("Your last season’s best clubs").Pass(2);
        Assert.Single(evening.Texts, text => text.StartsWith("Your club:"));
        evening.Press("Continue").UntilShown("Play").Pass(1).Press("Clubs").UntilShown("Well played, everybody!").Pass(1);
        Assert.Contains(evening.Texts, text => text.Contains(", 1 by you."));
        var chips = evening.State.softCurrencyBalance;
        evening.Press("Collect").Until(() => evening.Shows("My club") && !evening.Shows("Collect")).Pass(1);
        Assert.Equal(chips + 700, evening.State.softCurrencyBalance);
        // Nobody explains missions again.
        Assert.False(evening.Shows("Got it"));
        Assert.Equal((0, false), Progress());
        // The player isn't shown again how the season has ended.
        evening.Change((_, player) => Assert.Null(player.ClubSeason));

        (int, bool) Progress() =>
            evening.Game!.Resolve<ClubsService>() is var clubs && clubs.GetMember(evening.State.userProfile!.serverUserId)!.mission
                is { } own ? (own.progress, clubs.RewardedMission != null) : default;
    }

    /// <param name="others">What the other members have added to the mission.</param>
    /// <param name="ticks">How many of its steps are ticked.</param>
    [Theory]
    [InlineData(0, 0), InlineData(10, 1), InlineData(120, 1)]
    public async Task Only_the_highest_step_that_a_club_reaches_brings_a_reward_and_leaving_costs_it(int others, int ticks)
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Press("Clubs").UntilShown("Felt and Fortune").Pass(1).Press("Felt and Fortune")
            .UntilShown("Join").Pass(1).Press("Join").UntilShown("Got it").Pass(1).Press("Got it").Pass(1);
        evening.Change((world, player) =>
        {
            var club = world.Membership.ClubOf(player)!;
            foreach (var member in club.Members) member.Progress = member.Player == player.Id ? 3 : 0;
            club.ProgressOfOthers = others;
            world.Membership.Refresh(club);
        });
        evening.UntilShown(ticks > 0 ? "They’ve earned the reward" : "They’ve done their share").Pass(1);
        Assert.Equal(ticks, evening.Test.Stage.Scenes[SceneNames.Clubs]!.Roots.SelectMany(root => root.All<Image>())
            .Count(image => image.Object.Name == "Tick" && image.IsRunning));
        evening.Press("Felt and Fortune").UntilShown("Leave").Pass(1).Press("Leave").UntilShown("Stay");
        Assert.Equal(ticks > 0, evening.Texts.Any(text => text.Contains("you won’t get its reward")));
    }

    [Fact]
    public async Task Whoever_takes_another_name_has_it_in_their_club_too()
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Change(
            (world, player) => world.Membership.Found(player, new("Marta", "", "English", "PUBLIC", new("ruby", "shield", "heart"))));
        var clubs = evening.Game!.Resolve<ClubsService>();
        evening.Until(() => clubs.HasMembership).Pass(1);
        _ = evening.Game.Resolve<ProfileService>().SaveProfile("Ada", null, isFacebookConnect: false);
        evening.Until(() => clubs.membership!.members!.Single().user!.profile!.name == "Ada", 5);
    }

    [Fact]
    public async Task The_page_of_a_club_shows_when_one_goes_back_what_it_showed_before()
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Press("Clubs").UntilShown("Felt and Fortune").Pass(1).Press("Felt and Fortune")
            .UntilShown("Join").Pass(1).Press("Shop").Until(() => IsOn(SceneNames.Shop)).Pass(1)
            .Press("Clubs").Until(() => IsOn(SceneNames.Clubs)).Pass(2).Test.PressKey(Key.Escape);
        evening.Until(() => IsOn(SceneNames.Shop)).Pass(1).Test.PressKey(Key.Escape);
        evening.Until(() => IsOn(SceneNames.ClubProfile)).Pass(1);
        Assert.True(evening.Shows("Felt and Fortune") && evening.Shows("Join"));

        bool IsOn(string scene) => evening.State.currentScene == scene;
    }

    [Fact]
    public async Task The_ticket_from_a_letter_waits_among_the_items_until_it_founds_a_club()
    {
        await using var evening = await new Evening
        {
            Opened = ["clubs"],
            Step = 1 / 20.0,
            Settings = """ "marketing": { "letters": { "founder": { "day": 0 } } } """,
        }.OpenServer();
        Read(evening, "A door with your name on it", "Take the ticket").Until(() => evening.Shows("Collect") || evening.Shows("OK")).Pass(2);
        evening.Press(evening.Shows("Collect") ? "Collect" : "OK").Pass(3).Press("Items").UntilShown("Boosters").Pass(3).Press("Boosters").Pass(1);
        Assert.True(Find(evening, "Club ticket").Shows("Club ticket"));
        evening.Press("Clubs").UntilShown("Start a club").Pass(1).Press("Start a club").UntilShown("Use your ticket").Pass(1);
        var name = evening.Test.Stage.Scenes[PopupNames.CreateClub]!.Roots.SelectMany(root => root.All<Engine.TextField>()).First();
        evening.Test.TapAt(name.Object.WorldBounds.Center).Type("Good Cats");
        evening.Press("Use your ticket").UntilShown("Good Cats").Until(() => evening.Game!.Resolve<ClubsService>().IsOwnUserFounder);
        Assert.Equal(5000, evening.State.softCurrencyBalance);
    }

    [Fact]
    public async Task Whoever_does_their_part_is_given_the_club_and_loses_it_after_a_month_away()
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0, Seed = 5 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Press("Clubs").UntilShown("Felt and Fortune").Pass(1).Press("Felt and Fortune")
            .UntilShown("Join").Pass(1).Press("Join").UntilShown("Got it").Pass(1);
        var player = Leave(evening);
        Play(evening, player, matches: 72);
        Read(evening, "Felt and Fortune is in your hands", "To my club").UntilShown("Edit");

        Leave(evening);
        evening.Sleep(TimeSpan.FromDays(31));
        Read(evening, "Felt and Fortune has a new founder", "To my club").UntilShown("Leave");
        Assert.False(evening.Shows("Edit"));
    }

    [Fact]
    public async Task Whoever_does_their_part_is_wanted_by_another_club_and_can_go_there()
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0, Seed = 5 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Press("Clubs").UntilShown("Felt and Fortune").Pass(1).Press("Felt and Fortune")
            .UntilShown("Join").Pass(1).Press("Join").UntilShown("Got it").Pass(1);
        var player = Leave(evening);
        Play(evening, player, matches: 18);
        var world = evening.Backstage.World;
        var other = world.Transact(() => world.Records.All<GinRummy.Server.Club>().Single(
            club => club.Invitations.Exists(invitation => invitation.Player == player.Id)).Card.Name);
        Read(evening, $"Invitation to {other}", "Join").UntilShown("Leave Felt and Fortune?").Pass(1);
        Assert.Contains(evening.Texts, text => text.Contains("Then you’ll join the other club."));
        evening.Press("Leave").Until(() => evening.Game!.Resolve<ClubsService>().membership?.clubInfo!.name == other);
    }

    [Fact]
    public async Task Founders_let_players_in_send_others_away_and_can_ask_them_back()
    {
        // Nobody else comes in the meantime.
        await using var evening = await new Evening
        {
            Opened = ["clubs"], Step = 1 / 20.0, Settings = """ "clubs": { "pace": { "arrival": 100000 } } """,
        }.OpenServer();
        GinRummy.Server.Player[] guests = [];
        GinRummy.Server.Club club = null!;
        evening.Start().UntilShown("Play").Pass(1).Change((world, player) =>
        {
            var other = world.Records.All<GinRummy.Server.Club>().First(one => !one.IsPublic);
            club = world.Membership.Found(player, other.Card with { Name = "Good Cats" });
            guests = [.. world.Computers.All.Where(guest => guest.Club == null && world.Membership.IsOpenTo(guest)).Take(2)];
        }).Pass(3).Change((world, _) => world.Membership.Ask(guests[0], club));
        evening.Until(() => News("clubs") == "1", 5).Press("Clubs").UntilShown("Got it").Pass(1).Press("Got it").Pass(1);
        Assert.Equal("1", News("Shelf"));
        // A letter leads there, too.
        evening.Test.Tap("Inbox");
        evening.UntilShown($"{guests[0].Name} would like to join").Pass(1).Press($"{guests[0].Name} would like to join").UntilShown("Edit").Pass(1);
        Assert.True(evening.Shows("Would like to join"));
        Answer(guests[0], "Yes").Until(() => club.Find(guests[0].Id) != null).Pass(1);
        evening.Change((world, _) => world.Membership.Ask(guests[1], club)).UntilShown(guests[1].Name, 5).Pass(1);
        Answer(guests[1], "No").Until(() => !evening.Shows(guests[1].Name)).Pass(1);
        Assert.Empty(club.Requests);

        evening.Press(guests[0].Name).UntilShown("Remove from your club").Pass(1).Press("Remove from your club")
            .UntilShown($"Remove {guests[0].Name}?").Pass(1).Press("Remove").UntilShown("Invite to your club").Pass(1);
        Assert.Null(club.Find(guests[0].Id));
        evening.Press("Invite to your club").UntilShown("Cancel club invitation").Pass(1).Press("Cancel club invitation")
            .UntilShown("Invite to your club").Pass(1).Happen(new BackButtonAction()).Pass(1);
        Assert.False(evening.Shows(guests[0].Name));
        Assert.Empty(club.Invitations);
        // Members see who comes and goes.
        evening.Change((world, _) => world.Membership.Enter(guests[1], club)).UntilShown(guests[1].Name, 5)
            .Change((world, _) => world.Membership.Leave(guests[1])).Until(() => !evening.Shows(guests[1].Name), 5);

        string? News(string place) => evening.Test.Find(place).Named("Count")?.Get<Label>()?.Text;

        Evening Answer(GinRummy.Server.Player guest, string answer)
        {
            var row = evening.Test.Stage.Scenes[SceneNames.ClubProfile]!.Canvas.All<ClubRequestView>()
                .Single(row => row.IsRunning && row.Item.invitation.user!.userId == guest.UserId);
            evening.Test.TapAt(row.Object.Named(answer)!.WorldBounds.Center);
            return evening;
        }
    }

    [Fact]
    public async Task Founders_choose_the_colour_of_the_emblem()
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0 }.OpenServer();
        GinRummy.Server.Club club = null!;
        evening.Start().UntilShown("Play").Pass(1).Change((world, player) =>
        {
            club = world.Records.All<GinRummy.Server.Club>().First(one => one.Card.Name == "Felt and Fortune");
            world.Membership.Enter(player, club);
            world.Membership.HandOver(club, player.Id);
        }).Press("Clubs").UntilShown("Got it").Pass(1).Press("Got it").Pass(1).Press("Felt and Fortune").UntilShown("Edit").Pass(1).Press("Edit")
            .UntilShown("Save").Pass(1);
        var emblem = evening.Test.Stage.Scenes[PopupNames.CreateClub]!.Canvas.All<Button>().Single(button => button.Object.Name == "Emblem");
        evening.Test.TapAt(emblem.Object.WorldBounds.Center);
        evening.UntilShown("Use this one").Pass(1).Test.Tap("slate");
        evening.Pass(1).Press("Use this one").Until(() => !evening.Shows("Use this one")).Pass(1).Press("Save")
            .Until(() => club.Card.Emblem.Color == "slate", 5);
    }

    /// <summary>Quick matches, every four hours. The player wins them.</summary>
    static void Play(Evening evening, GinRummy.Server.Player player, int matches)
    {
        var world = evening.Backstage.World;
        for (; matches > 0; matches--)
        {
            world.Transact(() =>
            {
                var match = world.Matches.Begin(
                    world.Settings.Tables[3], "quick", [new(player.Id, null, []), new(world.Computers.All[0].Id, null, [])]);
                world.Matches.Finish(match, new(0, [0, 0], []), world.Features);
            });
            evening.Test.Time.Advance(TimeSpan.FromHours(4));
        }
    }

    [Fact]
    public async Task Whoever_misses_a_whole_mission_of_a_strict_club_has_to_find_another()
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0, Seed = 5 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Press("Clubs").UntilShown("Start a club").Pass(1);
        Find(evening, "Night Owls").Press("Night Owls").UntilShown("Ask to join").Pass(1).Press("Ask to join").Pass(1);
        Assert.Contains(evening.Texts, text => text.Contains("Whoever misses a whole mission makes room"));
        evening.Until(() => evening.Game!.Resolve<ClubsService>().HasMembership, seconds: 600);
        Leave(evening);
        evening.Sleep(TimeSpan.FromDays(8));
        Read(evening, "You’re no longer in Night Owls", "Find a club").UntilShown("Start a club");
    }

    [Fact]
    public async Task Whoever_loses_their_seat_while_the_lid_is_closed_is_told()
    {
        await using var evening = await new Evening { Opened = ["clubs"], Step = 1 / 20.0, Seed = 5 }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Press("Clubs").UntilShown("Start a club").Pass(1);
        Find(evening, "Night Owls").Press("Night Owls").UntilShown("Ask to join").Pass(1).Press("Ask to join").Pass(1)
            .Until(() => evening.Game!.Resolve<ClubsService>().HasMembership, seconds: 600).Pass(5).Sleep(TimeSpan.FromDays(8));
        evening.UntilShown("No longer a member").Pass(1).Press("OK").Pass(2);
        Assert.True(evening.Shows("Ask to join"));
    }

    /// <summary>The game is closed, and the player has a name, so that nobody asks for one the next time.</summary>
    static GinRummy.Server.Player Leave(Evening evening)
    {
        GinRummy.Server.Player me = null!;
        evening.Change((_, player) => (me = player).Name = "Marta").Quit();
        return me;
    }

    /// <summary>Opens a letter in the inbox, and taps its button.</summary>
    static Evening Read(Evening evening, string letter, string button)
    {
        evening.ComeBack().Happen(new OpenAppInboxSceneAction()).UntilShown("Inbox").Pass(1);
        return Find(evening, letter).Press(letter).UntilShown(button).Pass(1).Press(button);
    }

    /// <summary>Scrolls through a list.</summary>
    static Evening Find(Evening evening, string text)
    {
        for (var lines = 0; lines < 30 && !evening.Shows(text); lines++) evening.Pass(0.2).Test.Scroll(new(270, 480), -1);
        return evening.Pass(1);
    }
}
