namespace GinRummy.Game;

/// <summary>Explains what a knock does, the first time that the player can knock.</summary>
sealed class ExplainKnockCommand(GameViewInterface widgets, ILocalStorage storage)
    : ICommand<DiscardRequestAction>, ICommand<DiscardResponseAction>
{
    /// <summary>Until then, the drawn card is on its way into the hand.</summary>
    const float Delay = 0.8f;

    static readonly Setting<bool> Explained = new("isKnockExplained");

    public void Execute(AppState state, DiscardRequestAction action)
    {
        var request = action.value;
        if (request.responder != state.gameState.ownPlayerIndex || !request.options.Contains(DiscardResponseType.Knock)) return;
        // After a time-out the server discards at once.
        if (state.gameState.playerTurnTimeout) return;
        // With fewer than two cards of deadwood the player has gin, and needs no knock.
        if (storage.Get(Explained) || widgets.feedback.IsExplaining || SortedHand.From(request.sortings).deadwood.Count < 2) return;
        widgets.feedback.Explain("table.knock.hint", Delay);
    }

    public void Execute(AppState state, DiscardResponseAction action)
    {
        if (action.value.responder != state.gameState.ownPlayerIndex || !widgets.feedback.IsExplaining) return;
        storage.Set(Explained, true);
        widgets.feedback.EndExplaining();
    }
}
