namespace GinRummy.Game;

partial struct AppState
{
    /// <summary>
    /// Whether two strangers can play against each other again. Nothing switches this on, because the lobby has no message to ask for it.
    /// </summary>
    public bool continuousPlayEnabled;
}

/// <summary>The player wants another match against the same opponent.</summary>
sealed record RematchRequestedAction : Action;

/// <summary>The opponent has asked for another match, and the player agrees.</summary>
sealed record RematchAcceptedAction : Action;

/// <summary>The time to agree on another match is over.</summary>
sealed record RematchTimeoutAction : Action;

/// <summary>The lobby had a table for another match, but the match didn't begin in time.</summary>
sealed record RematchedGameStartTimeoutAction : Action;

/// <summary>The player wants to play for twice the stake.</summary>
sealed record DoubleUpRequestedAction : Action;

/// <summary>The player goes on without the boosters that they have chosen.</summary>
sealed record ResetBoosterSelectionAction : Action;

static class RematchMapping
{
    public static DispatcherConfig MapRematch(this DispatcherConfig config) => config
        .AddCommand<ResultFlowFinishedStateEnteredAction, RematchCommand>()
        .Add<RematchRequestedAction, RematchReducer, RematchCommand>()
        .Add<RematchAcceptedAction, RematchReducer, RematchCommand>()
        .AddCommand<LobbyContinuousPlayAcceptedAction, RematchCommand>()
        .AddCommand<LobbyContinuousPlayRefusedAction, EndRematchCommand>()
        .AddCommand<RematchTimeoutAction, EndRematchCommand>()
        .AddCommand<OfflineAction, EndRematchCommand>()
        .AddCommand<LobbyConnectionErrorAction, EndRematchCommand>()
        .AddCommand<LobbyTableCreatedAction, RematchedTableCommand>()
        .Add<DoubleUpRequestedAction, RematchReducer, RematchedTableCommand>()
        .AddCommand<LobbyStartGameAction, RematchedTableCommand>()
        .AddCommand<RematchedGameStartTimeoutAction, RematchedTableCommand>()
        .AddCommand<LoadIngameAction, LoadIngameCommand>();
}

sealed class RematchReducer : IReducer<RematchRequestedAction>, IReducer<RematchAcceptedAction>, IReducer<DoubleUpRequestedAction>
{
    public AppState Reduce(AppState state, RematchRequestedAction action) => Again(state);
    public AppState Reduce(AppState state, RematchAcceptedAction action) => Again(state);

    public AppState Reduce(AppState state, DoubleUpRequestedAction action)
    {
        state.doubleUp.active = true;
        return state;
    }

    static AppState Again(AppState state)
    {
        var match = state.resultOf.match;
        state.match = new()
        {
            variant = match.variant,
            table = match.table,
            tableType = NewMatchReducer.AfterAnother,
            startedFrom = ResultFlowMatchType.ResultFlowRematch,
        };
        return state;
    }
}

sealed class RematchCommand(RematchView view, TablesService tables, ShopService shop, IEventStreamDispatcher events)
    : ICommand<ResultFlowFinishedStateEnteredAction>, ICommand<RematchRequestedAction>, ICommand<RematchAcceptedAction>,
        ICommand<LobbyContinuousPlayAcceptedAction>
{
    public void Execute(AppState state, ResultFlowFinishedStateEnteredAction action)
    {
        if (state is { continuousPlayEnabled: true, resultOf.match.isChallenge: false })
            view.Offer("result.again.offer", "result.again.ask", new RematchRequestedAction(), state.rematchWaitTimeout,
                new RematchTimeoutAction());
    }

    public void Execute(AppState state, RematchRequestedAction action) => Agree(state);
    public void Execute(AppState state, RematchAcceptedAction action) => Agree(state);

    public void Execute(AppState state, LobbyContinuousPlayAcceptedAction action) =>
        view.Offer("result.again.wanted", "result.again.accept", new RematchAcceptedAction(), state.rematchWaitTimeout,
            new RematchTimeoutAction());

    /// <summary>
    /// Agrees to another match. Players who can't pay for it are offered chips. If their gems buy enough of them, they can still agree
    /// afterwards; else the opponent needn't wait, and the next match begins without boosters.
    /// </summary>
    void Agree(AppState state)
    {
        if (tables.Find(state.match.table?.id) is not { } table || tables.CanPay(state, table)) view.Tell("result.again.asked");
        else if (shop.shopConfig.HasEnoughHardCurrency(table.entryFee, state.softCurrencyBalance, state.hardCurrencyBalance))
            events.Enqueue(new OutOfFundsAction(table.entryFee, OutOfFundsLocaleEntry.ResultRematch) { place = state.match.startedFrom });
        else
        {
            view.Close();
            events.Enqueue(new ResetBoosterSelectionAction());
            events.Enqueue(new TableStakeOutOfFundsAction(table));
        }
    }
}

