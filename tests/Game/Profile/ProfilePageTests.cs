namespace GinRummy.Game.Tests;

public sealed class ProfilePageTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;
    ProfileConfig config = new();

    public ProfilePageTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            ProfileInstaller.Install(bindings);
            ClubsInstaller.Install(bindings);
            SocialInstaller.Install(bindings);
            LeaguesInstaller.Install(bindings);
            bindings.Single(_ => config);
            bindings.Single<OnboardingService>();
            bindings.Single<TablesService>();
            bindings.Instance<IGraphQlService>(backend);
            bindings.Instance<IBackendService>(backend);
            bindings.Instance<IAssetManager>(new OnePicture());
            foreach (var scene in new[] { "Street", "Café" }) bindings.Screen<PlainScene>(scene);
        });
        var state = game.Dispatcher.AppState;
        state.SetInventory(new()
        {
            inventoryCategories = [new() { category = "avatarImg",
                items = [Face("face1", "DEFAULT:1"), Face("face2", "DEFAULT:2", amount: 0),
                    Face("face3", "DEFAULT:4", notOwnedSelect: "toShop"), Face("sold", "DEFAULT:3", amount: 0, notOwnedSelect: "toShop"),
                    Face("account", "", url: AvatarHelper.FacebookAvatarPlaceholder)] }],
        });
        state.inventory!.GetItem("face1")!.IsActive = true;
        state.online = true;
        state.userProfile = new() { serverUserId = "1", name = "Ann", avatarUrl = "DEFAULT:1" };
        state.currentUserXpData = new(100, 3, 40);
        game.Assume(_ => state);
        game.Game.Resolve<InventoryService>().Initialize(state.inventory, null);
        game.Game.Resolve<LocalizationService>()
            .ParseAndUpdate(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "assets/locale/en-US/profile.xml")), "locale");
        game.Open("Street").Open("Café");
    }

    public void Dispose() => game.Dispose();

    static OwnedItem Face(string name, string address, int amount = 1, string? url = null, string notOwnedSelect = "select") => new()
    {
        name = name, type = "avatarImg", amount = amount,
        clientConfig = { ["category"] = "avatar_male", ["showBehavior"] = "always", ["url"] = url ?? name + ".png",
            ["legacyAvatarUrl"] = address, ["notOwnedSelect"] = notOwnedSelect },
    };

    /// <summary>Opens a player's profile as the server has it.</summary>
    void Open(string userId, string relation = "")
    {
        game.Enqueue(new ShowProfileAction(userId));
        Answer(userId, relation);
    }

    void Answer(string userId, string relation = "")
    {
        game.Test.Play(1);
        backend.Answer("achievementItems", $$$"""
            {"data": {"me": {"userId": "1", "profile": {"name": "Ann", "avatarURL": "DEFAULT:1"} }, "user": {"userId": "{{{userId}}}", {{{relation}}}
                "profile": {"name": "<b>{Bo}"}, "xp": {"status": {"level": 5}}, "statistics": [
                {"category": "alltime", "statsList": [{"name": "gins", "value": "1.2e3"}, {"name": "luck", "value": "3"}, {"name": "winStreak", "value": "n/a"},
                    {"name": "winRate", "value": null}, {"name": "bigGins"}]},
                {"category": "30days", "statsList": [{"name": "gins", "value": "7"}]}]} } }
            """);
        game.Test.Play(0.5);
    }

    List<T> Cells<T>() => [.. game.Test.Find("Grid").Get<GridView<ProfileCellModel>>()!.Items.OfType<T>()];
    int Asked(string mutation) => backend.Requests.Count(request => request.Contains(mutation));

    [Fact]
    public void The_choice_of_a_time_changes_every_statistic()
    {
        Open("1");
        Assert.Equal(["1,200", "n/a", "0%", "0"], Cells<ProfileStatsCellModel>().Select(figure => figure.value));
        game.Test.Tap("profile.stats.toggle.day30").Play(0.5);
        // The profile then reloads itself.
        game.Enqueue(new UserDataTakenAction());
        Answer("1");
        Assert.Equal(["7", "0", "0%", "0"], Cells<ProfileStatsCellModel>().Select(figure => figure.value));
        game.Test.Tap("Copy").Frame();
        Assert.Equal("1", game.Test.Stage.Window.Clipboard);
    }

    [Fact]
    public void The_player_s_own_page_names_the_club_that_lets_them_in_meanwhile()
    {
        Open("1");
        game.Enqueue(new ClubsChangedAction());
        Answer("1", """ "clubs": {"membership": {"clubInfo": {"clubId": "c"}}}, """);
        Assert.Equal("c", Cells<ProfileCardCellModel>()[0].card.club?.clubId);
    }

    [Theory]
    [InlineData("1", "", true)]
    [InlineData("7", """ "buddyStatus": "FRIEND", "onlineStatus": "ONLINE", """, true)]
    [InlineData("7", """ "buddyStatus": "NO_RELATION", "onlineStatus": "ONLINE", """, false)]
    public void The_classic_look_tells_how_a_player_plays(string userId, string relation, bool isKnown)
    {
        config = new(isClassic: true);
        Open(userId, relation);
        Assert.Equal(["1,200", "n/a", "0%", "0", "0"], Cells<ProfileStatsCellModel>().Select(figure => figure.value));
        // The last of an odd number has the line to itself.
        Assert.Equal([2, 2, 2, 2, 1], Cells<ProfileStatsCellModel>().Select(figure => figure.PerLine));
        Assert.Empty(Cells<ProfileAchievementCellModel>().Concat<ProfileCellModel>(Cells<ProfileHeaderToggleCellModel>()));
        Assert.Equal(userId == "1" ? 1 : 0, Cells<ProfilePlayerIdCellModel>().Count);
        var card = Cells<ProfileCardCellModel>()[0].card;
        Assert.Equal(isKnown, card.xp != null || card.onlineStatus != null);
        if (card.xp != null) Assert.Equal(0.4f, game.Test.Find("Grid").Find<ProgressBar>()!.Progress);
        Assert.Equal(userId != "1", card.social?.Buttons.Any() == true);
    }

    [Theory]
    [InlineData("player.profile.label.noClub", "{profile.playerName} has no club", "<b>{Bo} has no club")]
    [InlineData("profile.playerLevel", "Level {profile.playerLevel}", "Level 5")]
    [InlineData("profile.stats.gins", "{profile.stats.gins} gins", "1,200 gins")]
    [InlineData("profile.achievementItems.category.header", "{profile.achievementItems.category} prizes", "Cardback prizes")]
    [InlineData("profile.achievementItems.category.item", "My {inventory.item}", "My koi")]
    [InlineData("inventory.tile.name.koi", "{profile.achievementItems.item.count} {inventory.item}", "3 koi")]
    public void A_new_text_from_the_server_can_say_more_about_players_than_the_old_one(string key, string text, string expected)
    {
        game.Reword(key, text);
        Open("7", """ "achievementItems": {"cardbacks": [{"item": {"name": "koi"}, "itemCounter": 3}]}, """);
        Assert.Contains(game.Test.Find("Grid").All<Label>(), label => label.Text == Label.Literal(expected));
    }

    [Fact]
    public void A_name_that_newcomers_choose_stays_theirs_in_all_texts()
    {
        game.Reword("greeting", "Hello, {playerName}");
        game.Game.Resolve<OnboardingService>().SetData(null, flags: []);
        game.Enqueue(new ProfileSavedAction("Zoë", "", wish: "Zoë"));
        Open("7");
        Assert.Equal("Hello, Zoë", game.Game.Resolve<LocalizationService>().Say("greeting"));
    }

    [Fact]
    public void A_new_name_and_face_are_sent_once()
    {
        Open("1");
        Edit(" Zoë, <7> ", "face2");
        Assert.Equal((1, "Ann"), (Asked("updateUserProfile"), game.Dispatcher.AppState.userProfile!.name));
        Agree("Zoë 7", "DEFAULT:2");
        Assert.Equal(("Zoë 7", "DEFAULT:2"), (game.Dispatcher.AppState.userProfile.name, game.Dispatcher.AppState.userProfile.avatarUrl));
        Assert.Equal(("Zoë 7", "face2.png"),
            (Cells<ProfileCardCellModel>()[0].card.userName, Cells<ProfileCardCellModel>()[0].card.profileUrls.avatarUrl));
        Edit("Zoë 7", "face2");
        Assert.Equal(1, Asked("updateUserProfile"));
        Assert.False(game.Test.Find("Editor").IsActive);
        Assert.Equal("Café", Leave());
    }

    [Fact]
    public void A_profile_that_the_server_has_asked_for_is_sent_once_even_if_it_stays_the_same()
    {
        Open("1");
        game.Dispatcher.AppState.userProfile!.shouldUpdateProfile = true;
        Edit("Ann", "face1");
        Agree("Ann", "DEFAULT:1");
        Edit("Ann", "face1");
        Assert.Equal((1, false), (Asked("updateUserProfile"), game.Dispatcher.AppState.userProfile.shouldUpdateProfile));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_name_that_the_server_refuses_can_be_corrected(bool saysSo)
    {
        Open("1");
        var player = game.Dispatcher.AppState.userProfile!;
        player.shouldUpdateProfile = true;
        Edit("Admin", "face1");
        if (saysSo) backend.Fail("updateUserProfile", status: 400);
        else Agree("Ann", "DEFAULT:1");
        game.Test.Play(0.5);
        Assert.True(player.shouldUpdateProfile);
        Assert.Equal((true, "Ann", "Ann"), (game.Test.Find("Editor").IsActive, game.Dispatcher.AppState.userProfile!.name,
            Cells<ProfileCardCellModel>()[0].card.userName));
        Assert.Contains(game.Test.Find("Editor").All<Label>(), label => label.Text.StartsWith("This name can’t be used"));
        Edit("Zoë", "face1");
        Agree("Zoë", "DEFAULT:1");
        Assert.Equal((false, "Zoë", false),
            (game.Test.Find("Editor").IsActive, Cells<ProfileCardCellModel>()[0].card.userName, player.shouldUpdateProfile));
    }

    [Fact]
    public void A_name_that_is_too_short_gives_way_to_the_last_good_one_but_is_not_replaced_by_it_when_it_should_be_saved()
    {
        Open("1");
        game.Test.Tap("Edit").Play(0.5);
        var field = game.Test.Find("Editor").Find<TextField>()!;
        foreach (var (name, expected) in new[] { ("Zoë", "Zoë"), ("Z", "Zoë") })
        {
            Type(name);
            game.Test.TapAt(game.Test.Find("Faces").WorldBounds.Center).Play(0.5);
            Assert.Equal(expected, field.Text);
        }
        Type("Z");
        game.Test.Tap("profile.edit.save").Play(0.5);
        Assert.Equal(("Z", 0), (field.Text, Asked("updateUserProfile")));
        Assert.Contains(game.Test.Find("Editor").All<Label>(), label => label.Text.EndsWith("at least three letters"));

        // A newcomer has no name to go back to.
        Assert.Equal(SceneNames.PlayerProfile, Leave());
        game.Assume(state => state with { userProfile = new() { serverUserId = state.userProfile!.serverUserId } });
        game.Test.Tap("Edit").Play(0.5);
        Type("Z");
        game.Test.TapAt(game.Test.Find("Faces").WorldBounds.Center).Play(0.5);
        Assert.Equal("", field.Text);

        void Type(string name)
        {
            game.Test.TapAt(field.Object.WorldBounds.Center).Frame();
            field.Select(0, 99);
            game.Test.Type(name);
        }
    }

    [Theory]
    [InlineData("avatar_male", "Gentlemen"), InlineData("avatar_regular", "Gentlemen & more")]
    public void The_first_tab_of_faces_promises_no_others_than_it_has(string kind, string expected)
    {
        game.Dispatcher.AppState.inventory!.GetItem("face2")!.clientConfig["category"] = kind;
        Open("1");
        game.Test.Tap("Edit").Play(0.5);
        Assert.Contains(game.Test.Find("Editor").All<Label>(), label => label.Text == expected);
    }

    [Fact]
    public void The_enter_key_saves_a_name_unless_it_is_too_short()
    {
        Open("1");
        game.Test.Tap("Edit").Play(0.5);
        var field = game.Test.Find("Editor").Find<TextField>()!;
        foreach (var (name, requests) in new[] { ("Z", 0), ("Zoë", 1) })
        {
            game.Test.TapAt(field.Object.WorldBounds.Center).Frame();
            field.Select(0, 99);
            game.Test.Type(name).PressKey(Key.Enter).Play(0.5);
            Assert.Equal(requests, Asked("updateUserProfile"));
        }
    }

    [Fact]
    public void What_the_player_has_won_is_sorted_by_its_kind()
    {
        var prizes = new PlayerAchievementService();
        prizes.SetData(new() { avatarFramesPermanent = [Won("gold")], avatarFramesTemporary = [Won("champion")], cardbacks = [Won("deco")] });
        Assert.Equal(["deco", "", "gold champion"],
            prizes.achievementCategories.Select(kind => string.Join(" ", kind.Value.Select(item => item.name))));
        prizes.SetData(null);
        Assert.All(prizes.achievementCategories, kind => Assert.Empty(kind.Value));

        static AchievementItemDTO Won(string name) => new() { item = new() { name = name }, itemCounter = 1 };
    }

    [Fact]
    public void Nothing_can_be_tapped_while_the_club_of_a_player_is_coming_unless_it_fails()
    {
        Open("9");
        var wait = game.Test.Stage.Scenes.Loaded[^1].Canvas.Find<ClubsWait>()!.Object;
        game.Enqueue(new LoadClubMembersAction("5"));
        game.Test.Play(0.5);
        Assert.True(wait.IsActive);
        game.Enqueue(new ClubRequestFailedAction(ClubsResultCode.ClubDoesNotExist));
        game.Test.Play(0.5);
        Assert.False(wait.IsActive);
    }

    [Fact]
    public void A_club_that_comes_late_does_not_open_over_the_next_player_s_profile()
    {
        Open("9");
        game.Enqueue(new LoadClubMembersAction("5"));
        game.Test.Play(0.5);
        game.Enqueue(new BackButtonAction());
        game.Test.Play(0.5);
        Open("7");
        backend.Answer("club(clubId", """{"data": {"me": {"club": {"clubInfo": {"clubId": "5"}, "members": []}}}}""");
        game.Test.Play(1);
        Assert.Equal(("Café", true), (game.Scenes.currentSceneName, game.Popups.IsVisible(PopupNames.OpponentProfile)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_who_have_left_the_editor_are_told_of_a_refusal_too(bool areOnTheirWay)
    {
        Open("1");
        Edit("Admin", "face1");
        if (areOnTheirWay) game.Scenes.Open("Street");
        else game.Test.Tap("profile.edit.cancel").Play(0.5);
        backend.Fail("updateUserProfile", status: 400);
        game.Test.Play(0.5);
        Assert.Contains(game.Test.Stage.Overlay.Canvas.All<Label>(), label => label.Text.StartsWith("This name can’t be used"));
    }

    [Fact]
    public void Nobody_has_to_wait_for_their_name_and_the_last_one_stays()
    {
        Open("1");
        Edit("Zoë", "face1");
        game.Test.Play(16);
        Assert.False(game.Test.Find("Editor").IsActive);
        Edit("Bea", "face1");
        Assert.DoesNotContain(backend.Requests, request => request.Contains("Bea"));
        Agree("Zoë", "DEFAULT:1");
        Assert.Equal("Zoë", Cells<ProfileCardCellModel>()[0].card.userName);
        Agree("Bea", "DEFAULT:1");
        Assert.Equal("Bea", Cells<ProfileCardCellModel>()[0].card.userName);
    }

    /// <summary>The server answers that it has stored this name and face.</summary>
    void Agree(string name, string face)
    {
        backend.Answer("updateUserProfile", $$$"""{"data": {"updateUserProfile": {"name": "{{{name}}}", "avatarURL": "{{{face}}}"} } }""");
        game.Test.Play(0.3);
    }

    void Edit(string name, string face)
    {
        if (!game.Test.Find("Editor").IsActive) game.Test.Tap("Edit").Play(0.5);
        var grid = game.Test.Find("Faces").Find<GridView<UserInventoryItem>>()!;
        Assert.Equal(["face1", "face2", "face3"], grid.Items.Select(item => item.name));
        var field = game.Test.Find("Editor").Find<TextField>()!;
        game.Test.TapAt(field.Object.WorldBounds.Center).Frame();
        field.Select(0, 99);
        game.Test.Type(name).TapAt(grid.CellOf(grid.Items.First(item => item.name == face))!.Object.WorldBounds.Center).Play(0.3)
            .Tap("profile.edit.save").Play(0.5);
    }

    string? Leave()
    {
        game.Enqueue(new BackButtonAction());
        game.Test.Play(1.5);
        return game.Scenes.currentSceneName;
    }

    [Fact]
    public void The_buttons_for_friends_stay_right_whatever_comes_in_between()
    {
        Open("7", """ "buddyStatus": "INVITATION_RECEIVED", "challengeAuthorizationStatus": "BLOCKED", """);
        Assert.Equal("<b>{Bo}", Cells<ProfileCardCellModel>()[0].card.userName);
        Assert.Equal([ProfileSocialAction.AcceptFriendRequest, ProfileSocialAction.DeclineFriendRequest], Shown());

        Do(ProfileSocialAction.AcceptFriendRequest, "acceptBuddyInvitation",
            """{"data": {"acceptBuddyInvitation": {"resultCode": "ERROR"}}}""");
        Assert.Equal([ProfileSocialAction.AcceptFriendRequest, ProfileSocialAction.DeclineFriendRequest], Shown());
        Do(ProfileSocialAction.AcceptFriendRequest, "acceptBuddyInvitation",
            """{"data": {"acceptBuddyInvitation": {"resultCode": "SUCCESS"}}}""");
        Assert.Equal([ProfileSocialAction.RemoveFriend, ProfileSocialAction.AllowChallenge], Shown());
        Do(ProfileSocialAction.AllowChallenge, "unblockChallenges", """{"data": {"unblockChallengesRequestFromUser": true}}""");
        Assert.Equal([ProfileSocialAction.RemoveFriend, ProfileSocialAction.BlockChallenge], Shown());

        game.Enqueue(new BuddyInvitationRevokedNotificationAction("8"));
        game.Test.Frame();
        Assert.Equal([ProfileSocialAction.RemoveFriend, ProfileSocialAction.BlockChallenge], Shown());

        game.Enqueue(new SocialBuddyInvitationReceivedAction(new() { userId = "7" }));
        foreach (var (action, mutation, next) in new[]
        {
            (ProfileSocialAction.DeclineFriendRequest, "rejectBuddyInvitation", ProfileSocialAction.SendFriendRequest),
            (ProfileSocialAction.SendFriendRequest, "sendBuddyInvitation", ProfileSocialAction.CancelFriendRequest),
            (ProfileSocialAction.CancelFriendRequest, "revokeBuddyInvitation", ProfileSocialAction.SendFriendRequest),
        })
        {
            Do(action, mutation, $$$"""{"data": {"{{{mutation}}}": {"resultCode": "SUCCESS"} } }""");
            Assert.Equal([next], Shown());
        }
        Assert.Equal(("Café", false), (Leave(), game.Popups.IsAnyVisible));
    }

    /// <param name="clubs">The members of the player's club after the change, if it is loaded again.</param>
    void Do(ProfileSocialAction action, string mutation, string answer, string? clubs = null)
    {
        var text = game.Game.Resolve<LocalizationService>().Say(Buttons.Single(button => button.action == action).text);
        game.Test.Play(0.5).TapAt(
            game.Test.Find("Grid").All<Label>(inactiveToo: false).Single(label => label.Text == text).Object.WorldBounds.Center);
        Assert.Equal(action, Cells<ProfileCardCellModel>()[0].card.social!.pending);
        backend.Answer(mutation, answer);
        game.Test.Play(0.1);
        if (clubs != null)
            backend.Answer("clubsLeaderboard",
                $$$"""{"data": {"me": {"clubs": {"membership": {"clubInfo": {"clubId": "c", "maxMembers": 9}, "members": [{{{clubs}}}]} } } } }""");
        game.Test.Play(0.1);
        Assert.Null(Cells<ProfileCardCellModel>()[0].card.social!.pending);
    }

    IEnumerable<ProfileButtonData> Buttons => Cells<ProfileCardCellModel>()[0].card.social!.Buttons;

    IEnumerable<ProfileSocialAction> Shown() => Buttons.Select(button => button.action);

    [Fact]
    public void Players_who_have_asked_to_join_the_club_are_let_in_by_an_invitation()
    {
        game.Game.Resolve<ClubsService>().SetData(new()
        {
            clubs = new()
            {
                membership = new()
                {
                    clubInfo = new() { clubId = "c", type = "PUBLIC", maxMembers = 9 }, members = [],
                    requestsToJoinReceived = [new() { user = new() { userId = "7" } }]
                }
            },
        });
        Open("7");
        Do(ProfileSocialAction.InviteClub, "clubsAcceptJoinRequest", """{"data": {"clubsAcceptJoinRequest": "SUCCESS"}}""",
            clubs: """{"user": {"userId": "7"}}""");
        Assert.Equal((0, "c", ClubProfileStatus.ClubMember), (Asked("clubsSendInvite"), Cells<ProfileCardCellModel>()[0].card.club!.clubId,
            Cells<ProfileCardCellModel>()[0].card.social!.club.status));
    }

    [Theory]
    [InlineData("12", 12)]
    [InlineData("12.0", 12)]
    [InlineData("12.5", 0)]
    [InlineData("many", 0)]
    [InlineData(null, 0)]
    public void Matches_are_counted_in_whole_numbers(string? value, int expected)
    {
        var statistics = new PlayerStatisticsService();
        Assert.Equal(0, statistics.GetGamesPlayed());
        statistics.SetData([new() { category = "30days", statsList = [new("matchesPlayed", "3")] },
            new() { category = "alltime", statsList = [new("matchesPlayed", value)] }]);
        Assert.Equal(expected, statistics.GetGamesPlayed());
    }

    [Fact]
    public void A_profile_that_fails_to_load_can_be_asked_for_again()
    {
        game.Enqueue(new ShowProfileAction("7"));
        game.Test.Play(1);
        backend.Answer("achievementItems", """{"data": {"user": null}}""");
        game.Test.Play(0.5).Tap("standby.again").Frame();
        backend.Answer("achievementItems", """{"data": {"user": {"userId": "7"}}}""");
        game.Test.Play(0.5);
        Assert.Equal(game.Game.Resolve<LocalizationService>().NameOf(""), Cells<ProfileCardCellModel>()[0].card.userName);
    }

    [Fact]
    public void A_profile_that_was_left_while_loading_does_not_fail_in_the_next_one()
    {
        game.Enqueue(new ShowProfileAction("8"));
        game.Test.Play(1);
        game.Enqueue(new BackButtonAction());
        game.Test.Play(1);
        game.Enqueue(new ShowProfileAction("7"));
        game.Test.Play(1);
        backend.Fail("""userId":"8""");
        game.Test.Play(0.5);
        Assert.DoesNotContain(game.Test.Stage.Scenes.Loaded[^1].Canvas.All<Button>(),
            button => button.Object is { Name: "standby.again", IsActive: true });
        backend.Answer("achievementItems", """{"data": {"user": {"userId": "7"}}}""");
        game.Test.Play(0.5);
        Assert.Single(Cells<ProfileCardCellModel>());
    }

    sealed class OnePicture : IAssetManager
    {
        public Task<T> Get<T>(string identifier, float? timeout = null) => Task.FromResult((T)(object)Festive.Spark);
    }
}
