namespace GinRummy.Game;

/// <summary>Counts new friends, and invitations that wait for an answer.</summary>
sealed class SocialBadge(InboxService inbox) : IBottomBarBadge
{
    public BottomBarNotification? GetBadge(AppState state) => Count(state) is > 0 and var count ? new("social", $"{count}") : null;

    public int Count(AppState state) => inbox.GetNewFriends().Length + (state.receivedInvitations?.Count ?? 0);
}
