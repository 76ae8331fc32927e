namespace GinRummy.Game;

static class LeaguesInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<LeaguesBadge>();
        bindings.Push("seasonEnded", _ => new LeagueSeasonEndedAction());
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddReducer<AppStartedAction, LeagueReducer>()
        .Add<UserDataReadyAction, LeagueReducer, RememberLeagueCommand>()
        .AddReducer<GameResultReadyAction, LeagueReducer>();
}

static class LeagueSettings
{
    public static readonly Setting<int> LastPosition = new("lastLeaguePosition"), Changes = new("leagueChanges");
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
        var (league, before) = (action.userData.leagues, state.leaguePositionInLastSession);
        var hasMoved = before != 0 && league?.divisionInstanceInfo is { } own && own.position != before;
        state.league = league;
        state.leagueReward = league?.rewards.FirstOrDefault();
        state.leagueChanges = hasMoved || state.leagueReward != null ? 1 : 0;
        if (state.leagueReward != null) state.processedRewardSeasonId = state.leagueReward.seasonId;
        return state;
    }

    public AppState Reduce(AppState state, GameResultReadyAction action) => state with
    {
        league = (state.league ?? new()) with { divisionId = action.gameResult.gameOutcomes?.leaguesOutcome?.divisionId },
    };
}

sealed class RememberLeagueCommand(ILocalStorage storage) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        if (state.league?.divisionInstanceInfo is not { } division) return;
        storage.Set(LeagueSettings.LastPosition, division.position);
        storage.Set(LeagueSettings.Changes, state.leagueChanges);
    }
}