sealed class EndRematchCommand(RematchView view) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => view.Close();
}

/// <summary>Both players have agreed to another match. Until it begins they can double the stake.</summary>
sealed class RematchedTableCommand(RematchView view, TablesService tables, LobbyService lobby, IEventStreamDispatcher events)
    : ICommand<LobbyTableCreatedAction>, ICommand<DoubleUpRequestedAction>, ICommand<LobbyStartGameAction>,
        ICommand<RematchedGameStartTimeoutAction>
{
    const int SecondsToDouble = 3, SecondsToStart = 10;

    public void Execute(AppState state, LobbyTableCreatedAction action)
    {
        view.After(SecondsToStart, new RematchedGameStartTimeoutAction());
        if (state.doubleUp.isUnlocked && state.softCurrencyBalance >= 2 * tables.Find(state.match.table?.id)?.entryFee)
            view.Offer("result.double.offer", "result.double.accept", new DoubleUpRequestedAction(), SecondsToDouble, null);
        else view.Tell("result.again.begins");
    }

    public void Execute(AppState state, DoubleUpRequestedAction action) => view.Tell("result.double.accepted");

    public void Execute(AppState state, LobbyStartGameAction action)
    {
        lobby.Disconnect();
        events.Enqueue(new LoadIngameAction());
    }

    public void Execute(AppState state, RematchedGameStartTimeoutAction action)
    {
        lobby.Disconnect();
        view.Close();
        events.Enqueue(new ShowGenericErrorAction(AppError.OpponentNotConnected));
    }
}

/// <summary>Offers the things that the two players can agree on, one after the other, above the other buttons.</summary>
sealed class RematchView
{
    readonly SceneObject panel;
    readonly Label words;
    readonly Button button;
    readonly Countdown time;
    readonly IServerTimeService serverTime;
    readonly IEventStreamDispatcher events;
    Action? wanted, late;

    public RematchView(SceneObject canvas, IServerTimeService serverTime, IEventStreamDispatcher events)
    {
        (this.serverTime, this.events) = (serverTime, events);
        panel = canvas.Add<Image>("Rematch").Show(Look.Dialog).Size(500, 92).At(Corner.Bottom, 0, 146).Hidden().Object;
        words = panel.AddText("", Look.OnTab, Corner.Left);
        words.Fit = new(SingleLine: true, Shrinks: true);
        time = panel.AddCountdown().At(Corner.BottomLeft, 20, 14);
        time.Finished.AddListener(() => Say(late));
        button = panel.AddButton("", ButtonKind.Gold).Size(124, 54).At(Corner.Right, -16).OnClick(() => Say(wanted));
    }

    /// <param name="choice">The action for a tap on the button.</param>
    /// <param name="tooLate">The action if the time runs out without a tap.</param>
    public void Offer(string text, string label, Action choice, int seconds, Action? tooLate)
    {
        Tell(text);
        (wanted, late) = (choice, tooLate);
        words.Fill(20, 12, 160, 38);
        button.SetText(label).Hidden(false);
        time.Show((long)serverTime.Now + seconds);
    }

    /// <summary>Shows a text without a button.</summary>
    public void Tell(string text)
    {
        (wanted, late) = (null, null);
        panel.Active = true;
        words.SetText(text).Fill(20, 12, 20, 12);
        button.Hidden();
        time.Show(null);
    }

    public void Close() => panel.Active = false;

    public void After(float seconds, Action action) => panel.Parent!.After(seconds, () => events.Enqueue(action));

    void Say(Action? action)
    {
        if (action != null && panel.Active) events.Enqueue(action);
    }
}
