namespace GinRummy.Game;

/// <summary>Counts new friends, and invitations that wait for an answer.</summary>
sealed class SocialBadge(InboxService inbox, LocalizationService texts) : IBottomBarBadge
{
    public BottomBarNotification? GetBadge(AppState state)
    {
        var count = Count(state);
        texts.SetLocaleData(LocaleDataKeys.NewFriendsAndRequests, count);
        return count > 0 ? new("social", $"{count}") : null;
    }

    public int Count(AppState state) => inbox.GetNewFriends().Length + (state.receivedInvitations?.Count ?? 0);
}

partial class LocaleDataKeys { public const string NewFriendsAndRequests = "newFriendsAndPendingFriendRequests"; }
