namespace GinRummy.Game;

/// <summary>The player's group with its three zones, the best players of the division, and what there is to win.</summary>
sealed class LeagueScene : SceneScreen<LeagueView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<SceneReadyAction, LeagueSeenReducer, EnterLeaguesCommand>()
        .Add<LeagueDataReadyAction, LeagueSeenReducer, ShowLeagueCommand>()
        .AddCommand<LeagueDataFailedAction, ShowLeagueCommand>()
        .AddCommand<UserDataTakenAction, RenewLeagueCommand>()
        .AddCommand<LeaguesNavigationTabAction, TurnLeaguesTabCommand>()
        .Add<RankListAnimationCompleteAction, LeagueSeenReducer, FollowLeagueWishCommand>()
        .AddReducer<SceneRemoveAction, LeagueSeenReducer>()
        .AddCommand<TopClickedAction, TrackZoomCommand>()
        .AddCommand<OwnPlayerClickedAction, TrackZoomCommand>()
        .Add<LeaguePromotionTeaserClickedAction, PromotionRewardReducer, ShowPromotionRewardCommand>()
        .Add<SuitcaseInfoRequestedAction, SuitcaseInfoReducer, ShowSuitcaseInfoCommand>()
        .AddCommand<BackButtonAction, BackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("leagues", showsOwnNews: false);
    }
}

partial class SceneNames { public const string Leagues = "LeaguesMain"; }

/// <summary>The tabs of the league by their names in links.</summary>
static class LeaguesMode
{
    public const string Division = "league", Leaderboard = "leaderboard";
}

/// <summary>The player wants to see the league.</summary>
/// <param name="tab">Where they want to look first: one of <see cref="LeaguesMode"/>.</param>
/// <param name="openInfo">They want to know what divisions are.</param>
sealed record OpenLeaguesSceneAction(string tab = "", bool openInfo = false) : Action;

sealed record LeaguesNavigationTabAction(string mode) : Action;

/// <summary>All rows of the ranking have appeared, and the player can look around.</summary>
sealed record RankListAnimationCompleteAction : Action, IMayGoUnheard;

sealed record TopClickedAction : Action;
sealed record OwnPlayerClickedAction : Action;

partial struct AppState
{
    /// <summary>What the player came to see. Forgotten when they leave.</summary>
    public OpenLeaguesSceneAction? leaguesWish;

    /// <summary>The player's place when they last looked at the league.</summary>
    public (string? seasonId, int position) leagueSeen;
}

sealed class OpenLeaguesReducer : IReducer<OpenLeaguesSceneAction>
{
    public AppState Reduce(AppState state, OpenLeaguesSceneAction action) => state with { leaguesWish = action };
}

sealed class OpenLeaguesSceneCommand(LeagueLessonService lesson, SceneService scenes) : ICommand<OpenLeaguesSceneAction>
{
    public void Execute(AppState state, OpenLeaguesSceneAction action)
    {
        if (lesson.IsDue(state)) lesson.Begin(isReplay: false);
        else scenes.Open(SceneNames.Leagues);
    }
}

sealed class LeagueSeenReducer
    : IReducer<SceneReadyAction>, IReducer<SceneRemoveAction>, IReducer<LeagueDataReadyAction>, IReducer<RankListAnimationCompleteAction>
{
    /// <summary>The player sees where they are now, so it is no news when their document is loaded again.</summary>
    public AppState Reduce(AppState state, LeagueDataReadyAction action) => state with
    {
        leaguePlaceSeen = state.league is { Place: > 0 and var place } ? place : state.leaguePlaceSeen,
        leagueChanges = 0,
    };

    public AppState Reduce(AppState state, RankListAnimationCompleteAction action) =>
        state with { leagueSeen = (state.league?.seasonId, state.league?.Place ?? 0) };

    public AppState Reduce(AppState state, SceneReadyAction action) => state with { leagueChanges = 0 };
    public AppState Reduce(AppState state, SceneRemoveAction action) => state with { leaguesWish = null };
}

