namespace GinRummy.Game;

/// <summary>Seasons in which players compete for trophies.</summary>
static class LeaguesInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<LeagueDivisionLeaderboardService>();
        bindings.Single<LoadLeagueDataProcess>();
        bindings.Single<SeasonEndService>();
        bindings.Single<LeagueLessonService>();
        bindings.Single<LeaguesBadge>();
        bindings.Single<SeasonEndNews>();
        bindings.Screen<LeagueScene>(SceneNames.Leagues, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<LeagueLessonScene>(SceneNames.LeagueLesson, SceneKind.HasBars);
        bindings.Screen<LeagueInfoPopup>(PopupNames.LeagueInfo);
        bindings.Screen<PromotionRewardPopup>(PopupNames.LeaguePromotion);
        bindings.Screen<SeasonEndPopup>(PopupNames.SeasonEnd);
        bindings.BottomBarItem("leagues", SceneNames.Leagues, opens: new OpenLeaguesSceneAction());
        bindings.Link("goto=league", link => new OpenLeaguesSceneAction(link["tab"] ?? "", link.OpensInfo),
            [.. LinkScenes.Usual, SceneNames.Result]);
        bindings.Lesson(Lessons.leagues, "LeagueBadge4", OnboardingFlag.League, new RepeatLeagueLessonAction());
        bindings.Push("seasonEnded", _ => new LeagueSeasonEndedAction());
        bindings.Map(Map);
        bindings.MapHome(home => home.AddCommand<LeagueDataReadyAction, UpdateHomeSceneCommand>());
    }

    static void Map(DispatcherConfig app) => app
        .AddReducer<AppStartedAction, LeagueReducer>()
        .Add<UserDataReadyAction, LeagueReducer, RememberLeagueCommand>()
        .Add<GameResultReadyAction, LeagueReducer, RememberLeagueCommand>()
        .AddCommand<GameResultReadyAction, ReloadRankingCommand>()
        .AddCommand<LeagueSeasonEndedAction, LeagueSeasonEndedCommand>()
        .Add<LeagueDataReadyAction, LeagueDataReadyReducer, UpdateTrophiesCommand>()
        .Add<OpenLeaguesSceneAction, OpenLeaguesReducer, OpenLeaguesSceneCommand>()
        .AddCommand<RepeatLeagueLessonAction, RepeatLeagueLessonCommand>()
        .AddCommand<RequestOpenSuitcaseAction, OpenSeasonBoxCommand>()
        .AddReducer<LeagueSeasonEndPopupFlowEndedAction, SeasonSeenReducer>();
}

static class LeagueSettings
{
    public static readonly Setting<int>
        LastPosition = new("lastLeaguePosition") { IsPlayers = true },
        Changes = new("leagueChanges") { IsPlayers = true };

    /// <summary>The last season that the player has been greeted in.</summary>
    public static readonly Setting<string> LastShown = new("lastLeagueIdShown") { IsPlayers = true };
}

/// <summary>Finds out whether the player has moved since the last time.</summary>
sealed class LeagueReducer : IReducer<AppStartedAction>, IReducer<UserDataReadyAction>, IReducer<GameResultReadyAction>
{
    public AppState Reduce(AppState state, AppStartedAction action) => state with
    {
        leaguePositionInLastSession = action.remembered.Get(LeagueSettings.LastPosition),
        leagueChanges = action.remembered.Get(LeagueSettings.Changes),
    };

    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        var league = action.userData.leagues;
        var before = state.leaguePlaceSeen > 0 ? state.leaguePlaceSeen : state.leaguePositionInLastSession;
        var hasMoved = before != 0 && league is { Place: > 0 and var place } && place != before;
        state.SetLeague(league);
        state.leagueChanges = hasMoved || state.leagueReward != null ? 1 : 0;
        return state;
    }

    /// <summary>A match moves the player at once. Without trophies they stay where they are.</summary>
    public AppState Reduce(AppState state, GameResultReadyAction action)
    {
        if (action.gameResult.gameOutcomes?.leaguesOutcome is not { } outcome) return state;
        var league = state.league ?? new();
        var own = league.divisionInstanceInfo ?? new() { userId = state.userProfile?.serverUserId };
        own = own with { position = outcome.currentPosition, points = outcome.points };
        return state with { league = league with { divisionId = outcome.divisionId, divisionInstanceInfo = own } };
    }
}

sealed class RememberLeagueCommand(ILocalStorage storage) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (state.league is not { Place: > 0 and var place }) return;
        storage.Set(LeagueSettings.LastPosition, place);
        storage.Set(LeagueSettings.Changes, state.leagueChanges);
    }
}
