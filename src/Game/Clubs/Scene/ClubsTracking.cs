namespace GinRummy.Game;

/// <summary>Tracks which pages players look at, and for how long.</summary>
sealed class ClubsTrackingService(ITrackingService tracking, LeanplumService marketing, IServerTimeService serverTime)
{
    (string Tab, double Since)? shown;
    bool isReady;

    public void TrackEnteringClubsTab(string mode)
    {
        TrackLeavingClubsTab();
        shown = (mode, serverTime.Now);
        tracking.Track("Enter_Club_Tab", 1, new() { ["club_tab"] = mode });
    }

    public void TrackLeavingClubsTab()
    {
        if (shown is not var (tab, since)) return;
        var milliseconds = (serverTime.Now - since) * 1000;
        tracking.Track("Leave_Club_Tab", 1, new() { ["club_tab"] = tab, ["time_spent_in_tab"] = milliseconds });
        shown = null;
    }

    /// <summary>The player has seen the news and can look around. Tracked once per visit.</summary>
    public void TrackReady()
    {
        if (isReady) return;
        isReady = true;
        marketing.Track("CRM_Ready", new() { ["scene"] = "clubs" });
        tracking.Track("Enter_Clubs", 1, []);
    }
}

/// <summary>Measures the time that the player spends on a page, leaving out the time while the game is minimised.</summary>
sealed class TrackClubsTabCommand(ClubsTrackingService tracking)
    : ICommand<SceneRemoveAction>, ICommand<EnterBackgroundAction>, ICommand<ReturnedInTimeAction>
{
    public void Execute(AppState state, SceneRemoveAction action) => tracking.TrackLeavingClubsTab();
    public void Execute(AppState state, EnterBackgroundAction action) => tracking.TrackLeavingClubsTab();

    public void Execute(AppState state, ReturnedInTimeAction action)
    {
        if (state.clubsSceneData.selectedClubsTab is { } tab) tracking.TrackEnteringClubsTab(tab);
    }
}