sealed class EnterLeaguesCommand(
    LeagueView view, LoadLeagueDataProcess league, LocalizationService texts, ILocalStorage storage, ITrackingService tracking)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        storage.Set(LeagueSettings.Changes, 0);
        tracking.Track("Enter_Leagues", 1, null);
        if (state.leaguesXp.isLocked)
        {
            texts.SetLocaleData(LocaleDataKeys.LeagueUnlockLevel, state.leaguesXp.unlockLevel);
            view.ShowLocked();
            return;
        }
        view.ShowLoading();
        league.Execute().Forget();
    }
}

/// <summary>Shows the league. If it is already on the screen when it is loaded again, its rows move to their new places.</summary>
sealed class ShowLeagueCommand(LeagueView view, LoadLeagueDataProcess process, LeagueDivisionLeaderboardService ranking,
    ILocalStorage storage, IPopupService popups)
    : ICommand<LeagueDataReadyAction>, ICommand<LeagueDataFailedAction>
{
    public void Execute(AppState state, LeagueDataReadyAction action)
    {
        // The league is also loaded when a season ends.
        if (state.leaguesXp.isLocked) return;
        var (league, wasInviting) = (state.league!, view.IsInviting);
        var isFirstTime = league.IsActive && storage.Get(LeagueSettings.LastShown) != league.seasonId;
        if (isFirstTime) storage.Set(LeagueSettings.LastShown, league.seasonId!);
        if (league.Place > 0) storage.Set(LeagueSettings.LastPosition, league.Place);
        view.Show(league, ranking.DivisionLeaderboardData, isFirstTime,
            state.leagueSeen.seasonId == league.seasonId ? state.leagueSeen.position : 0);
        // Players without a ranking don't have to wait for it.
        if (view.IsInviting && !wasInviting && state.leaguesWish is { openInfo: true }) popups.Show(PopupNames.LeagueInfo);
    }

    public void Execute(AppState state, LeagueDataFailedAction action) => view.ShowFailed(() =>
    {
        view.ShowLoading();
        process.Execute().Forget();
    });
}

/// <summary>
/// The player's document was loaded again, such as after a night. By then others have passed them, or the season is over: the server doesn't
/// tell if it was asleep as well.
/// </summary>
sealed class RenewLeagueCommand(LeagueView view, LoadLeagueDataProcess league) : ICommand<UserDataTakenAction>
{
    public void Execute(AppState state, UserDataTakenAction action)
    {
        if (view.IsComplete || view.SeasonId is { } shown && shown != state.league?.seasonId) league.Execute().Forget();
    }
}

sealed class TurnLeaguesTabCommand(LeagueView view, ITrackingService tracking) : ICommand<LeaguesNavigationTabAction>
{
    public void Execute(AppState state, LeaguesNavigationTabAction action)
    {
        view.TurnTo(action.mode);
        if (action.mode == LeaguesMode.Leaderboard) tracking.Track("Enter_Global_Leaderboard", 1, null);
    }
}

/// <summary>Opens what the player came to see, for example through a link: a tab, or the list of divisions.</summary>
sealed class FollowLeagueWishCommand(IPopupService popups, LeanplumService marketing, IEventStreamDispatcher events)
    : ICommand<RankListAnimationCompleteAction>
{
    public void Execute(AppState state, RankListAnimationCompleteAction action)
    {
        marketing.Track("CRM_Ready", new() { ["scene"] = "league" });
        if (state.leaguesWish is { tab: not "" and var tab }) events.Enqueue(new LeaguesNavigationTabAction(tab));
        if (state.leaguesWish is { openInfo: true }) popups.Show(PopupNames.LeagueInfo);
    }
}

sealed class TrackZoomCommand(ITrackingService tracking) : ICommand<Action>
{
    public void Execute(AppState state, Action action) =>
        tracking.Track("Zoom_League", 1, new() { ["zoom_area"] = action is TopClickedAction ? "top" : "own_position" });
}

partial class LocaleDataKeys { public const string LeagueUnlockLevel = "leagueUnlockLevel"; }
