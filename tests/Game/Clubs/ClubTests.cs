using System.Text.Json;

namespace GinRummy.Game.Tests;

/// <summary>Finds, founds, joins and leaves clubs, with the test playing the server.</summary>
public sealed class ClubTests : IDisposable
{
    const string Update = "clubsLeaderboardPreviousSeasonResult {", Ticket = "club_create_ticket", Success = "SUCCESS";

    readonly GameStage game;
    readonly FakeBackend backend = new();
    readonly Tracked tracking = new();
    readonly List<Action> heard = [];

    public ClubTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            ErrorInstaller.Install(bindings);
            MessageInstaller.Install(bindings);
            ExperienceInstaller.Install(bindings);
            bindings.Single<OnboardingService>();
            bindings.Instance(backend);
            bindings.Instance<ITrackingService>(tracking);
            ClubsInstaller.Install(bindings);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with { online = true, userProfile = new() { serverUserId = "7" } });
        game.Game.Resolve<InventoryService>().Initialize(new(), null);
        game.App.AddListener<OutOfFundsAction>((action, _) => heard.Add(action));
        game.App.AddListener<CreateEditClubConfirmSuccessAction>((action, _) => heard.Add(action));
        game.Open(SceneNames.Home);
    }

    public void Dispose() => game.Dispose();

    ClubsService Clubs => game.Game.Resolve<ClubsService>();
    SceneObject Page => game.Test.Stage.Scenes[SceneNames.Clubs]!.Canvas;
    ListView<ClubsRow> List => Page.All<ListView<ClubsRow>>().First();
    string[] Found => [.. List.Items.OfType<FoundClubRow>().Select(row => row.club.clubId)];
    int Asked(string request) => backend.Requests.Count(asked => asked.Contains(request));

    static string Write(object answer) => JsonSerializer.Serialize(answer, new JsonSerializerOptions { IncludeFields = true });

    static ClubInfoDTO Club(string id, string type = ClubType.Public) =>
        new() { clubId = id, name = "Club " + id, type = type, language = "English", currentMemberAmount = 2, maxMembers = 12 };

    static ClubInvitationDTO Wish(string club, string user) =>
        new() { clubId = club, clubName = "Club " + club, allowedToCancel = true, user = new() { userId = user } };

    static ClubUserDTO Membership(string role = "FOUNDER", string id = "own", string[]? others = null) => new()
    {
        clubInfo = Club(id, ClubType.Private),
        memberInfo = Member("7", role),
        members = [Member("7", role), .. (others ?? ["8"]).Select(other => Member(other, "MEMBER"))],
    };

    static ClubMemberInfoDTO Member(string id, string role) =>
        new() { memberType = role, user = new() { userId = id, profile = new() { name = "Player " + id } } };

    static ClubsMainDTO Document(ClubUserDTO? own = null, params ClubInfoDTO[] clubs) => new()
    {
        membership = own, clubInfoList = clubs, availableLanguages = ["English"], defaultLanguage = "English",
        fees = new() { clubCreationTicketPurchasable = new() { productId = Ticket } },
    };

    void Answer(ClubsMainDTO clubs, ClubLeaderboardDTO? clubsLeaderboard = null)
    {
        backend.Answer(Update, Write(new { data = new { me = new { clubs, clubsLeaderboard } } }));
        game.Test.Play(0.5);
    }

    void Open(ClubsMainDTO clubs, ClubLeaderboardDTO? ranking = null)
    {
        game.Open(SceneNames.Clubs);
        Answer(clubs, ranking);
    }

    void OpenProfile(string id, ClubsMainDTO clubs)
    {
        Clubs.SetData(new() { clubs = clubs });
        game.Enqueue(new LoadClubMembersAction(id));
        if (!Clubs.IsOwnClubId(id)) AnswerClub(clubs.clubInfoList[0]);
        game.Test.PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.ClubProfile).Play(1);
    }

    void AnswerClub(ClubInfoDTO club, ClubMemberInfoDTO[]? members = null) => backend.Answer($"""clubId":"{club.clubId}""",
        Write(new { data = new { me = new { club = new { clubInfo = club, members = members ?? [] } } } }));

    [Fact]
    public void A_club_opens_even_if_something_else_comes_up_just_when_it_has_arrived()
    {
        Open(Document(null, Club("a")));
        Press("Club a");
        game.Popups.Show(PopupNames.ClubsInfo);
        AnswerClub(Club("a"));
        game.Test.PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.ClubProfile);
    }

    [Fact]
    public void Each_club_is_shown_from_its_top()
    {
        string[] many = [.. Enumerable.Range(10, 20).Select(id => $"{id}")];
        OpenProfile("own", Document(Membership(others: many), Club("b")));
        var list = game.Test.Stage.Scenes[SceneNames.ClubProfile]!.Canvas.All<ListView<ClubProfileRow>>().Single();
        list.JumpTo(5);
        game.Enqueue(new LoadClubMembersAction("b"));
        AnswerClub(Club("b"), Membership(others: many).members);
        game.Test.Play(0.5);
        Assert.Equal(0, list.Offset);
    }

    [Fact]
    public void A_club_can_be_read_even_if_somebody_in_it_has_no_account_any_more()
    {
        var own = Membership();
        own.members = [new(), .. own.members!];
        own.requestsToJoinReceived = own.invitationsToJoinSent = [new()];
        OpenProfile("own", Document(own, Club("b")));
        Assert.Equal(["7", "8"], Members());
        game.Enqueue(new LoadClubMembersAction("b"));
        AnswerClub(Club("b"), [new(), Member("9", "FOUNDER")]);
        game.Test.Play(0.5);
        Assert.Equal(["9"], Members());

        IEnumerable<string?> Members() => game.Test.Stage.Scenes[SceneNames.ClubProfile]!.Canvas.All<ListView<ClubProfileRow>>().Single()
            .Items.OfType<ClubMemberRow>().Select(row => row.member.user?.userId);
    }

    /// <param name="steps">"+b": a link to club b; "b": the server's answer about it.</param>
    [Theory]
    [InlineData("+b +c b c"), InlineData("+b +c c b"), InlineData("+c c +b +c b")]
    public void The_last_link_says_which_club_the_player_sees_and_joins(string steps)
    {
        OpenProfile("a", Document(null, Club("a")));
        foreach (var step in steps.Split(' '))
        {
            if (step[0] == '+') game.Enqueue(new GotoClubsProfileDeeplinkAction(new() { ["clubid"] = step[1..] }));
            else AnswerClub(Club(step));
            game.Test.Play(0.5);
            Assert.DoesNotContain("Club b", Shown.Select(label => label.Text));
        }
        Press("Join");
        Assert.Contains("""clubId":"c""", backend.Requests.Single(request => request.Contains("clubsJoinPublicClub")));
    }

    [Fact]
    public void Only_a_search_that_is_sent_asks_the_server_and_afterwards_the_suggestions_are_back()
    {
        Open(Document(null, Club("a"), Club("b")));
        Assert.Equal(["a", "b"], Found);
        game.Test.TapAt(Field.Object.WorldBounds.Center).Type("owls");
        game.Test.Play(3);
        Assert.Equal(0, Asked("clubSearch"));

        game.Test.PressKey(Key.Enter).Frame().PressKey(Key.Enter).Frame();
        FindOne();
        Assert.Equal(1, Asked("clubSearch"));

        // Without a search, the suggestions are back. The player can go on typing at once.
        Field.Select(0, 9);
        game.Test.PressKey(Key.Backspace).Play(0.5);
        Assert.Equal(["a", "b"], Found);
        game.Test.Type("owls").TapAt(Page.All<Button>().Single(button => button.Object.Name == "Search").Object.WorldBounds.Center);
        FindOne();
        game.Open(SceneNames.Home);
        Open(Document(null, Club("a"), Club("b")));
        Assert.Equal(["a", "b"], Found);

        void FindOne()
        {
            backend.Answer("clubSearch", Write(new { data = new { me = new { clubSearch = new[] { Club("c") } } } }));
            game.Test.Play(0.5);
            Assert.Equal(["c"], Found);
        }
    }

    TextField Field => Page.All<TextField>().Single();

    [Fact]
    public void Whoever_comes_back_from_a_club_before_their_search_has_ended_sees_what_it_finds()
    {
        Open(Document(null, Club("a")));
        game.Enqueue(new SearchClubAction("owls"));
        OpenProfile("a", Document(null, Club("a")));
        game.Enqueue(new BackButtonAction());
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Clubs).Play(1);
        Answer(Document(null, Club("a")));
        Assert.DoesNotContain("Try again", Shown.Select(label => label.Text));
        backend.Answer("clubSearch", Write(new { data = new { me = new { clubSearch = new[] { Club("c") } } } }));
        game.Test.Play(0.5);
        Assert.Equal(["c"], Found);
    }

    [Fact]
    public void Whoever_joins_a_club_that_they_have_searched_for_is_counted_there_too()
    {
        Open(Document(null, Club("a")));
        game.Enqueue(new SearchClubAction("own"));
        var found = Club("own");
        found.currentMemberAmount = 1;
        backend.Answer("clubSearch", Write(new { data = new { me = new { clubSearch = new[] { found } } } }));
        game.Test.Play(0.5);
        Clubs.Refresh().Forget();
        Answer(Document(Membership()));
        game.Test.Play(0.5);
        game.Enqueue(new ClubsNavigationTabAction(ClubsMode.FindClub));
        game.Test.Play(0.5);
        Assert.Equal(2, List.Items.OfType<FoundClubRow>().Single().club.currentMemberAmount);
    }

    [Fact]
    public void Before_clubs_are_unlocked_they_are_listed_but_cannot_be_opened_or_founded()
    {
        game.Assume(state => state with { features = [new("clubs", 6)] });
        Open(Document(null, Club("a")));
        Assert.Equal(["a"], Found);
        Assert.DoesNotContain("Start a club", Shown.Select(label => label.Text));
        foreach (var wish in new[] { "Club a", "Clubs open at level 6" })
        {
            Press(wish);
            game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.GenericMessage)).Play(1);
            Assert.Contains("Clubs open their doors to you at level 6.", Shown.Select(label => label.Text));
            Press("OK");
            game.Test.PlayUntil(() => !game.Popups.IsAnyVisible).Play(1);
        }
        Assert.Equal(0, Asked("club(clubId"));
        Press("My club");
        Assert.Contains("Clubs open at level 6", Shown.Select(label => label.Text));
    }

    /// <summary>In their own club, players answer somebody who has asked to join, or was invited.</summary>
    public static TheoryData<string, string, string, object> Changes => new()
    {
        { "public", "club.profile.join", "clubsJoinPublicClub", AppError.JoinPublicClubFailed },
        { "private", "club.profile.joinRequest", "clubsSendJoinRequest", AppError.JoinClubRequestFailed },
        { "asked", "club.profile.cancelRequest", "clubsCancelJoinRequest", AppError.CancelJoinRequestFailed },
        { "asked, now public", "club.profile.cancelRequest", "clubsCancelJoinRequest", AppError.CancelJoinRequestFailed },
        { "inviting", "club.profile.join", "clubsAcceptInvite", AppError.ClubInboxAcceptInviteFailed },
        { "own", "Yes", "clubsAcceptJoinRequest", AppError.AcceptJoinRequestFailed },
        { "own", "No", "clubsCancelJoinRequest", AppError.CancelJoinRequestFailed },
        { "own, inviting", "No", "clubsCancelInvite", AppError.CancelClubInviteFailed },
    };

    [Theory, MemberData(nameof(Changes))]
    public void The_player_is_told_once_of_a_refusal_and_can_try_again(string club, string button, string request, object error)
    {
        var own = club.StartsWith("own") ? Membership() : null;
        if (club == "own") own!.requestsToJoinReceived = [Wish("own", "9")];
        if (club == "own, inviting") own!.invitationsToJoinSent = [Wish("own", "9")];
        var document = Document(own, own != null ? [] : [Club(club, club.EndsWith("public") ? ClubType.Public : ClubType.Private)]);
        if (club.StartsWith("asked")) document.requestToJoinSent = Wish(club, "7");
        if (club == "inviting") document.invitationsToJoinReceived.Add(Wish(club, "7"));
        OpenProfile(own != null ? "own" : club, document);
        for (var times = 1; times <= 2; times++)
        {
            game.Test.Tap(button).Play(0.5);
            Assert.True(game.Test.Find("Wait").IsActive);
            backend.Answer(request, $$$"""{"data": {"{{{request}}}": "ERROR"}}""");
            game.Test.Play(0.5);
            Assert.Equal((AppError)error, game.Dispatcher.AppState.lastError);
            if (club is "public" or "private" or "inviting")
                Assert.Equal("Club " + club, game.Game.Resolve<LocalizationService>().GetLocaleData(LocaleDataKeys.ClubName));
            Answer(document);
            Assert.True(game.Popups.IsVisible(PopupNames.ErrorMessage));
            game.Popups.CloseAll();
            game.Test.Play(1);
            Assert.False(game.Test.Stage.Scenes.Named("Wait")?.IsActive == true || game.Popups.IsAnyVisible);
            Assert.Equal(times, Asked(request));
        }
        // Whoever has joined sees the other clubs next.
        if (club == "public") return;
        game.Test.Tap(button).Play(0.5);
        backend.Answer(request, $$$"""{"data": {"{{{request}}}": "SUCCESS"}}""");
        game.Test.Play(0.5);
        Answer(document);
        Assert.False(game.Test.Find("Wait").IsActive);
    }

    [Theory]
    [InlineData("Join", "clubsJoinPublicClub", """{"status": "SUCCESS"}"""), InlineData("Leave", "clubsLeave", "\"SUCCESS\"")]
    public void Whoever_looks_at_another_club_by_now_stays_there_when_they_have_joined_or_left_the_first_one(
        string wish, string request, string answer)
    {
        var (member, outsider) = (Document(Membership("MEMBER", "a")), Document(null, Club("a")));
        OpenProfile("a", wish == "Join" ? outsider : member);
        Press(wish);
        if (wish == "Leave") Press("Leave");
        game.Open(SceneNames.Home).Enqueue(new LoadClubMembersAction("b"));
        AnswerClub(Club("b"));
        game.Test.PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.ClubProfile).Play(1);
        backend.Answer(request, $$$"""{"data": {"{{{request}}}": {{{answer}}}}}""");
        game.Test.Frame();
        Answer(wish == "Join" ? member : outsider);
        game.Test.Play(1);
        Assert.Equal(SceneNames.ClubProfile, game.Scenes.currentSceneName);
    }

    [Theory]
    [InlineData("FOUNDER", 2), InlineData("MEMBER", 1), InlineData("COFOUNDER", 1)]
    public void Founders_are_asked_twice_before_they_leave(string role, int questions)
    {
        OpenProfile("own", Document(Membership(role)));
        game.Test.Tap("club.profile.leave").PlayUntil(() => game.Popups.IsVisible(PopupNames.LeaveClub)).Play(0.5);
        for (var i = 0; i < questions; i++)
        {
            Assert.Equal(0, Asked("clubsLeave"));
            Press("Leave", twice: i < questions - 1);
        }
        // The server is being asked already, so the back key does nothing.
        game.Enqueue(new BackButtonAction());
        game.Test.Play(0.5);
        Assert.True(game.Popups.IsVisible(PopupNames.LeaveClub));
        backend.Answer("clubsLeave", """{"data": {"clubsLeave": "SUCCESS"}}""");
        game.Test.Frame();
        Answer(Document());
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Clubs);
        // The club may have ended with its last member, so it isn't loaded again.
        Assert.Equal((1, 0, false), (Asked("clubsLeave"), Asked("club(clubId"), Clubs.HasMembership));
    }

    [Theory]
    [InlineData(ClubType.Public, "Join", "clubsJoinPublicClub", """{"status": "SUCCESS"}""")]
    [InlineData(ClubType.Private, "Ask to join", "clubsSendJoinRequest", "\"SUCCESS\"")]
    public void Members_are_asked_before_they_go_to_another_club_and_stay_until_it_lets_them_in(
        string type, string wish, string request, string answer)
    {
        OpenProfile("b", Document(Membership("MEMBER"), Club("b", type)));
        Press(wish);
        Assert.Equal((0, true), (Asked(request), game.Popups.IsVisible(PopupNames.LeaveClub)));
        Press("Leave");
        backend.Answer(request, $$$"""{"data": {"{{{request}}}": {{{answer}}}}}""");
        game.Test.Frame();
        Answer(Document(type == ClubType.Public ? Membership("MEMBER", "b") : Membership("MEMBER"), Club("b", type)));
        Assert.Equal((0, false), (Asked("clubsLeave"), game.Popups.IsVisible(PopupNames.LeaveClub)));
    }

    [Fact]
    public void Members_who_were_removed_while_they_wanted_to_leave_have_left()
    {
        OpenProfile("own", Document(Membership("MEMBER")));
        game.Test.Tap("club.profile.leave").PlayUntil(() => game.Popups.IsVisible(PopupNames.LeaveClub)).Play(0.5);
        Press("Leave");
        backend.Answer("clubsLeave", """{"data": {"clubsLeave": "ERROR_USER_IS_NOT_IN_CLUB"}}""");
        game.Test.Frame();
        Answer(Document());
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Clubs).Play(1);
        Assert.False(game.Popups.IsVisible(PopupNames.ErrorMessage));
    }

    [Theory]
    [InlineData("own", 1), InlineData("inviting", 0)]
    public void Some_servers_want_players_to_leave_their_club_before_they_accept_an_invitation(string club, int leaves)
    {
        Clubs.SetData(new() { clubs = Document(Membership("MEMBER")) });
        var joining = Clubs.AcceptInvite("inviting");
        backend.Answer("clubsAcceptInvite", """{"data": {"clubsAcceptInvite": "ERROR_USER_ALREADY_IN_CLUB"}}""");
        game.Test.Frame();
        // Whoever has accepted it on another device must not leave that club again.
        Answer(Document(Membership("MEMBER", club)));
        Assert.Equal(leaves, Asked("clubsLeave"));
        if (leaves > 0)
        {
            backend.Answer("clubsLeave", """{"data": {"clubsLeave": "SUCCESS"}}""");
            game.Test.Frame();
            Answer(Document());
            backend.Answer("clubsAcceptInvite", """{"data": {"clubsAcceptInvite": "SUCCESS"}}""");
            game.Test.Frame();
        }
        Answer(Document(Membership("MEMBER", "inviting")));
        Assert.True(joining.IsCompletedSuccessfully);
    }

    [Theory]
    [InlineData("SUCCESS"), InlineData("ERROR")]
    public void An_answer_about_somebody_else_leaves_the_question_about_leaving_open(string answer)
    {
        OpenProfile("own", Document(Membership()));
        game.Game.Resolve<ClubMembershipProcess>().Invite("9");
        game.Test.Tap("club.profile.leave").PlayUntil(() => game.Popups.IsVisible(PopupNames.LeaveClub)).Play(0.5);
        backend.Answer("clubsSendInvite", $$$"""{"data": {"clubsSendInvite": "{{{answer}}}"}}""");
        game.Test.Frame();
        Answer(Document(Membership()));
        Assert.True(game.Popups.IsVisible(PopupNames.LeaveClub));
    }

    [Fact]
    public void A_club_is_founded_only_when_its_ticket_is_paid_for()
    {
        BeginToFound(chips: 100);
        Confirm();
        Assert.Equal(0, Asked("clubsPrepareCreate"));

        Name("Bad Cats");
        Confirm();
        Prepare(
            """{"status": "ERROR_BLOCKED_WORD_IDENTIFIED", "checkForBlockedWordsResults": [{"status": "NAME_CONTAINS_BAD_WORD", "blockedWords": ["Bad"]}]}""");
        Assert.Contains("<color=#FF6B6F>Bad</color> Cats", Popup.All<Label>().Select(label => label.Text));
        Confirm();
        Assert.Equal(1, Asked("clubsPrepareCreate"));

        Name("Good Cats");
        Fill(1, "For all who purr");
        game.Test.Tap("Private");
        Confirm();
        Prepare("""{"status": "SUCCESS"}""");
        foreach (var wish in new[] { """ "description":"For all who purr" """, """ "type":"PRIVATE" """ })
            Assert.Contains(wish.Trim(), backend.Requests.Last(request => request.Contains("clubsPrepareCreate")));
        Assert.Equal(5000, Assert.IsType<OutOfFundsAction>(Assert.Single(heard)).price);
        game.Test.Play(1);
        game.Enqueue(new BackButtonAction());
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 100, 7600, "currency"));
        game.Test.Play(1);
        Assert.Single(heard);

        Confirm();
        game.Enqueue(new BackButtonAction());
        Prepare("""{"status": "SUCCESS"}""");
        game.Enqueue(new BackButtonAction());
        game.Test.Play(0.5);
        backend.Answer("v4/purchase", """[{"state": "accepted", "goodsUpdates": []}]""");
        game.Test.Frame();
        Assert.True(game.Popups.IsVisible(PopupNames.CreateClub));
        var own = Membership(others: []);
        own.clubInfo!.name = "Good Cats";
        Answer(Document(own));
        game.Test.PlayUntil(() => !game.Popups.IsVisible(PopupNames.CreateClub));
        Assert.IsType<CreateEditClubConfirmSuccessAction>(heard[^1]);
        Assert.Equal((2, 1), (heard.Count, Asked("v4/purchase")));
    }

    [Fact]
    public void Founders_who_change_one_thing_about_their_club_leave_the_others_as_they_are()
    {
        var own = Membership();
        own.clubInfo!.description = "For all who purr";
        OpenProfile("own", Document(own));
        Press("Edit");
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CreateClub)).Play(0.5);
        Name("Better Cats");
        Confirm();
        foreach (var wish in new[] { """ "clubName":"Better Cats","description":"For all who purr" """, """ "type":"PRIVATE" """ })
            Assert.Contains(wish.Trim(), backend.Requests.Single(request => request.Contains("clubsEdit")));
    }

    [Theory]
    [InlineData("clubsPrepareCreate"), InlineData("v4/purchase")]
    public void A_club_that_could_not_be_founded_can_be_tried_again(string refused)
    {
        BeginToFound(chips: 9000);
        Name("Good Cats");
        for (var times = 1; times <= 2; times++)
        {
            Confirm();
            if (refused == "v4/purchase") Prepare("""{"status": "SUCCESS"}""");
            backend.Fail(refused, status: 400);
            game.Test.Play(1);
            Assert.Equal((AppError.CreateClubFailed, true),
                (game.Dispatcher.AppState.lastError, game.Popups.IsVisible(PopupNames.ErrorMessage)));
            game.Popups.Close(PopupNames.ErrorMessage);
            game.Test.Play(0.5);
            Assert.Equal("Good Cats", Popup.All<TextField>().First().Text);
        }
        Assert.Empty(heard);
    }

    [Fact]
    public void A_club_is_founded_once_however_late_the_answers_are()
    {
        BeginToFound(chips: 90000);
        Name(" Good Cats ");
        Confirm();
        Prepare("""{"status": "SUCCESS"}""");
        game.Test.Play(16);
        Assert.False(game.Popups.IsVisible(PopupNames.CreateClub));

        Press("Start a club");
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CreateClub)).Play(0.5);
        Name("Better Cats");
        Confirm();
        backend.Answer("v4/purchase", """[{"state": "accepted", "goodsUpdates": []}]""");
        game.Test.Frame();
        backend.Fail(Update);
        game.Test.Play(2);
        var own = Membership(others: []);
        own.clubInfo!.name = "Good Cats";
        Answer(Document(own));
        game.Test.Play(1);
        Assert.Contains("Good Cats", Shown.Select(label => label.Text));
        Assert.Equal((1, false), (Asked("clubsPrepareCreate"), game.Popups.IsAnyVisible));
    }

    [Fact]
    public void Whoever_types_a_club_s_name_in_other_letters_is_told_which_ones_there_are()
    {
        BeginToFound(chips: 9000);
        var field = Popup.All<TextField>().First();
        game.Test.TapAt(field.Object.WorldBounds.Center).Type("Коты");
        Assert.Equal((1, ""), (Hints, field.Text));
        game.Test.Type("Cats");
        Confirm();
        Assert.Equal((0, 1), (Hints, Asked("clubsPrepareCreate")));
    }

    int Hints => Popup.All<Label>().Count(label => label.IsRunning && label.Text.StartsWith("Only Latin letters"));

    [Fact]
    public void A_second_club_needs_another_name_than_the_first()
    {
        var own = Membership(others: []);
        own.clubInfo!.name = "Good Cats";
        Open(Document(own));
        Press("Find");
        Press("Start a club");
        Press("Leave", twice: true);
        Press("Leave");
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CreateClub)).Play(0.5);
        Name("Good Cats");
        Confirm();
        Prepare(
            """{"status": "ERROR_BLOCKED_WORD_IDENTIFIED", "checkForBlockedWordsResults": [{"status": "NAME_NOT_UNIQUE", "blockedWords": ["Good Cats"]}]}""");
        Assert.True(game.Popups.IsVisible(PopupNames.CreateClub));
        Assert.Contains("<color=#FF6B6F>Good Cats</color>", Popup.All<Label>().Select(label => label.Text));
    }

    [Fact]
    public void Founders_read_what_a_club_costs_and_how_much_they_may_write()
    {
        BeginToFound(chips: 100, currency: "tower_ticket");
        var shown = Popup.All<Label>().Select(label => label.Text).ToList();
        Assert.Contains("Start it for Moon Tower ticket ×5,000", shown);
        Assert.Contains("0 / 120", shown);
    }

    void BeginToFound(long chips, string currency = "chips")
    {
        List<ShopCategory> catalogue = [new() { shopPackages = [new() { purchasables = [new() { productId = Ticket,
            billing = new(currency, 5000), shopGoods = [new(Ticket, 1)] }] }] }];
        game.Game.Resolve<ShopService>().RequestStoreProducts(catalogue).Forget();
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 0, chips, "currency"));
        Open(Document());
        Press("Start a club");
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CreateClub)).Play(0.5);
    }

    SceneObject Popup => game.Test.Stage.Scenes[PopupNames.CreateClub]!.Canvas;

    void Confirm() => game.Test.TapAt(Popup.Named("clubs.createEdit.popup.confirm")!.WorldBounds.Center).Play(0.3);

    void Name(string name) => Fill(0, name);

    void Fill(int index, string text)
    {
        var field = Popup.All<TextField>().ElementAt(index);
        game.Test.TapAt(field.Object.WorldBounds.Center).Play(0.1);
        field.Select(0, field.Text.Length);
        game.Test.Type(text);
    }

    void Prepare(string verdict)
    {
        backend.Answer("clubsPrepareCreate", $$$"""{"data": {"clubsPrepareCreate": {{{verdict}}}}}""");
        game.Test.Play(0.3);
    }

    [Fact]
    public void Only_players_who_have_searched_are_told_that_no_club_was_found()
    {
        Open(Document(null));
        Assert.False(IsTold("No club has a name like that"));
        game.Enqueue(new SearchClubAction("owls"));
        backend.Answer("clubSearch", Write(new { data = new { me = new { clubSearch = Array.Empty<int>() } } }));
        game.Test.Play(0.5);
        Assert.True(IsTold("No club has a name like that"));

        bool IsTold(string text) => game.Test.Stage.Scenes[SceneNames.Clubs]!.Roots.SelectMany(root => root.All<Label>())
            .Any(label => label.IsRunning && label.Text.StartsWith(text));
    }

    [Fact]
    public void The_ranking_shows_the_players_own_club_at_once_and_all_clubs_can_be_read_on_the_next_page()
    {
        ClubInfoDTO[] clubs = [.. Enumerable.Range(1, 30).Select(number => Club($"{number}"))];
        Open(Document(Membership(id: "30"), clubs),
            new() { currentClubRanking = [.. clubs.Select((club, place) => new CurrentClubRankingDTO { clubInfo = club, rank = place + 1 })] });
        Press("Season");
        game.Test.Play(1);
        Assert.Contains("Club 30", Shown.Select(label => label.Text));
        game.Test.Drag(new(400, 500), new(100, 500)).Play(1);
        List.JumpTo(15, ofView: 1, ofRow: 0.5f);
        game.Test.Play(0.5);
        Assert.All(List.Rows, row => Assert.Equal((true, 1), (row.Item is FoundClubRow, row.Object.Opacity)));

        // Whoever has looked at one of them comes back to it.
        Press("Club 15");
        AnswerClub(Club("15"));
        game.Test.PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.ClubProfile).Play(1);
        game.Enqueue(new BackButtonAction());
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Clubs).Play(1);
        Answer(Document(Membership(id: "30"), clubs));
        Assert.Contains("Club 15", Shown.Select(label => label.Text));

        // What they search for then begins with the first club.
        game.Enqueue(new SearchClubAction("club"));
        backend.Answer("clubSearch", Write(new { data = new { me = new { clubSearch = clubs } } }));
        game.Test.Play(0.5);
        Assert.Equal(0, List.Offset);
    }

    [Fact]
    public void Whoever_comes_back_to_the_clubs_is_not_told_what_failed_at_their_last_visit()
    {
        game.Open(SceneNames.Clubs).Open(SceneNames.Home).Open(SceneNames.Clubs);
        backend.Fail(Update, status: 500);
        game.Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
        Answer(Document(null));
        game.Enqueue(new SearchClubAction("owls"));
        game.Test.Frame();
        game.Open(SceneNames.Home);
        Open(Document(null));
        backend.Fail("clubSearch", status: 400);
        game.Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Fact]
    public void Whoever_looks_at_another_club_by_now_is_not_told_that_the_first_one_could_not_be_loaded()
    {
        Open(Document(Membership("MEMBER"), Club("b")));
        game.Enqueue(new LoadClubMembersAction("b"));
        game.Enqueue(new LoadClubMembersAction("own"));
        game.Test.PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.ClubProfile).Play(1);
        backend.Fail("club(clubId", status: 500);
        game.Test.Play(2);
        Assert.Equal((false, SceneNames.ClubProfile), (game.Popups.IsAnyVisible, game.Scenes.currentSceneName));
    }

    [Fact]
    public void The_way_back_from_a_club_leads_to_the_page_where_it_was_found()
    {
        Open(Document(Membership(), Club("a")), new() { previousSeasonWinnerClub = new() { clubId = "a", clubName = "Club a" } });
        Press("Season");
        Press("Club a");
        AnswerClub(Club("a"));
        game.Test.PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.ClubProfile).Play(1);
        game.Open(SceneNames.Home);
        game.Scenes.Back();
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.ClubProfile).Play(1);
        game.Enqueue(new BackButtonAction());
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Clubs).Play(1);
        Answer(Document(Membership(), Club("a")));
        Assert.Equal(ClubsMode.Ranking, game.Dispatcher.AppState.clubsSceneData.selectedClubsTab);
    }

    [Fact]
    public void Clubs_that_fail_to_load_can_be_loaded_again()
    {
        game.Open(SceneNames.Clubs);
        backend.Fail(Update, status: 500);
        game.Test.Play(1);
        Assert.Equal((AppError.LoadingClubsFailed, true),
            (game.Dispatcher.AppState.lastError, game.Popups.IsVisible(PopupNames.ErrorMessage)));
        game.Popups.CloseAll();
        game.Test.Play(0.5);
        Press("Try again");
        Answer(Document(null, Club("a")));
        Assert.Equal(["a"], Found);
    }

    [Fact]
    public void Clubs_that_take_too_long_appear_when_they_arrive()
    {
        game.Open(SceneNames.Clubs);
        game.Test.Play(16);
        Assert.False(game.Test.Stage.Scenes.Named("Wait")?.IsActive == true);
        Assert.Contains(game.Test.Stage.Overlay.Canvas.All<Label>(), label => label.Text.StartsWith("No answer yet"));
        Answer(Document(null, Club("a")));
        Assert.Equal(["a"], Found);
    }

    [Theory]
    [InlineData("My club", "clubs.clubInfoBar.members", "{clubs.pending.join.requests.count} of {clubs.stickyPanel.members.amount.max}", "1 of 12")]
    [InlineData("My club", "clubs.mission.member.onlineStatus", "{clubs.missions.member.position}: {clubs.missions.member.contribution}", "2: 8")]
    [InlineData("My club", "clubs.mission.divider.middle", "{clubs.missions.qualification.current.reward.1} gems", "5 gems")]
    [InlineData("My club", "clubs.missions.countdown", "Ends in {clubs.missions.countdown.days} days", "Ends in 2 days")]
    [InlineData("My club", "clubs.missions.countdown", "{clubs.mission.checkPoint.reward.amount0}, {clubs.mission.checkPoint.reward.amount2}", "70, 0")]
    [InlineData("Season", "clubs.ranking.list.clubScore", "{clubs.ranking.club.player.rank}. {club.profile.seasonWonCounter.value}", "3. 4")]
    [InlineData("Season", "clubs.ranking.list.previousWinner.winnerLabel", "{clubs.ranking.previousWinner.clubName}: {club.profile.seasonWonCounter.value}", "Club a: 2")]
    public void A_new_text_from_the_server_can_say_more_about_clubs_than_the_old_one(string tab, string key, string text, string expected)
    {
        game.Reword(key, text);
        var own = Membership();
        own.requestsToJoinReceived = [Wish("own", "9")];
        (own.members![0].mission, own.members[1].mission) = (new(progress: 9), new(progress: 8));
        own.missions = new()
        {
            current = new()
            {
                name = "winners",
                tiers =
                [
                    new() { goal = 10, rewards = [new("chips", 100), new("gems", 5)] },
                    new() { goal = 20, rewards = [new("chips", 50), new("gems", 6), new("box", 2)] },
                    new() { goal = 30, rewards = [new("chips", 70)] },
                ],
                endTsInSec = (long)game.Game.Resolve<IServerTimeService>().Now + 200_000,
            },
        };
        var clubsLeaderboard = new ClubLeaderboardDTO
        {
            currentClubRanking = [new() { clubInfo = Club("own") with { leaderboardSeasonWonCounter = 4 }, rank = 3 }],
            previousSeasonWinnerClub = new() { clubName = "Club a", leaderboardSeasonWonCounter = 2 },
        };
        Open(Document(own), clubsLeaderboard);
        Press(tab);
        Assert.Contains(Shown, label => label.Text.EndsWith(expected));
    }

    [Theory]
    [InlineData(9, false, 10), InlineData(10, false, 10), InlineData(50, false, 50), InlineData(9, true, null), InlineData(50, true, 50)]
    public void Players_who_have_yet_to_do_their_part_see_the_first_reward_before_the_club_has_reached_it(
        int progress, bool hasDoneTheirPart, int? rewarded)
    {
        game.Game.Resolve<StyleService>().SetStyles(new()
        {
            clubs = new() { mission = new() { tab = new() { topDividerRewardVisible = true, middleDividerRewardVisible = true } } }
        });
        var own = Membership();
        own.missions = new() { current = new() { name = "winners", clubProgress = progress, tiers = [new() { goal = 10 }, new() { goal = 50 }] } };
        foreach (var member in own.members!) member.mission = new() { qualifiedForReward = hasDoneTheirPart };
        Open(Document(own));
        Assert.Equal(rewarded, List.Items.OfType<ContributorsRow>().Single().rewarded?.goal);
        Assert.Equal(progress / 50f, Page.All<ClubMissionPanel>().Single().Object.Find<ProgressBar>()!.Progress);
    }

    [Theory]
    [InlineData("regulars", 5, "5 or more matches played", "Play 5 matches to get the reward, too")]
    [InlineData("winners", 1, "One match won or more", "Win a match to get the reward, too")]
    [InlineData("sprinters", 2, "2 or more Quick matches won", "Win 2 Quick matches to get the reward, too")]
    public void Members_read_what_the_mission_asks_of_each_of_them(string mission, int matches, string done, string missing)
    {
        var own = Membership();
        own.missions = new() { current = new() { name = mission, qualifyAtProgress = matches, tiers = [new() { goal = 10 }] } };
        (own.members![0].mission, own.members[1].mission) = (new(qualifiedForReward: true), new());
        Open(Document(own));
        Assert.Equal([done, missing], Shown.Select(label => label.Text).Where(text => text == done || text == missing));
    }

    [Fact]
    public void A_tap_on_the_mission_explains_it_and_one_on_a_member_shows_who_they_are()
    {
        List<string> seen = [];
        game.App.AddListener<ShowProfileAction>((action, _) => seen.Add(action.playerId));
        var own = Membership();
        own.missions = new() { current = new() { name = "winners", tiers = [new() { goal = 10 }] } };
        Open(Document(own));
        Press("Player 8");
        Assert.Equal(["8"], seen);
        game.Test.Tap("Mission").Play(0.5);
        Assert.True(game.Popups.IsVisible(PopupNames.ClubMissionInfo));
    }

    [Fact]
    public void Clubs_are_marked_from_the_moment_they_open_until_the_first_visit()
    {
        game.Game.Resolve<InboxService>().SetData([new() { messageId = "xp:unlock:feature:clubs" }]);
        Assert.Equal("!", Mark());
        Open(Document());
        Assert.Null(Mark());

        string? Mark() => game.Game.Resolve<ClubsBadge>().GetBadge(game.Dispatcher.AppState)?.count;
    }

    [Fact]
    public void The_rewards_of_a_mission_have_pictures_even_if_the_server_names_none()
    {
        var own = Membership();
        ClubMissionTierConfigDTO[] tiers =
            [new() { goal = 10 }, new() { goal = 50, rewards = [new("chips", 100), new("box_rare", 1), new("gems", 5)] }];
        own.missions = new() { current = new() { name = "winners", tiers = tiers } };
        string[] expected = ["Reward_Bundle", SuitcaseUtil.GetMediumIconUrl("box_rare")];
        var pictures = expected.Select(name => game.Test.Stage.Pictures.Get(name)).ToArray();
        Open(Document(own));
        var panel = game.Test.Stage.Scenes[SceneNames.Clubs]!.Canvas.All<ClubMissionPanel>().Single();
        Assert.Equal(pictures, panel.Object.All<Image>().Where(image => image.Object.Name == "Reward").Select(image => image.Picture));
    }

    [Fact]
    public void A_refused_reward_can_be_claimed_again()
    {
        Open(Document(Rewarded("3", 700)));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ClubMissionReward)).Play(0.5);
        foreach (var _ in new[] { 1, 2 })
        {
            Press("Collect");
            backend.Answer("clubsMissionClaimReward", """{"data": {"clubsMissionClaimReward": {"status": "ERROR", "goodsUpdates": []}}}""");
            game.Test.Play(1);
            Assert.True(game.Popups.IsVisible(PopupNames.ClubMissionReward) && game.Popups.IsVisible(PopupNames.ErrorMessage));
            game.Popups.Close(PopupNames.ErrorMessage);
            game.Test.Play(0.5);
        }
    }

    [Fact]
    public void Whoever_has_left_is_not_told_that_a_reward_was_refused()
    {
        Open(Document(Rewarded("3", 700)));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ClubMissionReward)).Play(0.5);
        Press("Collect");
        game.Open(SceneNames.Home);
        backend.Answer("clubsMissionClaimReward", """{"data": {"clubsMissionClaimReward": {"status": "ERROR", "goodsUpdates": []}}}""");
        game.Test.Play(0.5);
        Answer(Document(Rewarded("3", 700)));
        game.Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Fact]
    public void The_rewards_of_several_missions_come_one_after_the_other()
    {
        Open(Document());
        Clubs.Refresh().Forget();
        Answer(Document(Rewarded("3", 700)));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ClubMissionReward)).Play(0.5);
        Press("Collect");
        backend.Answer("clubsMissionClaimReward", """{"data": {"clubsMissionClaimReward": {"status": "SUCCESS", "goodsUpdates": []}}}""");
        Answer(Document(Rewarded("4", 900)));
        game.Test.Play(3);
        Assert.Contains("900",
            game.Test.Stage.Scenes[PopupNames.ClubMissionReward]!.Roots.SelectMany(root => root.All<Label>()).Select(label => label.Text));
    }

    [Fact]
    public void A_won_box_flies_to_the_sign_of_home_where_it_waits()
    {
        var own = Rewarded("3", 700);
        own.missions!.previous!.rewards = [new("box_common", 1)];
        Open(Document(own));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ClubMissionReward)).Play(0.5);
        Press("Collect");
        backend.Answer("clubsMissionClaimReward", """
            {"data": {"clubsMissionClaimReward": {"status": "SUCCESS", "goodsUpdates": [{"item": {"name": "box_common"}, "changeAmount": 1}]}}}
            """);
        game.Test.Play(0.5);
        Assert.NotNull(game.Test.Stage.Scenes[PopupNames.ClubMissionReward]!.Canvas.Child("home"));
    }

    [Fact]
    public void A_reward_waits_until_the_player_has_read_to_the_end_and_is_not_offered_again_and_again()
    {
        Open(Document(Membership()));
        game.Popups.Show(PopupNames.ClubsInfo);
        game.Test.Play(0.5);
        Reload();
        Assert.False(game.Popups.IsVisible(PopupNames.ClubMissionReward));
        game.Enqueue(new BackButtonAction());
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.ClubMissionReward));
        game.Enqueue(new BackButtonAction());
        game.Test.Play(1);
        Reload();
        Assert.False(game.Popups.IsAnyVisible);

        void Reload()
        {
            Clubs.Refresh().Forget();
            Answer(Document(Rewarded("3", 700)));
        }
    }

    static ClubUserDTO Rewarded(string id, long chips)
    {
        var own = Membership();
        own.missions = new()
        {
            current = new() { name = "regulars" }, previous = new() { id = id, name = "winners", rewards = [new("chips", chips)] },
        };
        return own;
    }

    [Fact]
    public void Players_who_leave_a_reward_for_later_count_as_visitors_once_it_is_out_of_the_way()
    {
        // Nobody has explained missions to them yet. That can wait.
        game.Game.Resolve<OnboardingService>().SetData(null, []);
        Open(Document(Rewarded("3", 700)));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ClubMissionReward)).Play(0.5);
        Assert.Equal(0, Visits());
        game.Enqueue(new BackButtonAction());
        game.Test.Play(1);
        Assert.Equal(1, Visits());

        int Visits() => tracking.Events.Count(entry => entry.Name == "Enter_Clubs");
    }

    [Fact]
    public void Reports_say_which_explanation_was_read()
    {
        Open(Document(Membership()));
        game.Popups.Show(PopupNames.ClubsInfo);
        game.Test.Play(0.5);
        Assert.Equal("clubs", Assert.Single(tracking.Events, entry => entry.Name == "Open_Info").Parameters!["feature"]);
    }

    [Fact]
    public void A_link_leads_to_the_club_that_it_names_and_never_to_another()
    {
        OpenProfile("a", Document(Membership("MEMBER"), Club("a"), Club("b")));
        game.Enqueue(new GotoClubsProfileDeeplinkAction(new() { ["clubid"] = "b" }));
        game.Test.Play(0.5);
        game.Enqueue(new JoinPublicClubClickAction());
        backend.Answer("""clubId":"b""",
            Write(new { data = new { me = new { club = new { clubInfo = Club("b"), members = Array.Empty<int>() } } } }));
        game.Test.Play(1);
        Assert.Contains("Club b",
            game.Test.Stage.Scenes[SceneNames.ClubProfile]!.Roots.SelectMany(root => root.All<Label>()).Select(label => label.Text));

        // A player who is in a club is asked before an invitation makes them leave it.
        game.Popups.CloseAll();
        game.Test.Play(0.5);
        game.Enqueue(new AcceptClubInviteDeeplinkAction(new() { ["clubid"] = "b" }));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.LeaveClub)).Play(0.5);
        Press("Leave");
        backend.Answer("clubsAcceptInvite", """{"data": {"clubsAcceptInvite": "SUCCESS"}}""");
        game.Test.Frame();
        Answer(Document(Membership("MEMBER", "b")));
        // The server moves them from club to club, so the game never leaves the old one by itself.
        Assert.Equal(("b", 0, false), (Clubs.clubId, Asked("clubsLeave"), game.Popups.IsVisible(PopupNames.LeaveClub)));
    }

    [Fact]
    public void Changes_made_while_the_clubs_are_loading_are_loaded_too()
    {
        var first = Clubs.UpdateClubsRequest();
        var second = Clubs.UpdateClubsRequest();
        Assert.Equal(1, Asked(Update));
        Answer(Document());
        Assert.False(first.IsCompleted || second.IsCompleted);
        Answer(Document(Membership()));
        Assert.True(first.IsCompletedSuccessfully && second.IsCompletedSuccessfully && Clubs.HasMembership);
        Assert.Equal(2, Asked(Update));
    }

    [Fact]
    public void Clubs_are_loaded_again_for_somebody_who_asks_when_they_have_been_loaded()
    {
        Task? again = null;
        Clubs.onClubsUpdatedSuccess.AddListener(() => again ??= Clubs.UpdateClubsRequest());
        Clubs.Refresh().Forget();
        Answer(Document());
        Assert.False(again!.IsCompleted);
        Answer(Document(Membership()));
        Assert.True(again.IsCompletedSuccessfully && Clubs.HasMembership);
    }

    [Fact]
    public void Removed_members_are_told_once()
    {
        Remove(time: 5);
        Open(Document());
        game.Test.PlayUntil(() => game.Popups.IsAnyVisible).Play(0.5);
        Press("OK");
        Answer(Document());
        game.Open(SceneNames.Home);
        Open(Document());
        game.Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
        // The machine's clock may have been ahead the first time.
        Remove(time: 4);
        game.Open(SceneNames.Home);
        Open(Document());
        game.Test.PlayUntil(() => game.Popups.IsAnyVisible);
    }

    [Fact]
    public void Members_who_are_removed_while_they_leave_the_clubs_are_told_when_they_come_back()
    {
        Open(Document(Membership("MEMBER")));
        Remove(time: 5);
        Clubs.Refresh().Forget();
        game.Scenes.Open(SceneNames.Home);
        Answer(Document());
        game.Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
        Open(Document());
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.GenericMessage));
    }

    [Fact]
    public void Removed_members_read_no_longer_about_the_mission_of_their_club()
    {
        var own = Membership("MEMBER");
        own.missions = new() { current = new() { name = "winners" } };
        Open(Document(own));
        game.Popups.Show(PopupNames.ClubMissionInfo);
        game.Test.Play(0.5);
        Remove(time: 5);
        Clubs.Refresh().Forget();
        Answer(Document());
        game.Test.Play(1);
        Press("OK");
        game.Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
    }

    void Remove(long time) => game.Game.Resolve<InboxService>().SetData(
        [new() { type = "club:kicked", messageId = "club:kicked:3", creationDate = time, attributes = [new("clubName", "The Owls")] }]);

    [Fact]
    public void A_refusal_changes_no_message_that_the_player_is_reading()
    {
        game.Enqueue(new ShowGenericErrorAction(new("AppTooLongInBackgroundError")));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ErrorMessage)).Play(0.5);
        game.Game.Resolve<ClubMembershipProcess>().Invite("9");
        game.Assume(state => state with { currentScene = SceneNames.Matchmaking });
        backend.Answer("clubsSendInvite", """{"data": {"clubsSendInvite": "ERROR"}}""");
        game.Test.Play(1);
        Assert.Contains("Welcome back", game.Test.Stage.Scenes[PopupNames.ErrorMessage]!.Canvas.All<Label>().Select(label => label.Text));
    }

    [Fact]
    public void New_members_are_welcomed_even_if_they_come_days_later()
    {
        const string Accepted = "club:joinrequest:accepted";
        var then = game.Test.Time.GetUtcNow().AddDays(-3).ToUnixTimeSeconds();
        game.Game.Resolve<InboxService>().SetData(
            [new() { type = Accepted, messageId = Accepted, creationDate = then, attributes = [new("clubName", "The Owls")] }]);
        Open(Document(Membership()));
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.GenericMessage));
        Assert.False(game.Game.Resolve<InboxService>().HasMessage(Accepted));
    }

    [Theory]
    [InlineData(0, null), InlineData(1, "0:1"), InlineData(5, "0:5"), InlineData(6, "1:1"), InlineData(16, "3:1"), InlineData(40, "3:25")]
    public void Winning_seasons_improves_the_badge(long won, string? expected)
    {
        var style = new ClubRankStyle
        {
            stepsPerTier = 5,
            badges = [.. Enumerable.Range(0, 4).Select(tier => new ClubRankBadgeStyle { tier = tier })]
        };
        Assert.Equal(expected, style.BadgeFor(won) is var (badge, step) ? $"{badge.tier}:{step}" : null);
    }

    IEnumerable<Label> Shown =>
        game.Test.Stage.Scenes.Loaded[^1].Roots.SelectMany(root => root.All<Label>()).Where(label => label.IsRunning);

    void Press(string text, bool twice = false)
    {
        var place = Shown.Single(label => label.Text == text).Object.WorldBounds.Center;
        if (twice) game.Test.TapAt(place).Play(0.15);
        game.Test.TapAt(place).Play(0.5);
    }
}
