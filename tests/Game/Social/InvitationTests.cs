namespace GinRummy.Game.Tests;

public sealed class InvitationTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public InvitationTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            ConfigInstaller.Install(bindings);
            ErrorInstaller.Install(bindings);
            InvitationsInstaller.Install(bindings);
            bindings.Instance<IGraphQlService>(backend);
            bindings.Screen<PlainScene>(SceneNames.Boot);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with { userProfile = new() { serverUserId = "7" }, online = true, appRating = new(true, 4) });
        game.Open(SceneNames.Boot);
    }

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_button_can_be_pressed_again_whether_there_is_a_link_or_not(bool hasLink)
    {
        game.Game.Resolve<RunTimeConfigService>().Load(hasLink ? RuntimeConfigType.Live : RuntimeConfigType.EditorTests);
        game.Popups.Show(PopupNames.InviteFriends);
        game.Test.Play(1).Tap("invite.button").Play(0.5);
        Assert.Equal(hasLink, game.Test.Stage.Window.Clipboard.Contains("/media/applink"));
        Assert.All(game.Test.Stage.Scenes[PopupNames.InviteFriends]!.Roots.SelectMany(root => root.All<Button>()),
            button => Assert.True(button.Answers));
    }

    [Fact]
    public void New_words_around_the_link_are_copied_with_it()
    {
        game.Game.Resolve<LocalizationService>().SetLocaleData(LocaleDataKeys.PlayerName, "\u05D3\u05DF <3");
        game.Reword("share.referral.message", "Play with {playerName}: {referralLink}");
        game.Enqueue(new ReferralLinkReceivedAction("https://cards.example"));
        game.Test.Frame();
        Assert.Equal("Play with \u05D3\u05DF <3: https://cards.example", game.Test.Stage.Window.Clipboard);
    }

    [Fact]
    public void A_new_name_for_a_friends_boxes_can_say_how_many_there_are()
    {
        game.Reword("referralReward.chest.name", "{referralRewardAmount} × {referralReward.chest.type}");
        game.Reword("invite.title", "{referralRewardName}");
        game.Assume(state => state with { referral = new() { rewards = [new("box_rare", 2)] } });
        game.Popups.Show(PopupNames.InviteFriends);
        game.Test.Play(1);
        Assert.Contains("2 × box_rare", game.Test.Stage.Scenes[PopupNames.InviteFriends]!.Canvas.All<Label>().Select(label => label.Text));
    }

    [Fact]
    public void Few_stars_lead_to_support_and_many_to_the_store()
    {
        game.Enqueue(new RatingFlowStartDeeplinkAction());
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.Rating)).Play(0.5);
        var send = game.Test.Tap("Star 3").Play(0.5).Stage.Scenes[PopupNames.Rating]!.Canvas.All<Label>()
            .Single(label => label.Text == "Send").Object;
        game.Test.TapAt(send.WorldBounds.Center).Play(0.1);
        // The second tap of a double tap isn't the answer to the next question.
        game.Test.TapAt(send.WorldBounds.Center).Play(0.5);
        Assert.Contains("What can we do better?", Texts);
        game.Enqueue(new RatingSubmittedAction(4));
        game.Test.Play(0.2);
        Assert.DoesNotContain("What can we do better?", Texts);

        // The store's window has failed. That counts as a no, and the player isn't asked again. The back key leads nowhere in between.
        game.Enqueue(new BackButtonAction());
        game.Test.Play(0.5);
        Assert.True(game.Popups.IsVisible(PopupNames.Rating));
        game.Test.Tap("rating.store.no").Play(0.5);
        Assert.False(game.Popups.IsVisible(PopupNames.Rating));
        Assert.Single(backend.Requests, request => request.Contains("declineAppRating"));
        game.Enqueue(new RatingFlowStartDeeplinkAction());
        game.Test.Play(1);
        Assert.False(game.Popups.IsVisible(PopupNames.Rating));
    }

    [Fact]
    public void The_stores_window_covers_no_other_screen()
    {
        game.Enqueue(new RatingFlowStartDeeplinkAction());
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.Rating)).Play(0.5).Tap("Star 5").Play(0.1).Tap("rating.yes").Play(0.5);
        Assert.NotNull(game.Test.Stage.Scenes.Named("rating.store.yes"));
        // A link from outside leads home.
        game.Open(SceneNames.Home);
        Assert.Null(game.Test.Stage.Scenes.Named("rating.store.yes"));
    }

    IEnumerable<string> Texts => game.Test.Stage.Scenes[PopupNames.Rating]!.Roots.SelectMany(root => root.All<Label>())
        .Where(label => label.IsRunning).Select(label => label.Text);
}
