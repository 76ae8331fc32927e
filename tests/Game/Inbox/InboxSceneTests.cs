using System.Globalization;

namespace GinRummy.Game.Tests;

public sealed class InboxSceneTests : IDisposable
{
    const string Letters =
        """[{"id":"welcome","sentTs":100,"isRead":false},{"id":"knock","sentTs":200,"isRead":false},{"id":"unknown","sentTs":300}]""";

    readonly FakeBackend backend = new();
    readonly GameStage game;

    public InboxSceneTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Instance(backend);
            ErrorInstaller.Install(bindings);
            MessageInstaller.Install(bindings);
            OnboardingInstaller.Install(bindings);
            BoxesInstaller.Install(bindings);
            ClubsInstaller.Install(bindings);
            bindings.Single<ActivityBonusService>();
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with { online = true });
        game.Game.Resolve<DeeplinkDispatcher>().Initialize();
        game.Scenes.AddToSceneStack(SceneNames.Boot);
        game.Open(SceneNames.Home).Test.Play(1);
    }

    TestStage Test => game.Test;
    AppInboxService Inbox => game.Game.Resolve<AppInboxService>();
    string Titles => string.Join(", ", Inbox.GetAllMessages().Select(letter => $"{letter.title}{(letter.isRead ? "" : "!")}"));

    /// <summary>The number on the top bar.</summary>
    string Unread => Test.Find("Inbox").Named("Count")!.Get<Label>()!.Text;

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_back_key_first_closes_the_letter_and_throws_nothing_away()
    {
        Enter();
        Assert.Equal(("Knock early!, Welcome to the card room!", "2"), (Titles, Unread));
        Test.Tap("Message").Play(1);
        Assert.Equal(("Knock early, Welcome to the card room!", "1"), (Titles, Unread));
        Assert.Contains(backend.Requests, request => request.Contains("\"read\":[\"knock\"]"));

        // A button leads away while the letter is open.
        Test.Tap("Try it").Play(1);
        game.Open(SceneNames.Home).Test.Play(1);
        Enter();
        Assert.Null(Test.Stage.Scenes.Named("Letter"));
        Test.Tap("Message").Play(1);
        Assert.NotNull(Test.Stage.Scenes.Named("Letter"));
        Back();
        Assert.Equal((SceneNames.AppInbox, "Knock early, Welcome to the card room!"), (game.Scenes.currentSceneName, Titles));
        Back();
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
    }

    [Theory]
    [InlineData(23, false), InlineData(25, true)]
    public void Letters_that_are_older_than_a_day_say_from_which_day_they_are(int hours, bool isOld)
    {
        var sent = Test.Time.GetUtcNow().AddHours(-hours);
        Enter($$"""[{"id":"knock","sentTs":{{sent.ToUnixTimeSeconds()}}}]""");
        var time = sent.LocalDateTime.ToString("t", CultureInfo.CurrentCulture);
        Assert.Equal(!isOld, Test.Find("Message").All<Label>().Any(label => label.Text == time));
    }

    [Fact]
    public void Only_the_open_letter_is_thrown_away()
    {
        Enter();
        Test.Tap("Message").Play(1).Tap("Delete").Play(1);
        Assert.Equal("Welcome to the card room!", Titles);
        Assert.Contains("\"thrownAway\":[\"knock\"]", backend.Requests[^1]);
        Assert.Null(Test.Stage.Scenes.Named("Letter"));
    }

    [Fact]
    public void A_letter_brings_its_present()
    {
        Enter();
        game.Enqueue(new AppInboxMessageClickedAction(Inbox.GetMessage("letter.welcome")!));
        Test.Play(1).Tap("Take the chips").Play(1);
        backend.Answer("grantLandingRewards",
            """{"data": {"grantLandingRewards": [{"actionName": "welcome", "status": "VALID", "shopGoodUpdate": {"item": {"name": "chips"}, "changeAmount": 1000}}]}}""");
        Test.Play(1);
        Assert.Equal([new("chips", 1000)], game.Dispatcher.AppState.prCampaignRewards!.Select(good => good.reward));
        backend.Answer("""letters{"read":[],""", "[]");
        Test.Play(0.5);
        Assert.Equal("", Titles);
    }

    [Fact]
    public void While_joining_a_club_through_its_letter_the_player_can_read_another_one()
    {
        Enter();
        Invite(new ClubInvitationDTO { clubId = "7", clubName = "Aces", expireTs = Test.Time.GetUtcNow().ToUnixTimeSeconds() + 1000 });
        game.Enqueue(new AppInboxMessageClickedAction(Inbox.GetMessage("appInbox.message.custom.clubInvite.7")!));
        Test.Play(1).Tap("Join").Play(1);
        Back();
        game.Enqueue(new AppInboxMessageClickedAction(Inbox.GetMessage("letter.knock")!));
        Test.Play(1);
        backend.Answer("clubsAcceptInvite", """{"data": {"clubsAcceptInvite": "SUCCESS"}}""");
        Test.Play(0.5);
        backend.Answer("clubsLeaderboard", """{"data": {"me": {"clubs": {}}}}""");
        Test.Play(1);
        Assert.NotNull(Test.Find("Toast"));
        Assert.NotNull(Test.Stage.Scenes.Named("Letter"));
    }

    [Fact]
    public void Only_letters_of_the_game_can_throw_messages_away()
    {
        var (links, inbox) = (game.Game.Resolve<DeeplinkDispatcher>(), game.Game.Resolve<InboxService>());
        inbox.SetData([new() { messageId = "gift" }]);
        foreach (var isFromOutside in new[] { true, false })
        {
            links.DispatchDeeplink("com.velloran.cardgame://?action=deleteInboxMessage&messageid=gift", isFromOutside);
            Test.Play(0.5);
            Assert.Equal(isFromOutside, inbox.HasMessage("gift"));
        }
    }

    [Fact]
    public void Letters_about_clubs_stay_until_there_is_nothing_left_to_do()
    {
        var invitation = new ClubInvitationDTO
        {
            clubId = "7", clubName = "Aces & <b>Eights", user = new() { profile = new() { name = "Ada" } },
            expireTs = Test.Time.GetUtcNow().ToUnixTimeSeconds() + 100
        };
        Invite(invitation, invitation with { clubId = "8", clubName = "Kings" });
        Assert.Equal(2, Inbox.GetUnreadMessages().Count);
        var letter = Inbox.GetAllMessages()[0];
        Assert.EndsWith("clubid=7", letter.deeplink);
        Assert.Equal("Ada invited you.", letter.subtitle);
        game.Open(SceneNames.AppInbox);
        game.Enqueue(new AppInboxMessageClickedAction(letter));
        Test.Play(1).Tap("No, thanks").Play(0.1);
        Assert.Contains(backend.Requests, request => request.Contains("clubsCancelInvite") && request.Contains("\"7\""));

        // An invitation that was read stays read when the server repeats it.
        Inbox.MarkAsRead(letter.id);
        Invite(invitation);
        Assert.Empty(Inbox.GetUnreadMessages());
        Assert.Single(Inbox.GetAllMessages());
        Test.Frame(200);
        Assert.Empty(Inbox.GetAllMessages());

        foreach (var news in new[] { "club:kicked", "club:joinrequest:rejected", "club:joinrequest:accepted" })
        {
            game.Game.Resolve<InboxService>().SetData(
                [new() { type = news, messageId = news + ":7", creationDate = 5, attributes = [new("clubName", "Aces")] }]);
            Invite();
            Inbox.DeleteMessage(Assert.Single(Inbox.GetAllMessages()).id);
            Invite();
            Assert.Empty(Inbox.GetAllMessages());
            Assert.Contains(news + ":7", backend.Requests[^1]);
        }
    }

    [Fact]
    public void The_letter_about_waiting_boxes_is_unread_again_when_the_player_comes_home_or_leaves_some_for_later()
    {
        var inventory = game.Game.Resolve<InventoryService>();
        inventory.Initialize(new(), null);
        inventory.UpdateBalance("box_common", 1, InventoryItemType.Box);
        game.Open(SceneNames.AppInbox).Test.Play(1);
        game.Game.Resolve<OwnLetters>().Update();
        Inbox.MarkAsRead(Assert.Single(Inbox.GetUnreadMessages()).id);
        game.Game.Resolve<OwnLetters>().Update();
        Assert.Empty(Inbox.GetUnreadMessages());

        game.Open(SceneNames.Home).Test.Play(1);
        game.Game.Resolve<OwnLetters>().Update();
        Inbox.MarkAsRead(Assert.Single(Inbox.GetUnreadMessages()).id);
        game.Enqueue(new CloseRewardBoxPopupAction());
        Assert.Single(Inbox.GetUnreadMessages());
    }

    [Fact]
    public void Texts_count_the_free_box_as_soon_as_it_can_be_opened_also_away_from_home()
    {
        Enter();
        game.Game.Resolve<ActivityBonusService>().SetBonusData(
        [
            new() { interactable = true, rewards = [new("box_free", 1)], nextClaimingTs = Test.Time.GetUtcNow().ToUnixTimeSeconds() + 5 },
        ]);
        Test.Play(6);
        Assert.Equal(1L, game.Game.Resolve<LocalizationService>().GetLocaleData(LocaleDataKeys.BoxesWithFree));
    }

    void Invite(params ClubInvitationDTO[] invitations)
    {
        var clubs = game.Game.Resolve<ClubsService>();
        clubs.SetData(new() { clubs = new() { invitationsToJoinReceived = [.. invitations] } });
        clubs.onClubsUpdatedSuccess.Invoke();
    }

    void Enter(string letters = Letters)
    {
        game.Open(SceneNames.AppInbox);
        backend.Answer("letters", letters);
        Test.Play(1);
    }

    void Back()
    {
        game.Enqueue(new BackButtonAction());
        Test.Play(1);
    }
}
