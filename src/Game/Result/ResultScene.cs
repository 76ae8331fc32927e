namespace GinRummy.Game;

/// <summary>What a match was worth, and the way to the next one.</summary>
sealed class ResultScene : SceneScreen<ResultView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<SceneReadyAction, ResultReadyReducer, ShowResultCommand>()
        .AddReducer<ResultFlowTrackingAction, ResultFlowTrackingReducer>()
        .Add<ResultFlowFinishedStateEnteredAction, ResultFlowFinishedReducer, TrackResultCommand>()
        .AddCommand<ResultFlowFinishedStateEnteredAction, ReloadAfterLevelUpCommand>()
        .Add<LevelUpSuitcaseRewardReceivedAction, LevelUpSuitcaseReceivedReducer, OpenLevelUpSuitcaseRewardCommand>()
        .Add<NewMatchRequestedAction, NewMatchReducer, NewMatchCommand>()
        .Add<NewMatchOnHigherTableRequestedAction, NewMatchReducer, NewMatchCommand>()
        .Add<ChallengeRematchRequestedAction, NewMatchReducer, NewMatchCommand>()
        .AddCommand<TableStakeOutOfFundsAction, TableStakeOutOfFundsCommand>()
        .Add<WinStreakSaveRequestAction, WinStreakSaveReducer, WinStreakSaveCommand>()
        .AddCommand<InventoryBalanceUpdateAction, UpdateResultChipsCommand>()
        .AddCommand<BackButtonAction, LeaveResultCommand>()
        .AddCommand<ResultHomeRequestedAction, LeaveResultCommand>()
        .AddCommand<SceneRemoveAction, TrackResultCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.Single<ResultPresenter>();
        bindings.Single<LevelUpView>();
        bindings.Single<WinStreakFlow>();
    }
}

static class ResultInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<GameStatisticsService>();
        bindings.Screen<ResultScene>(SceneNames.Result);
    }
}

sealed class ShowResultCommand(ResultPresenter presenter, TablesService tables) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action) => presenter.Show(ResultData.Of(state, tables)).Forget();
}

/// <summary>Boxes and the shop bring chips too.</summary>
sealed class UpdateResultChipsCommand(ResultView view) : ICommand<InventoryBalanceUpdateAction>
{
    public void Execute(AppState state, InventoryBalanceUpdateAction action) => view.UpdateChips(state.softCurrencyBalance);
}
