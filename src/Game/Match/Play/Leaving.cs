namespace GinRummy.Game;

/// <summary>The player asks to leave.</summary>
sealed record LeaveGameAction : Action;

/// <summary>The player leaves, and the opponent wins.</summary>
sealed record LeaveGameConfirmedAction : Action;

/// <summary>
/// Asks whether the player really wants to leave a running match. The question is closed when the match ends or the connection is in
/// trouble.
/// </summary>
sealed class LeaveGamePopup : PopupScreen<LeaveGamePopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddReducer<ClosePopupAction, KeepWindowReducer>()
        .AddCommand<BackButtonAction, ClosePopupCommand>()
        .AddCommand<GameErrorAction, ClosePopupCommand>()
        .AddCommand<OfflineAction, ClosePopupCommand>();
}

partial class PopupNames { public const string LeaveGame = "Popup_leaveGame_confirmation"; }

sealed class LeaveGamePopupView
{
    public LeaveGamePopupView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle("leave.title");
        panel.AddBody("leave.body");
        var (leave, stay) = panel.AddChoice("leave.leave", "leave.stay");
        stay.OnClick(popup.Close);
        leave.OnClick(() =>
        {
            leave.SetBusy().Interactable = stay.Interactable = false;
            events.Enqueue(new LeaveGameConfirmedAction());
        });
    }
}

/// <summary>Asks whether the player wants to leave. Once they are out of the match, it just skips the rest of the animations.</summary>
sealed class AskToLeaveCommand(IGameServerService server, GameView view, GameViewInterface table, IPopupService popups,
    WinStreakService streak, TablesService tables, LocalizationService texts)
    : ICommand<BackButtonAction>, ICommand<LeaveGameAction>, ICommand<CloseWindowRequestedAction>, ICommand<RoundSetupAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (table.stickerMenu.IsOpen) table.stickerMenu.Hide();
        else if (table.explanation is { } words) words.GoOn();
        else Ask(state);
    }

    public void Execute(AppState state, LeaveGameAction action) => Ask(state);

    public void Execute(AppState state, CloseWindowRequestedAction action)
    {
        Describe(state);
        popups.ShowSurely(PopupNames.LeaveGame);
    }

    /// <summary>The question may have been asked before the deal, when leaving cost nothing.</summary>
    public void Execute(AppState state, RoundSetupAction action) => Describe(state);

    void Ask(AppState state)
    {
        if (server.HasLeft)
        {
            view.onSkipLayoffButtonClicked.Invoke();
            return;
        }
        Describe(state);
        popups.Show(PopupNames.LeaveGame);
    }

    /// <summary>A booster saves them.</summary>
    long TrophiesAtStake(AppState state) =>
        tables.Find(state.match.table?.id) is not { } table
            || state.activeBoosters?.Exists(booster => booster.item.type == InventoryItemType.TrophyBoost) == true
                ? 0 : Math.Min(table.trophiesForLoss, table.currentTrophies);

    /// <summary>Tells the question what the player would lose.</summary>
    void Describe(AppState state)
    {
        texts.SetLocaleData(LocaleDataKeys.HasMatchBegun, state.gameState.roundSetupCounter > 0);
        texts.SetLocaleData(LocaleDataKeys.IsInFirstRound, state.gameState.IsInFirstRound);
        texts.SetLocaleData(LocaleDataKeys.WinStreakCount, streak.AtStake(state));
        texts.SetLocaleData(LocaleDataKeys.TrophiesAtStake, TrophiesAtStake(state));
        // Whoever loses their first match gets the chips back.
        texts.SetLocaleData(LocaleDataKeys.IsEntryAtStake, state.match is { table: not null, IsFirst: false });
    }
}

sealed class LeaveGameReducer : IReducer<LeaveGameConfirmedAction>
{
    public AppState Reduce(AppState state, LeaveGameConfirmedAction action)
    {
        state.gameState.quitGame = true;
        return state;
    }
}

sealed class LeaveGameCommand(
    GinGameService game, IGameServerService server, TurnTimer timer, WinStreakService streak, IEventStreamDispatcher events)
    : ICommand<LeaveGameConfirmedAction>
{
    public void Execute(AppState state, LeaveGameConfirmedAction action)
    {
        if (streak.AtStake(state) > 0) streak.LetGo().Forget();
        game.LeaveGame(state.gameState.ownPlayerIndex);
        server.Disconnect();
        timer.End();
        events.Enqueue(new GameLayoffCompleteAction());
    }
}

/// <summary>
/// The match can't go on, and a message says why. Nothing waits for a move or for the connection any more, and nothing is lost by leaving.
/// </summary>
sealed class FreezeTableCommand(TurnTimer timer, ConnectionPresenter connection, ClosingWindow window) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (action is ServerErrorAction { value: not ServerErrorAction.NoGameOpen }) return;
        timer.End();
        connection.Return();
        window.Release();
    }
}

/// <summary>Goes from the table to the result, or back to where the match was started.</summary>
sealed class LeaveTableCommand(SceneService scenes, Stage stage, OnboardingService onboarding)
    : ICommand<RequestResultSceneAction>, ICommand<PreviousGameSelectionRequestedAction>, ICommand<TimeoutConfirmedAction>,
        ICommand<ConnectionLostConfirmedAction>
{
    public void Execute(AppState state, RequestResultSceneAction action) =>
        scenes.Open(stage.Scenes.Knows(SceneNames.Result) ? SceneNames.Result : SceneNames.Home, addToHistory: false);

    public void Execute(AppState state, PreviousGameSelectionRequestedAction action)
    {
        // A player who was invited by a friend didn't choose a table, so there is none to go back to.
        if (state.match is { isChallenge: true, isHost: false }) scenes.Open(SceneNames.Home, addToHistory: false);
        else scenes.LeaveMatch(onboarding);
    }

    public void Execute(AppState state, TimeoutConfirmedAction action) => scenes.LeaveMatch(onboarding);
    public void Execute(AppState state, ConnectionLostConfirmedAction action) => scenes.Open(SceneNames.Home, addToHistory: false);
}

/// <summary>The table's music goes on under the result. On all other screens the menu's is heard, from the start of the game.</summary>
sealed class PlayMenuMusicCommand(AudioManager audio, Screens screens) : ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (action.scene != SceneNames.Result && !screens.Is(action.scene, SceneKind.GamePlay)) audio.PlayMenuMusic();
    }
}
