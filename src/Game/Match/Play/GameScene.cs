namespace GinRummy.Game;

/// <summary>The card table: a match against one opponent, from the empty table until its result is shown.</summary>
sealed class GameScene : SceneScreen<GameViewInterface>
{
    protected override void Install(Bindings bindings)
    {
        GameServerInstaller.Install(bindings);
        StickerInstaller.Install(bindings);
        InstallTable(bindings);
        bindings.Single<ConnectionPresenter>();
        bindings.Single<GameResultsFlowProcess>();
        bindings.Single<ClosingWindow>();
    }

    public static void InstallTable(Bindings bindings)
    {
        bindings.Single(scene => scene.Resolve<GameViewInterface>().table);
        bindings.Single<GameView>();
        bindings.Single<GamePresenter>();
        bindings.Single<TurnTimer>();
        bindings.Single<SettingsMenu>();
    }

    protected override void Map(DispatcherConfig config)
    {
        GameServerInstaller.Map(config);
        StickerInstaller.Map(config);
        MapOpponentAndLine(config);
        MapDeal(config);
        MapTurns(config);
        MapSettings(config);
        MapWaysOut(config);
        MapClosingWindow(config);
    }

    static void MapOpponentAndLine(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, AwaitOpponentCommand>()
        .AddCommand<UserProfileLoadedAction, ShowOpponentCommand>()
        .AddCommand<GameErrorAction, LoseLineCommand>()
        .AddCommand<OfflineAction, LoseLineCommand>()
        .AddCommand<PongAction, ReturnLineCommand>()
        .AddCommand<GameEndedAction, ReturnLineCommand>();

    public static void MapDeal(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, FurnishTableCommand>()
        .AddCommand<SceneReadyAction, LayTableCommand>()
        .AddCommand<GameSetupAction, ShowScoresCommand>()
        .AddCommand<RoundSetupAction, DealCommand>();

    public static void MapTurns(DispatcherConfig config) => config
        .AddCommand<DrawRequestAction, BeginTurnCommand>()
        .AddCommand<StockCardSelectedAction, SendMoveCommand>()
        .AddCommand<TopDiscardPileCardSelectedAction, SendMoveCommand>()
        .AddCommand<PlayerPassedAction, SendMoveCommand>()
        .AddCommand<DrawResponseAction, ShowOpponentsDrawCommand>()
        .AddCommand<DrawAnimationFinishedAction, SendMoveCommand>()
        .Add<DiscardRequestAction, TakenCardReducer, AskForDiscardCommand>()
        .AddCommand<DiscardAction, SendMoveCommand>()
        .AddCommand<KnockButtonClickedAction, SendMoveCommand>()
        .AddCommand<DiscardResponseAction, EndTurnCommand>()
        .AddCommand<PlayerTimerExceededAction, SendMoveCommand>()
        .AddCommand<OpponentTimerExceededAction, ShowOpponentWaitingCommand>()
        .AddCommand<TurnTimeoutAction, ShowTimeoutCommand>()
        .AddCommand<DrawResponseAction, ShowTimeoutCommand>()
        .AddCommand<InvalidMoveAction, LogInvalidMoveCommand>()
        .AddCommand<PauseKnockAnimationAction, PauseKnockAnimationCommand>()
        .AddCommand<KnockAnimationPausedAction, PauseKnockAnimationCommand>()
        .AddCommand<ResumeKnockAnimationAction, PauseKnockAnimationCommand>()
        .AddCommand<KnockAnimationHurriedAction, PauseKnockAnimationCommand>();

    static void MapSettings(DispatcherConfig config) => config
        .AddCommand<OpenIngameSettingsAction, OpenIngameSettingsCommand>()
        .Add<SetArchLayoutAction, CardLayoutReducer, ApplyCardLayoutCommand>()
        .Add<SetStraightLayoutAction, CardLayoutReducer, ApplyCardLayoutCommand>()
        .Add<MeldProtectionToggledAction, MeldProtectionReducer, ApplyMeldProtectionCommand>()
        .Add<DeactivateMeldProtectionButtonTriggeredAction, MeldProtectionReducer, ApplyMeldProtectionCommand>()
        .AddCommand<MeldProtectionTutorialStartTriggeredAction, ExplainMeldProtectionCommand>()
        .Add<MeldProtectionTutorialShownAction, MeldProtectionReducer, ExplainMeldProtectionCommand>()
        .Add<MeldProtectionTutorialFinishedAction, MeldProtectionReducer, ApplyMeldProtectionCommand>();

    static void MapWaysOut(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, GameResultsFlowCommand>()
        .AddCommand<DiscardRequestAction, ExplainKnockCommand>()
        .AddCommand<DiscardResponseAction, ExplainKnockCommand>()
        .AddCommand<DiscardResponseAction, ExplainRoundEndCommand>()
        .AddCommand<GameEndedAction, EndMatchCommand>()
        .AddReducer<LayoffButtonClickedAction, SkipReducer>()
        .AddCommand<RequestResultSceneAction, LeaveTableCommand>()
        .AddCommand<PreviousGameSelectionRequestedAction, LeaveTableCommand>()
        .AddCommand<BackButtonAction, AskToLeaveCommand>()
        .AddCommand<LeaveGameAction, AskToLeaveCommand>()
        .AddCommand<RoundSetupAction, AskToLeaveCommand>()
        .Add<LeaveGameConfirmedAction, LeaveGameReducer, LeaveGameCommand>()
        .AddCommand<OpponentLeftAction, FreezeTableCommand>()
        .AddCommand<YouTimedoutAction, FreezeTableCommand>()
        .AddCommand<JoinTimeoutAction, FreezeTableCommand>()
        .AddCommand<ReconnectFailedAction, FreezeTableCommand>()
        .AddCommand<ServerErrorAction, FreezeTableCommand>()
        .AddCommand<OpponentLeftConfirmedAction, EndMatchCommand>()
        .AddCommand<TimeoutConfirmedAction, LeaveTableCommand>()
        .AddCommand<ConnectionLostConfirmedAction, LeaveTableCommand>();

    static void MapClosingWindow(DispatcherConfig config) => config
        .AddCommand<RoundSetupAction, GuardMatchCommand>()
        .Add<CloseWindowRequestedAction, CloseWindowReducer, AskToLeaveCommand>()
        .AddCommand<LeaveGameConfirmedAction, ReleaseMatchCommand>()
        .AddCommand<GameEndedAction, ReleaseMatchCommand>();
}
