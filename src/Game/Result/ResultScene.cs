namespace GinRummy.Game;

/// <summary>What a match has brought, and the buttons for the next one.</summary>
sealed class ResultScene : SceneScreen<ResultView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddReducer<SceneReadyAction, ResultReadyReducer>()
        .AddCommand<SceneReadyAction, DescribeNewMatchCommand>()
        .Add<SceneReadyAction, BoosterReducer, ShowResultCommand>()
        .MapBoosters<ShowResultBoostersCommand>()
        .AddReducer<ResultFlowTrackingAction, ResultFlowTrackingReducer>()
        .AddCommand<ResultFlowFinishedStateEnteredAction, TrackResultCommand>()
        .Add<NewMatchRequestedAction, NewMatchReducer, NewMatchCommand>()
        .Add<NewMatchOnSameTableRequestedAction, NewMatchReducer, NewMatchCommand>()
        .Add<NewMatchOnHigherTableRequestedAction, NewMatchReducer, NewMatchCommand>()
        .AddReducer<ChallengeRematchRequestedAction, NewMatchReducer>()
        .AddCommand<ChallengeRematchRequestedAction, TriggerChallengeCommand>()
        .AddCommand<NewChallengeRequestedAction, NewMatchCommand>()
        .MapRematch()
        .AddCommand<TableStakeOutOfFundsAction, TableStakeOutOfFundsCommand>()
        .AddCommand<InventoryItemBalanceChangedAction, UpdateResultChipsCommand>()
        .AddCommand<InventoryItemBalanceChangedAction, DescribeNewMatchCommand>()
        .AddCommand<WinStreakChangedAction, FollowWinStreakCommand>()
        .AddCommand<BackButtonAction, LeaveResultCommand>()
        .AddCommand<ResultHomeRequestedAction, LeaveResultCommand>()
        .Add<ResultLeagueOnboardingFinishedAction, LeagueAwarenessReducer, ShowWayToLeaguesCommand>()
        .AddCommand<SceneRemoveAction, TrackResultCommand>()
        .AddCommand<SceneRemoveAction, ForgetResultTextsCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.Single<ResultPresenter>();
        bindings.Single<LevelUpView>();
        bindings.Single<RematchView>();
        bindings.Single<WinStreakFlow>();
    }
}

partial class SceneNames { public const string Result = "Result_3"; }

sealed class ShowResultCommand(ResultPresenter presenter, ResultView view, TablesService tables, BoosterShelf shelf,
    OnboardingService onboarding, LocalizationService texts, WinStreakTexts streakTexts) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        var result = ResultData.Of(state, tables) with { isFirstMatch = !state.match.isLesson && onboarding.IsFtueActive() };
        texts.Describe(result, state.challengeConfig);
        streakTexts.Describe();
        streakTexts.DescribeWon(result.outcomes.winStreakOutcome?.wonPiggyBankRewards ?? []);
        view.Ways.ShowBoosters(shelf.Of(state, result.table, result.upsellTable));
        var hasBoosters = result is { isChallenge: false, LeadsOn: false };
        presenter.Show(result with
        {
            hasBoosters = hasBoosters,
            explainsBoosters = hasBoosters && state.booster?.isUnlocked == true && onboarding.IsDue(OnboardingFlag.BoosterOnboarding),
        }).Forget();
    }
}

/// <summary>Updates the boosters when the player selects, buys or uses some.</summary>
sealed class ShowResultBoostersCommand(ResultView view, TablesService tables, BoosterShelf shelf) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        var result = ResultData.Of(state, tables);
        view.Ways.ShowBoosters(shelf.Of(state, result.table, result.upsellTable));
    }
}

/// <summary>Updates the chips, which also come from boxes and the shop.</summary>
sealed class UpdateResultChipsCommand(ResultView view) : ICommand<InventoryItemBalanceChangedAction>
{
    public void Execute(AppState state, InventoryItemBalanceChangedAction action)
    {
        if (action.item.name == CurrencyType.Chips) view.UpdateChips(state.softCurrencyBalance);
    }
}
