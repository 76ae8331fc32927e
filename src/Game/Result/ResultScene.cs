namespace GinRummy.Game;

/// <summary>What a match has brought, and the buttons for the next one.</summary>
sealed class ResultScene : SceneScreen<ResultView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddReducer<SceneReadyAction, ResultReadyReducer>()
        .AddCommand<SceneReadyAction, ShowResultCommand>()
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
    }
}

partial class SceneNames { public const string Result = "Result_3"; }

sealed class ShowResultCommand(ResultView view, ResultPresenter presenter, TablesService tables, InventoryService inventory,
    OnboardingService onboarding, LocalizationService texts) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        var result = ResultData.Of(state, tables) with { isFirstMatch = !state.match.isLesson && onboarding.IsFtueActive() };
        texts.Describe(result, state.challengeConfig);
        view.Head.ShowPlayers(
            texts.NameOfPlayer(result.player, onboarding), AvatarHelper.GetProfileUrls(inventory), texts.NameOf(result.opponent?.name),
            AvatarHelper.GetPublicProfile(result.opponent?.publicInventory, result.opponent?.avatarUrl));
        presenter.Show(state, result).Forget();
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
