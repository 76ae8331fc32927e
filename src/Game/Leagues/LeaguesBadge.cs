namespace GinRummy.Game;

/// <summary>The player has moved within the league, and hasn't seen it yet.</summary>
sealed class LeaguesBadge : IBottomBarBadge
{
    const string Experiment = "LeaguePositionChangedNotification";

    public BottomBarNotification? GetNotification(AppState state) =>
        state.leagueChanges > 0 && state.featureFlags?.Contains(Experiment) == true ? new("leagues", "!") : null;
}
