namespace GinRummy.Game;

/// <summary>Counts the invitations that wait for an answer.</summary>
sealed class SocialBadge(LocalizationService texts) : IBottomBarBadge
{
    public BottomBarNotification? GetNotification(AppState state)
    {
        var count = state.receivedInvitations?.Count ?? 0;
        texts.SetLocaleData(LocaleDataKeys.NewFriendsAndPendingFriendRequests, count);
        return count > 0 ? new("social", $"{count}") : null;
    }
}

partial class LocaleDataKeys { public const string NewFriendsAndPendingFriendRequests = "newFriendsAndPendingFriendRequests"; }
