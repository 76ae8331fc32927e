namespace GinRummy.Game;

/// <summary>The player has moved within the league and hasn't seen it yet, or has never seen a league.</summary>
sealed class LeaguesBadge(LeagueLessonService lesson) : IBottomBarBadge
{
    const string Experiment = "LeaguePositionChangedNotification";

    public BottomBarNotification? GetBadge(AppState state) =>
        lesson.IsDue(state) || state.leagueChanges > 0 && state.featureFlags?.Contains(Experiment) == true ? new("leagues", "!") : null;
}
