namespace GinRummy.Game;

/// <summary>The player has moved within the league, and hasn't seen it yet.</summary>
sealed class LeaguesBadge : IBottomBarBadge
{
    public BottomBarNotification? GetNotification(AppState state) =>
        state.leagueChanges > 0 && state.featureFlags?.Contains(FeatureFlags.LeaguePositionChangedNotification) == true ? new("leagues", "!") : null;
}
