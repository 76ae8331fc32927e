namespace GinRummy.Game;

/// <summary>Tells the server about the player's move.</summary>
sealed class SendMoveCommand(GinGameService game)
    : ICommand<StockCardSelectedAction>, ICommand<TopDiscardPileCardSelectedAction>, ICommand<PlayerPassedAction>, ICommand<DiscardAction>,
      ICommand<KnockButtonClickedAction>, ICommand<PlayerTimerExceededAction>, ICommand<DrawAnimationFinishedAction>
{
    public void Execute(AppState state, StockCardSelectedAction action) => game.DrawCardFromStock();
    public void Execute(AppState state, TopDiscardPileCardSelectedAction action) => game.DrawCardFromDiscardPile();
    public void Execute(AppState state, PlayerPassedAction action) => game.Pass();
    public void Execute(AppState state, DiscardAction action) => game.DiscardCard(action.card);
    public void Execute(AppState state, KnockButtonClickedAction action) => game.Knock();
    public void Execute(AppState state, PlayerTimerExceededAction action) => game.TurnTimeout();
    public void Execute(AppState state, DrawAnimationFinishedAction action) => game.DrawAnimationFinished();
}

/// <summary>Offers the player the cards that can be drawn, or shows that the opponent is thinking.</summary>
sealed class BeginTurnCommand(GameView view, TurnTimer timer) : ICommand<DrawRequestAction>
{
    public void Execute(AppState state, DrawRequestAction action)
    {
        var (options, seconds) = (action.value.options, state.gameState.standardTurnTimeInSeconds);
        var isStockOpen = options.Contains(DrawResponseType.DrawStockPile);
        view.IsStockAvailable = isStockOpen;
        // The server may keep the opponent's options to itself.
        view.QueueGameViewTask(isStockOpen || options.Length == 0 ? view.LightenStock : view.DarkenStock);
        if (action.value.responder != state.gameState.ownPlayerIndex)
        {
            view.ActivateOpponentsHand();
            view.ShowOpponentStartTurn();
            timer.Start(Player.Opponent, seconds);
            return;
        }
        view.DeActivateOpponentsHand();
        view.ShowPlayerStartTurn();
        timer.Start(Player.LocalPlayer, seconds);
        if (options.Contains(DrawResponseType.Pass)) view.ShowPlayerButton(GameButtonType.Pass);
        if (options.Contains(DrawResponseType.DrawDiscardPile))
        {
            view.ActivateDiscardPile();
            view.StartReminderOnDiscardPile();
        }
        else view.QueueGameViewTask(view.DarkenDiscardPile);
        if (isStockOpen)
        {
            view.ActivateStock();
            view.StartReminderOnStock();
        }
        view.CallPlayer();
    }
}

/// <summary>Shows what the opponent has drawn. The player's own card comes with the request to discard one.</summary>
sealed class ShowOpponentsDrawCommand(GameView view, GameViewInterface widgets, TurnTimer timer) : ICommand<DrawResponseAction>
{
    public void Execute(AppState state, DrawResponseAction action)
    {
        if (action.value.responder == state.gameState.ownPlayerIndex) return;
        widgets.opponent.ShowWaiting(false);
        switch (action.value.response)
        {
            case DrawResponseType.DrawDiscardPile: view.MoveDiscardPileCardToOpponentsHand(); break;
            case DrawResponseType.DrawStockPile: view.MoveStockCardToOpponentsHand(); break;
            case DrawResponseType.Pass:
                timer.Stop();
                // If the opponent's time was up, the server has passed for them. And the player may have yet to read that theirs was.
                if (!state.gameState.opponentTurnTimeout && !widgets.feedback.IsKept) view.ShowFeedback("opponentPasses");
                break;
            default: Log.Warn($"Not handled DrawResponse! '{action.value.response}'"); break;
        }
    }
}

/// <summary>Remembers the card that may not go back to the discard pile in this turn.</summary>
sealed class TakenCardReducer : IReducer<DiscardRequestAction>
{
    public AppState Reduce(AppState state, DiscardRequestAction action)
    {
        if (action.value.response == DrawResponseType.DrawDiscardPile) state.gameState.takenCard = action.value.drawnCard;
        if (action.value.response == DrawResponseType.DrawStockPile) state.gameState.takenCard = null;
        return state;
    }
}

/// <summary>Gives the player the drawn card and, if there is still time, lets them end the turn.</summary>
sealed class AskForDiscardCommand(GameView view, LocalizationService texts) : ICommand<DiscardRequestAction>
{
    public void Execute(AppState state, DiscardRequestAction action)
    {
        var (request, game) = (action.value, state.gameState);
        if (request.responder != game.ownPlayerIndex) return;
        var hand = SortedHand.From(request.sortings);
        var mayDiscard = !game.playerTurnTimeout && request.options.Contains(DiscardResponseType.Discard);
        view.QueueGameViewTask(() => texts.SetLocaleData(LocaleDataKeys.Deadwood, request.deadwood));
        if (request.drawnCard is { } drawn)
        {
            if (request.response == DrawResponseType.DrawDiscardPile) view.MoveDiscardPileCardToPlayer(drawn, hand);
            if (request.response == DrawResponseType.DrawStockPile) view.MoveStockCardToPlayer(drawn, hand, mayDiscard);
        }
        if (game.playerTurnTimeout) return;
        if (request.options.Contains(DiscardResponseType.Knock)) view.ShowPlayerButton(hand.deadwood.Count switch
        {
            0 => GameButtonType.BigGin,
            1 => GameButtonType.Gin,
            _ => GameButtonType.Knock,
        });
        if (!mayDiscard)
        {
            view.DeactivatePlayerHand();
            return;
        }
        // If the card is still being dragged, the hand is activated when it gets there.
        if (view.IsDraggingStockCard()) return;
        view.ActivatePlayerHand(game.takenCard);
        view.StartReminderOnPlayerHand();
    }
}

