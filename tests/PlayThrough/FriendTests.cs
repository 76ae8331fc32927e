using GinRummy.Framework;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class FriendTests
{
    [Fact]
    public async Task An_opponent_becomes_a_friend_and_plays_again_and_again()
    {
        await using var evening = await new Evening
        {
            Seed = 7,
            Step = 1 / 20.0,
            Waits = """ "search": 0.2, "seating": 0.1, "result": 1, "draw": 1, "thinking": [0.1, 0.6] """,
        }.OpenServer();
        evening.Start().UntilShown("Play");
        var player = new TablePlayer(evening, new Random(7)).SitDown(GameVariant.Quick);
        var opponent = evening.State.gameState.opponentProfile!.name!;
        player.PlayToTheEnd();
        Finish(evening, () => evening.Shows("New match"));
        // The way back from the opponent's profile leads to the result, and there is no other.
        evening.Test.Tap("Opponent");
        evening.UntilShown("Add friend").Pass(1);
        Assert.False(evening.Shows("Shop"));
        evening.Happen(new BackButtonAction()).Pass(1).Press("Home").UntilAt(SceneNames.Home).Pass(2).Test.Tap("social");

        evening.UntilShown("Last opponents").Pass(1).Press("Last opponents").UntilShown("Add friend").Pass(0.5);
        evening.Press("Add friend").UntilShown("Cancel").UntilShown("is your friend now", 60).UntilShown("You’re friends").Pass(5);
        evening.Test.Tap("social.tab.friends");
        evening.UntilShown("New").Pass(1).Press("Play").UntilShown("Got it").Pass(1).Press("Got it").Pass(1).Press("Oklahoma").Pass(0.5);
        // The friend would like to play as well, and has asked for another game.
        Challenge(evening, Array.Find(evening.Backstage.World.Computers.All, friend => friend.Name == opponent)!).Press("Challenge")
            .UntilShown("Quick · Between friends");
        player.TakeSeat();
        evening.Until(() => evening.State.gameState.roundSetupCounter > 0);
        Assert.Equal((opponent, GameVariant.Quick), (evening.State.gameState.opponentProfile!.name, evening.State.match.variant));

        player.PlayToTheEnd();
        Finish(evening, () => evening.Shows("Rematch"));
        // This time the player invites, and pays.
        Assert.Contains("You pay <sprite=0> 100 for both", evening.Texts);
        evening.Press("Rematch").UntilShown($"Waiting for {opponent}…");
        player.TakeSeat();
        Assert.Equal((opponent, GameVariant.Quick), (evening.State.gameState.opponentProfile!.name, evening.State.match.variant));
    }

    [Fact]
    public async Task A_present_for_a_friend_is_not_offered_again_while_its_answer_is_missing()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        GetPresents(evening, new("gems", 9), new("gems", 7));
        evening.Wire.Trouble = ("collectReferralReward", null);
        evening.Press("Collect").UntilShown("59").Until(() => evening.IsHome && !evening.Shows("Your friend is here"), 16);
        Assert.False(ComeHome(evening).Shows("Your friend is here"));
        evening.Wire.Trouble = null;
        evening.Pass(10);
        ComeHome(evening).Press("Collect").UntilShown("66");
    }

    [Fact]
    public async Task A_box_for_a_friend_does_not_open_where_a_link_has_led_meanwhile()
    {
        await using var evening = await new Evening { Step = 1 / 20.0 }.OpenServer();
        GetPresents(evening, new Server.Goods("box_common", 1));
        evening.Wire.Trouble = ("collectReferralReward", TimeSpan.FromSeconds(5));
        evening.Press("Collect").Pass(1).Happen(new GotoInventoryDeeplinkAction(null)).UntilShown("Card backs").Pass(10);
        Assert.False(evening.Shows("Click to open"));
    }

    /// <summary>Friends have followed the player's link, and each of them brings a present.</summary>
    static void GetPresents(Evening evening, params Server.Goods[] presents)
    {
        evening.Start().UntilShown("Play").Change((_, player) => player.FriendRewards = [.. presents]);
        evening.Start().UntilShown("Your friend is here").Pass(1);
    }

    static Evening ComeHome(Evening evening) =>
        evening.Pass(1).Press("Items").UntilShown("Card backs").Pass(1).Press("Home").Until(() => evening.IsHome).Pass(2);

    /// <summary>Somebody becomes the player's friend, and stays for a while.</summary>
    static Server.Player Befriend(Evening evening)
    {
        Server.Player friend = null!;
        evening.Change((world, player) =>
        {
            friend = world.Computers.All.First(one => world.Friends.StatusOf(one) == "OFFLINE");
            player.Friends.Add(friend.Id);
            friend.Friends.Add(player.Id);
            friend.LastMatch = world.Now;
        });
        return friend;
    }

    static Evening Challenge(Evening evening, Server.Player friend) =>
        evening.Change((world, player) => world.Lobby.Challenge(friend, player, "quick"));

    const string Wish = "wants to play a quick round";

    [Fact]
    public async Task Yes_to_a_friend_counts_although_another_screen_is_just_opening()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var friend = Befriend(evening);
        Challenge(evening, friend).UntilShown(Wish).Pass(1).Press("Items").Pass(0.1).Test.Tap("Yes");
        new TablePlayer(evening, new Random(1)).TakeSeat();
        Assert.Equal(friend.Name, evening.State.gameState.opponentProfile!.name);
    }

    [Fact]
    public async Task A_match_with_a_friend_brings_a_pack_for_the_album()
    {
        await using var evening = await new Evening { Opened = ["collections"] }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        Challenge(evening, Befriend(evening)).UntilShown(Wish).Pass(1).Test.Tap("Yes");
        new TablePlayer(evening, new Random(1)).TakeSeat();
        evening.Until(() => evening.State.gameState.roundSetupCounter > 0).Pass(5).OpponentLeaves();
        evening.UntilShown("Continue").Pass(1).Press("Continue").UntilShown("Album pack");
        Assert.Equal(4, evening.Game!.Resolve<CollectionsService>().AvailablePacks);
    }

    [Fact]
    public async Task An_invitation_to_a_match_does_not_wait_until_all_news_of_missions_has_been_shown()
    {
        await using var evening = await new Evening { Opened = ["missions"] }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var friend = Befriend(evening);
        foreach (var mission in evening.Game!.Resolve<MissionService>().data!.missions)
            evening.Happen(new MissionProgressUpdatedAction(mission.id, mission.goal));
        Challenge(evening.UntilShown("Done!"), friend).UntilShown(Wish, 4).Pass(1).Test.Tap("No");
        evening.UntilShown("Done!");
    }

    [Fact]
    public async Task An_invitation_to_a_match_does_not_cover_the_tabs_of_a_page()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().OpenTables();
        Challenge(evening, Befriend(evening)).UntilShown(Wish).Pass(1).Press("Classic").Pass(0.5);
        Assert.Equal(GameVariant.Classic, evening.State.selectedGameMode);
        evening.Test.Tap("social");
        evening.UntilShown("Last opponents").Pass(1).Press("Last opponents").UntilShown("Meet other players");
        Assert.True(evening.Shows(Wish));
    }

    [Fact]
    public async Task News_of_a_mission_that_waits_behind_an_invitation_does_not_come_during_the_next_search()
    {
        await using var evening = await new Evening { Opened = ["missions"], Waits = """ "alone": 15 """ }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var mission = evening.Game!.Resolve<MissionService>().data!.missions[0];
        Challenge(evening, Befriend(evening)).UntilShown(Wish).Happen(new MissionProgressUpdatedAction(mission.id, mission.goal))
            .Pass(mission.delayNotificationInSec + 1).ChooseTable().Search();
        for (var seconds = 0; seconds < 6; seconds++) Assert.False(evening.Pass(1).Shows("Done!"));
        evening.Test.Tap("Back");
        evening.UntilShown("Done!");
    }

    [Fact]
    public async Task An_invitation_that_waits_behind_other_news_does_not_come_during_the_next_search()
    {
        await using var evening = await new Evening { Waits = """ "alone": 15 """ }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var friend = Befriend(evening);
        new TablePlayer(evening, new Random(1)).SitDown(GameVariant.Quick);
        evening.Pass(3).OpponentLeaves();
        Finish(evening, () => evening.Shows("New match"));
        var other = evening.Pass(5).Game!.Resolve<Banners>().Add("News", 100);
        evening.Test.Stage.Post(() => other.Show().Forget());
        Challenge(evening.Pass(0.5), friend).Pass(0.5).Press("New match").UntilAt(SceneNames.Matchmaking);
        other.Hide().Forget();
        for (var seconds = 0; seconds < 6; seconds++) Assert.False(evening.Pass(1).Shows(Wish));
        evening.Test.Tap("Back");
        evening.UntilShown(Wish).Pass(0.5).Test.Tap("Yes");
        new TablePlayer(evening, new Random(1)).TakeSeat();
        Assert.Equal(friend.Name, evening.State.gameState.opponentProfile!.name);
    }

    [Fact]
    public async Task An_invitation_to_a_match_makes_room_for_news_offers_and_a_search_and_comes_back_while_it_is_open()
    {
        await using var evening = await new Evening { Waits = """ "alone": 15 """ }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var friend = Befriend(evening);
        evening.Change((_, player) => player.FriendRewards = [new("gems", 9)]).Start().UntilShown("Your friend is here");
        Assert.False(Challenge(evening, friend).Pass(3).Shows(Wish));
        evening.Press("Collect").UntilShown(Wish, 10).Pass(1);

        Offer();
        evening.Happen(new BackButtonAction()).UntilShown(Wish, 2).ChooseTable().Search();
        Assert.False(evening.Pass(1).Shows(Wish));
        evening.Test.Tap("Back");
        evening.UntilShown(Wish, 5).Until(() => evening.IsHome).Pass(1);

        Offer();
        // By now the friend has given up.
        Assert.False(evening.Pass(60).Happen(new BackButtonAction()).Pass(3).Shows(Wish));

        void Offer() =>
            evening.Press("5 toy dollars").Until(() => evening.Texts.Count(text => text == "5 toy dollars") == 2).Until(() => !evening.Shows(Wish), 1);
    }

    [Fact]
    public async Task Whoever_waits_for_a_friend_can_be_invited_by_another_until_the_match_is_certain()
    {
        await using var evening = await new Evening { Waits = """ "search": 4, "seating": 3 """ }.OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var (_, other) = (Befriend(evening), Befriend(evening));
        evening.Test.Tap("social");
        evening.UntilShown("Online").Pass(1).Press("Play").UntilShown("Got it").Pass(1).Press("Got it").Pass(1).Press("Oklahoma").Pass(1)
            .Press("Challenge").UntilAt(SceneNames.Matchmaking);
        Assert.Equal(GameVariant.Oklahoma, evening.State.match.variant);
        Assert.True(evening.Shows("Oklahoma · Between friends"));
        evening
            .Happen(new ChallengeInvitationReceivedAction(new() { challengerId = other.UserId, gameVariant = GameVariant.Quick }))
            .UntilShown(Wish, 3).Pass(1).Until(() => !evening.Shows(Wish));
        Assert.Equal(SceneNames.Matchmaking, evening.State.currentScene);
    }

    [Fact]
    public async Task Whoever_follows_one_friend_is_not_shown_the_next_invitation_on_the_way()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var (friend, other) = (Befriend(evening), Befriend(evening));
        Invite(friend, "1").UntilShown(Wish).Pass(1);
        // Even if the way takes a while.
        evening.Game!.Resolve<SceneService>().RetainLoadingSceneProcess();
        Invite(other, "2").Test.Tap("Yes");
        Assert.False(evening.Pass(2).Shows(Wish));

        Evening Invite(Server.Player by, string id) => evening.Happen(
            new ChallengeInvitationReceivedAction(new() { challengeId = id, challengerId = by.UserId, gameVariant = GameVariant.Quick }));
    }

    [Fact]
    public async Task An_invitation_to_a_match_waits_until_the_player_has_had_the_days_bonus()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Sleep(TimeSpan.FromHours(10));
        evening.UntilShown("Shuffle").Pass(1);
        Assert.False(Challenge(evening, Befriend(evening)).Pass(5).Shows(Wish));
        evening.SkipBonus().Until(() => evening.IsHome).UntilShown(Wish, 5).Pass(1).Test.Tap("No");
        // The friend hears of it.
        evening.Until(() => evening.Requests.Any(line => line.Contains("/lobby")), 5);
        Assert.False(evening.Pass(1).Shows(Wish));
    }

    [Fact]
    public async Task An_invitation_to_a_match_comes_on_the_list_of_lessons_after_the_first_game_was_repeated()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Happen(new SettingsButtonClickedAction()).UntilShown("Lessons").Pass(1)
            .Press("Lessons").UntilShown("How to play gin").Pass(1).Press("How to play gin").Until(() => evening.IsAtTable).Pass(3);
        Assert.False(Challenge(evening, Befriend(evening)).Pass(5).Shows(Wish));
        evening.Test.PressKey(Key.Escape);
        evening.UntilShown("How to play gin").UntilShown(Wish, 5);
    }

    [Fact]
    public async Task Whoever_comes_to_the_friends_sees_them_and_how_they_are_even_after_the_line_was_lost()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var friend = Befriend(evening);
        evening.Change((world, player) => player.LastOpponents.Add(world.Computers.All.First(one => one != friend).Id)).Test.Tap("social");
        evening.UntilShown("Online").Pass(1).Press("Last opponents").UntilShown("Add friend");
        evening.Happen(new SettingsButtonClickedAction()).UntilAt(SceneNames.Settings).Pass(1)
            .Happen(new BackButtonAction()).UntilShown("Online").Pass(1);
        evening.Test.Minimise();
        evening.Pass(10).Test.Restore();
        evening.Pass(5).Change((_, _) => friend.LastMatch = 0).UntilShown("Away", 10);

        // They come back, and go again while the lid is closed.
        evening.Change((world, _) => friend.LastMatch = world.Now).UntilShown("Online", 10).Pass(0.3).Sleep(TimeSpan.FromMinutes(2));
        evening.Change((_, _) => friend.LastMatch = 0).UntilShown("Away", 10);
    }

    [Fact]
    public async Task Friends_stay_where_they_are_while_their_list_is_loaded_again()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        Befriend(evening);
        evening.Test.Tap("social");
        evening.UntilShown("Online").Pass(1);
        var (social, isLoaded) = (evening.Test.Stage.Scenes[SceneNames.Social]!, false);
        social.Find<Context>()!.Container!.Resolve<DispatcherConfig>()
            .AddListener<MixedFriendsResponseAction>((_, _) => isLoaded = true);
        evening.Happen(new OutOfStepAction()).Until(() => isLoaded).Pass(0.1);
        Assert.Equal(1, social.Roots.SelectMany(root => root.All<FriendCell>()).First().Object.Opacity);
        evening.Press("Play").UntilAt(SceneNames.Challenges, 2);
    }

    [Fact]
    public async Task Matches_with_friends_are_explained_once_and_the_rules_stay_chosen()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        Befriend(evening);
        evening.Test.Tap("social");
        evening.UntilShown("Online").Pass(1).Press("Play").UntilShown("Got it").Pass(1).Press("Got it").Pass(1)
            .Press("Oklahoma").Pass(1).Test.Tap("Back");
        evening.UntilShown("Online").Pass(1).Press("Play").UntilAt(SceneNames.Challenges).Pass(2);
        Assert.True(evening.Shows("The first card sets the limit for knocking") && !evening.Shows("Got it"));
    }

    [Fact]
    public async Task Far_down_a_long_list_the_player_sees_who_has_gone_and_who_is_back_after_the_line_was_lost()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var world = evening.Backstage.World;
        var friends = world.Computers.All.Take(50).ToArray();
        evening.Change((_, player) =>
        {
            foreach (var friend in friends)
            {
                player.Friends.Add(friend.Id);
                friend.Friends.Add(player.Id);
            }
        });
        evening.Test.Tap("social");
        evening.Until(() => Listed().Length == 21).Pass(1);
        for (var loaded = 42; loaded <= 50; loaded += 8)
        {
            evening.Test.Scroll(evening.Test.Stage.Canvas.Center, -200);
            evening.Until(() => Listed().Length == loaded).Pass(1);
        }

        var (gone, back) = (friends[30], friends.Last(friend => world.Friends.StatusOf(friend) == "OFFLINE"));
        evening.Change((_, player) =>
        {
            world.Relations.Remove(gone, player);
            back.LastMatch = world.Now;
        });
        evening.Happen(new OutOfStepAction()).Until(() => Listed().Length == 42, 10).Pass(1)
            .Test.Scroll(evening.Test.Stage.Canvas.Center, -200);
        evening.Until(() => Listed().Length == 49).Pass(3);
        Assert.Equal("ONLINE", Listed().Single(friend => friend.userId == back.UserId).onlineStatus);

        BuddyUserProfile[] Listed() =>
            [.. evening.Test.Stage.Scenes[SceneNames.Social]?.Find<Context>()?.Container!.Resolve<SocialView>().Friends.Items
                .Where(item => item.Kind == SocialItemKind.Friend).Select(item => item.User) ?? []];
    }

    [Fact]
    public async Task A_new_friend_who_leaves_again_before_the_player_has_looked_is_no_news()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1);
        var friend = evening.Backstage.World.Computers.All[0];
        evening.Change((world, player) =>
        {
            world.Relations.Invite(player, friend);
            world.Relations.Accept(friend, player);
        });
        evening.UntilShown("is your friend now").Until(() => News() == 1);
        evening.Change((world, player) => world.Relations.Remove(friend, player)).Pass(5).Test.Tap("social");
        evening.UntilShown("Last opponents").Pass(2).Press("Home").Until(() => evening.IsHome).Pass(1);
        Assert.Equal(0, News());

        int News() => evening.Game!.Resolve<SocialBadge>().Count(evening.State);
    }

    [Fact]
    public async Task A_friend_is_new_until_the_player_has_seen_them_and_does_not_come_back_once_removed()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Test.Tap("social");
        evening.UntilShown("Last opponents").Pass(1).Press("Last opponents").Pass(1);
        var friend = evening.Backstage.World.Computers.All[0];
        evening.Change((world, player) =>
        {
            world.Relations.Invite(player, friend);
            world.Relations.Accept(friend, player);
        });
        evening.UntilShown("is your friend now").Pass(5).Press("Home").Until(() => evening.IsHome).Pass(1).Test.Tap("social");
        evening.UntilShown("New").Pass(1).Press("Home").Until(() => evening.IsHome).Pass(1).Test.Tap("social");
        evening.UntilShown(friend.Name).Pass(1);
        Assert.False(evening.Shows("New"));
        evening.Press(friend.Name).UntilShown("Remove friend").Pass(1);
        // For a while, they aren't welcome at the table.
        evening.Press("No more challenges").UntilShown("No more").Pass(1).Press("No more").UntilShown("Allow challenges").Pass(1);
        evening.Change((_, player) => Assert.False(friend.MayChallenge(player))).Happen(new BackButtonAction()).Pass(1)
            .Press(friend.Name).UntilShown("Allow challenges").Pass(1).Press("Allow challenges").UntilShown("No more challenges").Pass(1)
            .Change((_, player) => Assert.True(friend.MayChallenge(player)));
        evening.Press("Remove friend")
            .UntilShown("Remove").Pass(1).Press("Remove").Until(() => !evening.Shows("Remove")).Pass(1).Happen(new BackButtonAction()).Pass(1);
        Assert.False(evening.Shows(friend.Name));
        Assert.False(evening.Happen(new OutOfStepAction()).Pass(5).Shows(friend.Name));
    }

    [Fact]
    public async Task The_way_back_stays_free_while_somebody_asks_to_be_friends()
    {
        await using var evening = await new Evening { Waits = """ "alone": 60, "search": 60 """ }.OpenServer();
        evening.Start().OpenTables();
        var others = evening.Backstage.World.Computers.All.AsEnumerable().GetEnumerator();
        Ask().Test.Tap("Back");
        evening.Until(() => evening.IsHome, 3);

        // A banner that is already there makes room for it.
        Ask();
        Assert.Equal("2", Waiting());
        evening.Press("Play").UntilAt(SceneNames.TableSelection).Pass(1).Test.Tap("Back");
        evening.Until(() => evening.IsHome, 3).Pass(10);
        evening.ChooseTable().Search().Pass(3);
        Ask().Test.Tap("Back");
        evening.Until(() => evening.State.currentScene != SceneNames.Matchmaking, 3);

        // Those who weren't answered still wait the next time.
        evening.Start().UntilShown("Play").Pass(1);
        Assert.Equal("3", Waiting());

        string Waiting() => evening.Test.Find("social").Named("Count")!.Get<Label>()!.Text;

        Evening Ask() => evening.Change((world, player) => world.Relations.Invite(others.MoveNext() ? others.Current : null!, player))
            .UntilShown("would like to be friends").Pass(1);
    }

    /// <summary>Goes through everything that a match has brought.</summary>
    internal static void Finish(Evening evening, Func<bool> isThere) => evening.Until(() =>
    {
        foreach (var way in new[] { "Go on", "Click to open", "Collect", "Next box", "Let it go", "Continue" })
            if (evening.Shows(way))
            {
                evening.Press(way).Pass(1);
                return false;
            }
        if (!isThere()) return false;
        // A tap that comes too soon was meant for something else.
        evening.Pass(1);
        return true;
    });
}
