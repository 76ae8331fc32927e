namespace GinRummy.Game;

/// <summary>Shows the reward for bringing a friend, and hands out the link to send.</summary>
sealed class InviteFriendsPopup : PopupScreen<InviteFriendsView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowInvitationRewardCommand>()
        .AddCommand<SendInviteFriendClickedAction, SendInvitationCommand>()
        .AddCommand<ReferralLinkReceivedAction, SendInvitationCommand>()
        .AddCommand<ReferralLinkRetrievalFailedAction, SendInvitationCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string InviteFriends = "Popup_Invite_Friend"; }

static class Invitations
{
    const string Feature = "INVITE_FRIENDS_POPUP_ENABLED";

    /// <summary>The server decides whether players can invite friends.</summary>
    public static bool AreOffered(AppState state) => state.featureFlags?.Contains(Feature) == true;
}

sealed record SendInviteFriendClickedAction : Action;

sealed class InviteFriendsView
{
    readonly SceneObject place;
    readonly Label body;
    readonly Button invite;

    public InviteFriendsView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        place = panel.AddPlace(160);
        place.Add<Image>("Rays").Show(Festive.Rays).Size(300, 300).Object.Opacity = 0.6f;
        panel.AddTitle("invite.title");
        body = panel.AddBody("");
        invite = panel.AddButton("invite.button").OnClick(() =>
        {
            SetBusy(true);
            events.Enqueue(new SendInviteFriendClickedAction());
        });
        panel.AddCloseButton().OnClick(popup.Close);
    }

    /// <param name="reward">Null: there is no reward.</param>
    public void Show(Reward? reward, RewardPictures pictures)
    {
        if (reward != null) pictures.Add(place, reward);
        else place.AddPicture("Friend", 96);
        body.SetText(reward == null ? "invite.body" : "invite.body.reward");
    }

    public void SetBusy(bool isBusy) => invite.SetBusy(isBusy);
}

sealed class ShowInvitationRewardCommand(
    InviteFriendsView view, RewardPictures pictures, LocalizationService texts, ITrackingService tracking) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        tracking.Track("Open_Invite_Friends", 1, null);
        var reward = state.referral is { isRewardBlocked: false } referral ? referral.rewards.FirstOrDefault() : null;
        if (reward != null) texts.DescribeReferral(reward);
        view.Show(reward != null && (reward.name is CurrencyType.Chips or CurrencyType.Gems || SuitcaseUtil.IsSuitcase(reward.name))
            ? reward : null, pictures);
    }
}

sealed class SendInvitationCommand(
    InviteFriendsView view, RetrieveReferralLinkProcess link, LeanplumService marketing, ITrackingService tracking)
    : ICommand<SendInviteFriendClickedAction>, ICommand<ReferralLinkReceivedAction>, ICommand<ReferralLinkRetrievalFailedAction>
{
    public void Execute(AppState state, SendInviteFriendClickedAction action) => link.Execute(state.userProfile?.serverUserId);

    public void Execute(AppState state, ReferralLinkReceivedAction action)
    {
        marketing.Track("Client_Friends_Interaction", new() { ["action"] = "friend_request_issued" });
        tracking.Track("Open_Share_Menu", 1, null);
        view.SetBusy(false);
    }

    public void Execute(AppState state, ReferralLinkRetrievalFailedAction action) => view.SetBusy(false);
}

/// <summary>The last page on the home screen, if the server has a picture for it.</summary>
sealed class InvitationPage(StyleService styles) : IHomePages
{
    public HomePagesOrder Place => HomePagesOrder.Invitation;

    public IEnumerable<HomePage> Find(AppState state) => styles.Current.home?.referralCarouselItemUrl is { Length: > 0 } picture
        ? [new($"{picture}|Friend", "home.tiles.carousel.referral.title",
            state.referral is { HasReward: true } ? "home.tiles.carousel.referral.rewardAmount" : "",
            "home.tiles.carousel.referral.button", new InviteFriendsAction()) { Kind = ButtonKind.Quiet }]
        : [];
}
