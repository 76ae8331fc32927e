namespace GinRummy.Game;

/// <summary>
/// How the last season ended: first in the league, then in every other contest that has a result to show. It opens by itself at home.
/// </summary>
sealed class SeasonEndPopup : PopupScreen<SeasonEndView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowSeasonEndCommand>()
        .AddCommand<BackButtonAction, GoOnCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<LeagueSeasonEnd>();
}

partial class PopupNames { public const string SeasonEnd = "SeasonEnd"; }

/// <summary>Something else that ends with a season, such as the contest of the clubs. A feature binds its own.</summary>
interface ISeasonEndPart
{
    bool HasNews(AppState state);

    /// <summary>Shows it on the darkened screen. Done when the player goes on.</summary>
    Task Show(SceneObject canvas);
}

/// <summary>The player has seen how a season ended.</summary>
/// <param name="isTaken">They have also taken what it brought, or there was nothing to take.</param>
sealed record LeagueSeasonEndPopupFlowEndedAction(string? seasonId, bool isTaken) : Action;

/// <summary>Drops the result that the player has seen. If they were away for several seasons, the next result is shown later.</summary>
sealed class SeasonSeenReducer : IReducer<LeagueSeasonEndPopupFlowEndedAction>
{
    public AppState Reduce(AppState state, LeagueSeasonEndPopupFlowEndedAction action)
    {
        if (action is { isTaken: true, seasonId: { } season }) state.takenSeasons = [.. state.takenSeasons ?? [], season];
        if (state.league is { } league)
            state.SetLeague(league with { rewards = [.. league.rewards.Where(reward => reward.seasonId != action.seasonId)] });
        return state;
    }
}

sealed class SeasonEndNews(IPopupService popups, SeasonEndService seasonEnd, IEnumerable<ISeasonEndPart> parts,
    IEventStreamDispatcher events) : IHomeNews
{
    public HomeNewsOrder Place => HomeNewsOrder.SeasonEnd;

    public void Show(AppState state)
    {
        if (state.leagueReward is { rewards.Count: > 0, seasonId: { } season } && state.league?.IsOut == true)
        {
            // Players who are no longer in the league get what they have won, but aren't shown how the season ended.
            seasonEnd.ConfirmOnce(season).Forget();
            events.Enqueue(new LeagueSeasonEndPopupFlowEndedAction(season, isTaken: true));
        }
        else if (state.leagueReward != null || parts.Any(part => part.HasNews(state))) popups.Show(PopupNames.SeasonEnd);
    }
}

sealed class ShowSeasonEndCommand(
    SceneObject canvas, Popup popup, SeasonEndView view, LeagueSeasonEnd league, IEnumerable<ISeasonEndPart> parts,
    LeanplumService marketing)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => Show(state).Forget();

    async Task Show(AppState state)
    {
        if (state.leagueReward != null) await league.Show(state);
        if (canvas.IsLeft) return;
        view.Clear();
        var others = parts.Where(part => part.HasNews(state)).ToList();
        foreach (var part in others) await part.Show(canvas);
        popup.Close();
        if (others.Count > 0) Report(state);
    }

    /// <summary>For marketing. It only follows players for whom something else has ended, too, such as the contest of the clubs.</summary>
    void Report(AppState state)
    {
        if (state.league is not { divisionInfo: { } division } league) return;
        marketing.Track("Client_League_Updated", new()
        {
            ["league_update"] = division.deltaToPreviousSeason switch { > 0 => "promotion", < 0 => "demotion", _ => "none" },
            ["league_tier"] = league.divisionId,
            ["league_position"] = state.leaguePositionInLastSession,
            ["final_trophies_season_reset"] =
                league.previousSeasonRankingEntries.Find(entry => entry.user?.userId == state.userProfile?.serverUserId)?.points ?? 0,
        });
    }
}

sealed class GoOnCommand(SeasonEndView view) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action) => view.GoOn();
}
