namespace GinRummy.Game;

/// <summary>The player's friends, invitations to become friends, and recent opponents.</summary>
sealed class SocialScene : SceneScreen<SocialView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, EnterSocialCommand>()
        .AddCommand<GotoSocialDeeplinkAction, ShowFriendsTabCommand>()
        .Add<MixedFriendsResponseAction, MixedFriendsResponseReducer, ShowFriendsCommand>()
        .AddCommand<FriendsResponseAction, ShowFriendsCommand>()
        .AddCommand<FriendListResponseErrorAction, ShowFriendsCommand>()
        .MapRelations<FollowRelationsCommand>()
        .AddCommand<OnlineStatusUpdateReceivedAction, FollowFriendsCommand>()
        .AddCommand<PushesConnectedAction, WatchFriendsCommand>()
        .AddCommand<UserDataTakenAction, UpdateSocialCommand>()
        .AddCommand<RefreshInboxAction, UpdateSocialCommand>()
        .AddCommand<ThirdPartyVLConnectCanceledAction, TrackCancelledLinkCommand>()
        .AddCommand<BadgesChangedAction, CountSocialNewsCommand>()
        .AddCommand<SceneRemoveAction, ForgetNewFriendsCommand>()
        .AddCommand<BackButtonAction, BackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("social");
        bindings.Single<AccountOffer>();
        bindings.Single<FriendsAccountOffer>();
        bindings.Single<SocialScenePresenter>();
        bindings.Single<RequestFriendListProcess>();
    }
}

partial class SceneNames { public const string Social = "Social"; }

enum SocialTabType { Friends, Opponents }

/// <summary>A link leads to the player's friends.</summary>
sealed record GotoSocialDeeplinkAction : Action;

sealed class GotoSocialDeeplinkCommand(SceneService scenes) : ICommand<GotoSocialDeeplinkAction>
{
    public void Execute(AppState state, GotoSocialDeeplinkAction action)
    {
        if (state.currentScene != SceneNames.Social) scenes.Open(SceneNames.Social);
    }
}

sealed class ShowFriendsTabCommand(SocialView view, IPopupService popups) : ICommand<GotoSocialDeeplinkAction>
{
    public void Execute(AppState state, GotoSocialDeeplinkAction action)
    {
        popups.Close(PopupNames.SocialInfo);
        view.Select(SocialTabType.Friends);
    }
}

sealed class EnterSocialCommand(SocialView view, SocialScenePresenter presenter, LeanplumService marketing, ITrackingService tracking)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        tracking.Track("Enter_Social", 1, null);
        marketing.Track("CRM_Ready", new() { ["scene"] = "social" });
        if (Invitations.AreOffered(state)) view.OfferInvitations();
        presenter.Load();
    }
}

sealed class MixedFriendsResponseReducer : IReducer<MixedFriendsResponseAction>
{
    public AppState Reduce(AppState state, MixedFriendsResponseAction action) =>
        state with { receivedInvitations = action.receivedInvitations ?? state.receivedInvitations };
}

sealed class ShowFriendsCommand(SocialScenePresenter presenter, IEventStreamDispatcher events)
    : ICommand<MixedFriendsResponseAction>, ICommand<FriendsResponseAction>, ICommand<FriendListResponseErrorAction>
{
    public void Execute(AppState state, MixedFriendsResponseAction action)
    {
        presenter.ShowFriends(state, action);
        events.Enqueue(new BadgesChangedAction());
    }

    public void Execute(AppState state, FriendsResponseAction action) => presenter.AppendFriends(action);
    public void Execute(AppState state, FriendListResponseErrorAction action) => presenter.OnPagedFriendsRequestFailed();
}

sealed class FollowRelationsCommand(SocialScenePresenter presenter) : ICommand<RelationAction>
{
    public void Execute(AppState state, RelationAction action) => presenter.Follow(state, action);
}

sealed class FollowFriendsCommand(SocialScenePresenter presenter) : ICommand<OnlineStatusUpdateReceivedAction>
{
    public void Execute(AppState state, OnlineStatusUpdateReceivedAction action) => presenter.UpdateOnlineStatus(action.updatedUsers);
}

/// <summary>The player's friends may have changed while the game was out of touch.</summary>
sealed class UpdateSocialCommand(SocialScenePresenter presenter) : ICommand<UserDataTakenAction>, ICommand<RefreshInboxAction>
{
    public void Execute(AppState state, UserDataTakenAction action) => presenter.Update();
    public void Execute(AppState state, RefreshInboxAction action) => presenter.FindNewFriends();
}

sealed class CountSocialNewsCommand(SocialView view, SocialBadge badge) : ICommand<BadgesChangedAction>
{
    public void Execute(AppState state, BadgesChangedAction action) => view.ShowNews(badge.Count(state));
}

/// <summary>The friends who are new since the player's last visit.</summary>
static class NewFriends
{
    public const string Message = "buddy:friendship:added";

    public static string[] GetNewFriends(this InboxService inbox) =>
        [.. inbox.GetMessagesOf(Message).Select(FriendIn).OfType<string>()];

    /// <summary>From now on these friends count as known.</summary>
    public static void ForgetNewFriends(this InboxService inbox, params string[] friends)
    {
        var seen = inbox.GetMessagesOf(Message).FindAll(message => friends.Contains(FriendIn(message)));
        if (seen.Count > 0) inbox.RemoveEntries([.. seen.Select(message => message.messageId)]);
    }

    static string? FriendIn(Message message) => message.attributes.Find(attribute => attribute.name == "userId")?.value;
}

sealed class ForgetNewFriendsCommand(SocialScenePresenter presenter) : ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, SceneRemoveAction action) => presenter.LeaveFriends();
}
