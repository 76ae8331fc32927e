using System.Text.Json;

namespace GinRummy.Game.Tests;

/// <summary>Looks at friends and opponents, with the test playing the server.</summary>
public sealed class SocialTests : IDisposable
{
    readonly GameStage game;
    readonly FakeBackend backend = new();

    public SocialTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            ErrorInstaller.Install(bindings);
            AudioInstaller.Install(bindings);
            ProfileInstaller.Install(bindings);
            MatchInstaller.Install(bindings);
            SocialInstaller.Install(bindings);
            bindings.Single<OnboardingService>();
            bindings.Instance<IGraphQlService>(backend);
            bindings.Screen<PlainScene>(SceneNames.Boot);
            bindings.Screen<PlainScene>(SceneNames.GetGameplayScene(1), SceneKind.GamePlay);
            bindings.Screen<PlainScene>(SceneNames.FirstGame, SceneKind.GamePlay);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with
        {
            friendRequestBatchSize = 20,
            receivedInvitations = [],
            userProfile = new() { serverUserId = "7" },
            online = true
        });
        game.Open(SceneNames.Boot);
    }

    public void Dispose() => game.Dispose();

    AppState State => game.Dispatcher.AppState;

    SocialItem[] Items => [.. game.Test.Stage.Scenes[SceneNames.Social]!.Roots.SelectMany(root => root.All<GridView<SocialItem>>())
        .SelectMany(list => list.Items)];

    string Shown => string.Join(" ", Items.Where(item => item.Kind != SocialItemKind.Fetching)
        .Select(item => $"{item.Kind}{item.User.userId}"
            + $"{(item.Kind == SocialItemKind.Opponent ? ":" + item.User.buddyStatus : "")}{(item.IsBusy ? "…" : "")}"));

    static string Users(params IEnumerable<string> ids) =>
        JsonSerializer.Serialize(ids.Select(id => new { userId = id, onlineStatus = "ONLINE", buddyStatus = "NO_RELATION" }));

    void Open(string friends = "[]", string invitations = "[]", string opponents = "[]")
    {
        game.Open(SceneNames.Social);
        backend.Answer("opponentHistory", Lists(friends, invitations, opponents));
        game.Test.Play(0.5);
    }

    static string Lists(string friends, string invitations = "[]", string opponents = "[]", string newFriends = "[]") => $$$"""
        {"data": {"users": {{{newFriends}}}, "me": {"buddies": [], "filteredBuddies": {{{friends}}}, "opponentHistory": {{{opponents}}}, "buddyInvitations": {"receivedInvitations": {{{invitations}}} } } } }
        """;

    [Fact]
    public void Each_friend_is_listed_once_and_no_more_are_requested_after_the_last()
    {
        var all = Enumerable.Range(100, 45).Select(id => $"{id}").ToArray();
        Open(Users(all[..20]));
        for (var pages = 1; pages < 3; pages++)
        {
            ScrollToEnd();
            backend.Fail("{me {buddies(", status: 400);
            game.Test.Play(0.2);
            ScrollToEnd();
            Press("Try again");
            game.Test.Play(0.2);
            backend.Answer($$"""offset":{{20 * pages}},""",
                $$$"""{"data": {"me": {"buddies": {{{Users(all.Skip(20 * pages).Take(20))}}} } } }""");
            game.Test.Play(0.2);
        }
        ScrollToEnd();
        Assert.Equal(all, Items.Select(item => item.User.userId).Order());
        Assert.Equal(4, backend.Requests.Count(request => request.Contains("buddies(offset")));
    }

    [Fact]
    public void Players_see_who_is_online_even_if_the_server_lists_a_friend_twice()
    {
        Open(Users("1"));
        game.Enqueue(new PushesConnectedAction());
        game.Test.Frame();
        backend.Answer("{me { filteredBuddies",
            $$$"""{"data": {"me": {"filteredBuddies": {{{Users("1", "1").Replace("ONLINE", "OFFLINE")}}} } } }""");
        game.Test.Play(0.2);
        Assert.Equal("OFFLINE", Items[0].User.onlineStatus);
    }

    [Fact]
    public void A_late_page_of_friends_does_not_follow_a_list_that_was_loaded_again_in_the_meantime()
    {
        var all = Enumerable.Range(100, 65).Select(id => $"{id}").ToArray();
        Open(Users(all[..20]));
        ScrollToEnd();
        AnswerPage(20);
        ScrollToEnd();
        game.Enqueue(new UserDataTakenAction());
        game.Test.Play(0.2);
        backend.Answer("opponentHistory", Lists(Users(all[..20])));
        game.Test.Play(0.2);
        AnswerPage(40);
        ScrollToEnd();
        AnswerPage(20);
        Assert.Equal(all[..40], Items.Where(item => item.Kind == SocialItemKind.Friend).Select(item => item.User.userId).Order());

        void AnswerPage(int start)
        {
            backend.Answer($$"""offset":{{start}},""",
                $$$"""{"data": {"me": {"buddies": {{{Users(all.Skip(start).Take(20))}}} } } }""");
            game.Test.Play(0.2);
        }
    }

    [Fact]
    public void New_friends_come_first_and_nobody_is_out_of_place_for_lack_of_a_name()
    {
        game.Game.Resolve<InboxService>().SetData([.. new[] { "Tom", "Sue" }.Select(name => new Message
        {
            messageId = name, type = NewFriends.Message, attributes = [new("userId", $"{name}1")]
        })]);
        game.Open(SceneNames.Social);
        backend.Answer("opponentHistory",
            Lists(Named("ONLINE", "ann", "Hal", "", "Dan", "Sue"), newFriends: Named(null, "Tom", "Sue")));
        game.Test.Play(0.5);
        Assert.Equal(["Sue", "Tom", "Dan", "", "Hal", "ann"], Items.Select(item => item.User.profile!.name));
        // Some servers only say of friends on the list whether they are online.
        Assert.Equal("ONLINE", Items[0].User.onlineStatus);

        static string Named(string? status, params string[] names) =>
            JsonSerializer.Serialize(names.Select(name => new { userId = $"{name}1", onlineStatus = status, profile = new { name } }));
    }

    [Fact]
    public void Whoever_has_ended_a_new_friendship_is_no_news_any_more()
    {
        var inbox = game.Game.Resolve<InboxService>();
        inbox.SetData([.. new[] { "1", "2" }.Select(id => new Message
        {
            messageId = id, type = NewFriends.Message, attributes = [new("userId", id)]
        })]);
        Open(Users("1"));
        Assert.Equal(["1"], inbox.GetNewFriends());
    }

    [Fact]
    public void Whoever_becomes_a_friend_while_the_page_is_open_comes_first_until_the_player_leaves()
    {
        Open(Users("1", "3"), invitations: """[{"validUntil": 0, "user": {"userId": "2"}}]""");
        // The list is just being loaded again, perhaps because the connection was lost.
        game.Enqueue(new UserDataTakenAction());
        game.Test.Play(0.1).Tap("Yes").Play(0.1);
        backend.Answer("acceptBuddyInvitation", """{"data": {"acceptBuddyInvitation": {"resultCode": "SUCCESS"} } }""");
        game.Test.Play(0.5);
        // Answers to questions from before the friendship don't count.
        foreach (string[] asked in new string[][] { [], [], ["2"] })
        {
            backend.Answer($"\"newFriends\":{JsonSerializer.Serialize(asked)}", Lists(Users("1", "3"), newFriends: Friends(asked)));
            game.Test.Play(0.5);
            Assert.Equal("Friend2 Friend1 Friend3", Shown);
        }
        // Only the inbox says that another one is new. The list is loaded again for them.
        List<Message> inbox = [new() { messageId = "new", type = NewFriends.Message, attributes = [new("userId", "3")] }];
        game.Game.Resolve<InboxService>().SetData(inbox);
        game.Enqueue(new RefreshInboxAction(inbox));
        game.Test.Play(0.5);
        // Both may be too far down for the first page, so they are asked for by name.
        backend.Answer("""newFriends":["3","2"]""", Lists(Users("1"), newFriends: Friends("2", "3")));
        game.Test.Play(0.5);
        Assert.Equal(("Friend2 Friend3 Friend1", true), (Shown, Items[0].User.isNew));

        static string Friends(params string[] ids) => Users(ids).Replace("NO_RELATION", "FRIEND");
    }

    [Theory]
    [InlineData("", false, "")]
    [InlineData("", true, "Invite")]
    [InlineData("3,4", false, "Invitation Invite Friend Friend")]
    [InlineData("3,4,5,6,7,8,9", false, "Invitation Invite Friend Friend Friend Friend Friend Friend Friend")]
    public void Players_with_friends_are_reminded_to_bring_more_and_all_if_it_is_rewarded(string friends, bool isRewarded, string expected)
    {
        game.Assume(state => state with
        {
            featureFlags = ["INVITE_FRIENDS_POPUP_ENABLED"],
            referral = new() { rewards = isRewarded ? [new("gems", 5)] : [] },
        });
        Open(Users(friends.Split(',', StringSplitOptions.RemoveEmptyEntries)),
            invitations: friends == "" ? "[]" : """[{"validUntil": 0, "user": {"userId": "1", "buddyStatus": "INVITATION_RECEIVED"}}]""");
        Assert.Equal(expected, string.Join(' ', Items.Select(item => item.Kind)));
        // While there is room, players read how to make friends.
        Assert.Equal(friends.Length < 5, game.Test.Stage.Scenes[SceneNames.Social]!.Canvas.All<Label>(inactiveToo: false)
            .Any(label => label.Text.StartsWith("Friends are made", StringComparison.Ordinal)));
    }

    void ScrollToEnd()
    {
        game.Test.Scroll(game.Test.Stage.Canvas.Center, 200).Play(1).Scroll(game.Test.Stage.Canvas.Center, -200).Play(1);
    }

    [Theory]
    [InlineData("acceptBuddyInvitation", "SUCCESS", "Friend1 Opponent1:FRIEND Opponent2:NO_RELATION")]
    [InlineData("acceptBuddyInvitation", "ALREADY_BUDDIES", "Friend1 Opponent1:FRIEND Opponent2:NO_RELATION")]
    [InlineData("acceptBuddyInvitation", "ERROR", "Invitation1 Opponent1:INVITATION_RECEIVED Opponent2:NO_RELATION")]
    [InlineData("acceptBuddyInvitation", null, "Invitation1 Opponent1:INVITATION_RECEIVED Opponent2:NO_RELATION")]
    [InlineData("rejectBuddyInvitation", "INVITATION_NOT_FOUND", "Opponent1:NO_RELATION Opponent2:NO_RELATION")]
    [InlineData("rejectBuddyInvitation", "FEATURE_NOT_ACTIVE", "Invitation1 Opponent1:INVITATION_RECEIVED Opponent2:NO_RELATION")]
    [InlineData("sendBuddyInvitation", "ALREADY_INVITATION_SENT", "Invitation1 Opponent1:INVITATION_RECEIVED Opponent2:INVITATION_SENT")]
    [InlineData("sendBuddyInvitation", "BLOCKED_INVITATION_SENT", "Invitation1 Opponent1:INVITATION_RECEIVED Opponent2:NO_RELATION")]
    public void The_lists_show_what_the_server_has_changed(string wish, string? code, string expected)
    {
        Open(invitations: """[{"validUntil": 0, "user": {"userId": "1", "buddyStatus": "INVITATION_RECEIVED"}}]""",
            opponents: Users("1", "2").Replace("""1","onlineStatus":"ONLINE","buddyStatus":"NO_RELATION""",
                """1","buddyStatus":"INVITATION_RECEIVED"""));
        if (wish == "sendBuddyInvitation")
        {
            game.Test.Tap("social.tab.opponents").Play(0.5);
            Press("Add friend");
        }
        else game.Test.Tap(wish == "acceptBuddyInvitation" ? "Yes" : "No");
        Assert.Contains("…", Shown);
        if (code == null) backend.Fail(wish, status: 400);
        else backend.Answer(wish, $$"""{"data": {"{{wish}}": {"resultCode": "{{code}}"} } }""");
        game.Test.Play(1);
        Assert.Equal(expected, Shown);
        Assert.Equal(expected.Contains("Invitation1") ? 1 : 0, State.receivedInvitations!.Count);
        Assert.Equal(code == "BLOCKED_INVITATION_SENT", game.Popups.IsVisible(PopupNames.ErrorMessage));
    }

    [Fact]
    public void Two_players_who_ask_each_other_at_the_same_moment_are_friends_and_no_invitation_is_left()
    {
        Open(opponents: Users("1"));
        game.Test.Tap("social.tab.opponents").Play(0.5);
        Press("Add friend");
        game.Enqueue(new BuddyInvitationReceivedAction("1"));
        game.Enqueue(new BuddyInvitationAcceptedAction("1"));
        game.Test.Frame();
        foreach (var status in new[] { "INVITATION_RECEIVED", "FRIEND" })
        {
            backend.Answer("user(userId", $$$"""{"data": {"user": {"userId": "1", "buddyStatus": "{{{status}}}"} } }""");
            game.Test.Play(0.2);
        }
        Assert.Equal("Friend1 Opponent1:FRIEND", Shown);
        Assert.Empty(State.receivedInvitations!);
    }

    [Fact]
    public void A_late_answer_counts_too()
    {
        Open(opponents: Users("1"));
        game.Test.Drag(new(400, 500), new(100, 500)).Play(0.5);
        Press("Add friend");
        game.Test.Play(1);
        Assert.Equal("Opponent1:NO_RELATION…", Shown);
        game.Test.Play(15);
        Assert.Equal("Opponent1:NO_RELATION", Shown);
        backend.Answer("sendBuddyInvitation", """{"data": {"sendBuddyInvitation": {"resultCode": "SUCCESS"} } }""");
        game.Test.Play(1);
        Assert.Equal("Opponent1:INVITATION_SENT", Shown);
    }

    [Fact]
    public void Whoever_has_asked_twice_to_be_a_friend_is_listed_once_and_answered_once()
    {
        Open(invitations: """[{"user": {"userId": "1"}}, {"user": {"userId": "1"}}, {"user": {"userId": "2"}}]""");
        Assert.Equal("Invitation1 Invitation2", Shown);
        game.Test.Tap("Yes").Play(0.1);
        backend.Answer("acceptBuddyInvitation", """{"data": {"acceptBuddyInvitation": {"resultCode": "SUCCESS"} } }""");
        game.Test.Play(0.5);
        Assert.Equal("Invitation2 Friend1", Shown);
    }

    [Fact]
    public void A_double_tap_does_not_answer_an_invitation_the_player_has_not_seen()
    {
        Open(invitations: """[{"validUntil": 0, "user": {"userId": "1"}}, {"validUntil": 0, "user": {"userId": "2"}}]""",
            opponents: Users("3"));
        var place = game.Test.Stage.Scenes[SceneNames.Social]!.Roots.SelectMany(root => root.All<Button>())
            .First(button => button.IsRunning && button.Object.Name == "Yes").Object.WorldBounds.Center;
        game.Test.TapAt(place).Play(0.05);
        backend.Answer("acceptBuddyInvitation", """{"data": {"acceptBuddyInvitation": {"resultCode": "SUCCESS"} } }""");
        game.Test.Play(0.3).TapAt(place).Play(0.5);
        Assert.Equal("Invitation2 Friend1 Opponent3:NO_RELATION", Shown);
        game.Test.TapAt(place).Play(0.1);
        Assert.StartsWith("Invitation2…", Shown);

        game.Test.Tap("social.tab.opponents").Play(0.5);
        place = game.Test.Find("social.opponent.tile.button.add").WorldBounds.Center;
        game.Test.TapAt(place).Play(0.05);
        backend.Answer("sendBuddyInvitation", """{"data": {"sendBuddyInvitation": {"resultCode": "SUCCESS"} } }""");
        game.Test.Play(0.3).TapAt(place).Play(0.5);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("revokeBuddyInvitation"));
    }

    [Fact]
    public void Switching_accounts_refuses_the_invitations_to_a_match_that_are_still_open()
    {
        List<string?> refused = [];
        game.App.AddListener<ChallengeRejectTriggeredAction>((action, _) => refused.Add(action.challenge.challengeId));
        Open();
        Invite("a", "Ada");
        Invite("b", "Bo");
        game.Test.Play(1);
        Assert.Equal("Ada", Name);
        game.Enqueue(new ClearNotificationsAction());
        game.Test.Play(1);
        Assert.Null(Name);
        Assert.Equal(["a", "b"], refused);
    }

    [Fact]
    public void The_page_opens_with_the_friends_and_one_can_wait_there_for_those_who_are_away()
    {
        Open(Users("1"), opponents: Users("2"));
        game.Test.Tap("social.tab.opponents").Play(0.5);
        game.Open(SceneNames.PlayerProfile);
        Open(Users("1"), opponents: Users("2"));
        game.Enqueue(new OnlineStatusUpdateReceivedAction(new() { ["1"] = BuddyOnlineStatus.Offline }));
        game.Test.Play(0.5).Tap("friends.wait").PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Challenges).Play(1);
        Assert.False(Challenge.Interactable);
        game.Enqueue(new OnlineStatusUpdateReceivedAction(new() { ["1"] = BuddyOnlineStatus.Online }));
        game.Test.Play(0.5);
        Assert.True(Challenge.Interactable);

        // Whoever can't pay for it is offered chips.
        List<long> missing = [];
        game.App.AddListener<OutOfFundsAction>((action, _) => missing.Add(action.price));
        game.Assume(state => state with { challengeConfig = new() { challengerStake = 100 }, softCurrencyBalance = 99 });
        game.Test.Tap("challenge.button").Play(1);
        Assert.Equal((100, SceneNames.Challenges), (Assert.Single(missing), game.Scenes.currentSceneName));
    }

    Button Challenge => game.Test.Find("challenge.button").Get<Button>()!;

    [Fact]
    public void An_explanation_leads_to_the_help()
    {
        var asked = 0;
        game.App.AddListener<RequestHelpAction>((_, _) => asked++);
        Open();
        game.Test.Tap("Info").PlayUntil(() => game.Popups.IsVisible(PopupNames.SocialInfo)).Play(0.5).Tap("Help").Play(0.5);
        Assert.Equal((1, false), (asked, game.Popups.IsAnyVisible));
    }

    [Fact]
    public void A_friendship_ends_when_the_server_says_so()
    {
        Open(Users("1", "2"));
        game.Enqueue(new RemoveBuddyRequestedAction(new() { userId = "1" }));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.RemoveBuddy)).Play(0.5);
        Press("Remove");
        backend.Answer("removeBuddy", """{"data": {"removeBuddy": {"resultCode": "ERROR"}}}""");
        game.Test.Play(0.5);
        Assert.True(game.Popups.IsVisible(PopupNames.RemoveBuddy));
        Assert.Equal("Friend1 Friend2", Shown);
        Press("Remove");
        backend.Answer("removeBuddy", """{"data": {"removeBuddy": {"resultCode": "SUCCESS"}}}""");
        game.Test.Play(0.5);
        Assert.False(game.Popups.IsVisible(PopupNames.RemoveBuddy));
        Assert.Equal("Friend2", Shown);
    }

    [Fact]
    public void A_new_friend_who_was_reported_online_before_they_were_on_the_list_can_be_challenged()
    {
        Open();
        game.Enqueue(new OnlineStatusUpdateReceivedAction(new() { ["3"] = BuddyOnlineStatus.Online }));
        game.Enqueue(new SocialBuddyInvitationAcceptedAction(new() { userId = "3", profile = new() { name = "Cy" } }));
        game.Test.Play(1);
        Assert.Equal("Friend3 ONLINE", $"{Shown} {Items[0].User.onlineStatus}");
    }

    [Fact]
    public void Friends_are_watched_from_the_list_to_the_challenge_and_no_longer()
    {
        Open(Users("1"));
        game.Enqueue(new ShowChallengeAction(new() { userId = "1", xp = new(new(7)) }));
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Challenges).Play(1);
        Assert.DoesNotContain(backend.Requests, IsEnd);
        game.Open(SceneNames.Home);
        Assert.Single(backend.Requests, IsEnd);

        static bool IsEnd(string request) => request.Contains("disableRealtimeStatusUpdates");
    }

    [Fact]
    public void Challenges_wait_until_the_match_is_over_and_other_news_does_not()
    {
        game.Open(SceneNames.GetGameplayScene(1));
        Invite("a", "Ada");
        Invite("b", "Bo");
        game.Enqueue(new SocialBuddyInvitationAcceptedAction(new() { userId = "3", profile = new() { name = "Cy" } }));
        game.Test.Play(1);
        Assert.Equal("Cy", Name);
        game.Test.Play(10);
        Assert.Null(Name);

        // An invitation to a match is taken back before it is known who sent it.
        game.Enqueue(new ChallengeInvitationAbortedReceivedAction("c"));
        Invite("c", "Dot");
        game.Enqueue(new ChallengeInvitationAbortedReceivedAction("a"));
        game.Open(SceneNames.Social);
        game.Test.Play(20);
        Assert.Equal("Bo", Name);
        // The first game can be repeated.
        game.Open(SceneNames.FirstGame);
        game.Test.Play(1);
        Assert.Null(Name);
        game.Open(SceneNames.Social);
        game.Test.Play(1);
        Assert.Equal("Bo", Name);
        game.Enqueue(new ChallengeInvitationAbortedReceivedAction("b"));
        game.Test.Play(1);
        Assert.Null(Name);

        // The banner also goes when its invitation is taken back or answered elsewhere.
        game.Enqueue(new SocialBuddyInvitationReceivedAction(new() { userId = "4", profile = new() { name = "Eve" } }));
        game.Test.Play(1);
        Assert.Equal("Eve", Name);
        game.Enqueue(new BuddyInvitationRevokedNotificationAction("4"));
        game.Test.Play(1);
        Assert.Null(Name);
    }

    [Theory]
    [InlineData("Yes", "acceptBuddyInvitation"), InlineData("No", "rejectBuddyInvitation")]
    public void Whoever_wants_to_be_friends_can_be_answered_on_the_banner(string answer, string request)
    {
        game.Enqueue(new SocialBuddyInvitationReceivedAction(new() { userId = "4", profile = new() { name = "Eve" } }));
        game.Test.Play(1).Tap(answer).Play(1);
        Assert.Null(Name);
        Assert.Single(backend.Requests, sent => sent.Contains(request) && sent.Contains("\"4\""));
    }

    /// <summary>A friend invites the player to a match.</summary>
    void Invite(string id, string name)
    {
        game.Enqueue(new ChallengeInvitationReceivedAction(new() { challengeId = id, challengerId = name }));
        backend.Answer(name, $$$"""{"data": {"user": {"userId": "{{{name}}}", "profile": {"name": "{{{name}}}"} } } }""");
        game.Test.Frame();
    }

    void Press(string text) => game.Test.TapAt(
        game.Test.Stage.Scenes.Loaded[^1].Roots.SelectMany(root => root.All<Label>())
            .Single(label => label.IsRunning && label.Text == text).Object.WorldBounds.Center);

    /// <summary>Whom the banner is about.</summary>
    string? Name => game.Test.Stage.Overlay.Canvas.Named("Words") is { IsActive: true } words ? words.All<Label>().First().Text : null;
}