/// <summary>A card is discarded, or somebody knocks.</summary>
sealed class EndTurnCommand(GameView view, GameViewInterface widgets, TurnTimer timer, LocalizationService texts)
    : ICommand<DiscardResponseAction>
{
    public void Execute(AppState state, DiscardResponseAction action)
    {
        var (response, game) = (action.value, state.gameState);
        var isPlayers = response.responder == game.ownPlayerIndex;
        timer.Stop();
        if (isPlayers) view.HidePlayerButton();
        else widgets.opponent.ShowWaiting(false);
        if (response.result != RoundResult.Continue) view.ShowLastTurnOver();

        if (response.response == DiscardResponseType.Knock)
        {
            var data = KnockData.From(response, game.ownPlayerIndex, game.playerScore, game.opponentScore, game.rules!);
            if (isPlayers) view.ShowPlayerKnock(data);
            else view.ShowOpponentKnock(data);
            return;
        }
        if (response.result is not (RoundResult.Continue or RoundResult.Draw) || response.discardedCard is not { } thrown)
        {
            Log.Warn($"Incorrect round result: {response.result}");
            return;
        }
        if (isPlayers)
        {
            view.DeactivatePlayerHand();
            view.DiscardPlayersCard(thrown, SortedHand.From(response.sortings));
            view.QueueGameViewTask(() => texts.SetLocaleData(LocaleDataKeys.Deadwood, response.deadwood));
        }
        else view.OnOpponentDiscardsCard(thrown);
        if (response.result == RoundResult.Draw)
        {
            view.ActivateOpponentsHand();
            view.ShowFeedback("draw");
        }
    }
}

/// <summary>Shows that the game is waiting for the opponent, whose time is up. They may have a bad connection.</summary>
sealed class ShowOpponentWaitingCommand(GameViewInterface widgets) : ICommand<OpponentTimerExceededAction>
{
    public void Execute(AppState state, OpponentTimerExceededAction action) => widgets.opponent.ShowWaiting(state.online);
}

/// <summary>Says whose time is up. The server plays on for that player.</summary>
sealed class ShowTimeoutCommand(GameView view, GameViewInterface widgets, GamePresenter presenter, TurnTimer timer)
    : ICommand<TurnTimeoutAction>, ICommand<DrawResponseAction>
{
    public void Execute(AppState state, TurnTimeoutAction action)
    {
        timer.Stop();
        if (action.value != state.gameState.ownPlayerIndex)
        {
            widgets.opponent.ShowWaiting(false);
            view.ShowFeedback("opponentOutOfTime");
            return;
        }
        // Players who have left the machine read it when they come back.
        view.QueueGameViewTask(() => widgets.feedback.Keep("outOfTime", atOnce: true));
        presenter.CloseTable();
        view.ResetCardLocations();
    }

    /// <summary>The player is there again. In the turn that took too long, it was the server that drew.</summary>
    public void Execute(AppState state, DrawResponseAction action)
    {
        var isPlayers = action.value.responder == state.gameState.ownPlayerIndex && !state.gameState.playerTurnTimeout;
        if (isPlayers && widgets.feedback.IsKept) widgets.feedback.Hide();
    }
}

sealed class LogInvalidMoveCommand : ICommand<InvalidMoveAction>
{
    public void Execute(AppState state, InvalidMoveAction action) => Log.Warn($"Got invalid move! {action.value}");
}

/// <summary>The player's hand lies open after a knock, and the animation waits for the server before it goes on.</summary>
sealed record KnockAnimationPausedAction : Action;

/// <summary>The player has seen enough of how the round has ended.</summary>
sealed record KnockAnimationHurriedAction : Action;

sealed class PauseKnockAnimationCommand(GameView view, GinGameService game)
    : ICommand<PauseKnockAnimationAction>, ICommand<KnockAnimationPausedAction>, ICommand<ResumeKnockAnimationAction>,
      ICommand<KnockAnimationHurriedAction>
{
    public void Execute(AppState state, PauseKnockAnimationAction action) => view.PauseKnockAnimation();
    public void Execute(AppState state, KnockAnimationPausedAction action) => game.KnockAnimationPaused();
    public void Execute(AppState state, ResumeKnockAnimationAction action) => view.ResumeKnockAnimation();

    public void Execute(AppState state, KnockAnimationHurriedAction action)
    {
        view.HurryKnockAnimation();
        game.Skip();
    }
}
