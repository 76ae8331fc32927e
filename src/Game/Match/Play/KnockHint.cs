namespace GinRummy.Game;

/// <summary>Explains what a knock does, the first time that the player can knock.</summary>
sealed class ExplainKnockCommand(GameViewInterface widgets, ILocalStorage storage)
    : ICommand<DiscardRequestAction>, ICommand<DiscardResponseAction>
{
    /// <summary>Until then, the drawn card is on its way into the hand.</summary>
    const float Delay = 0.8f;

    static readonly Setting<bool> Explained = new("isKnockExplained") { IsPlayers = true };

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

/// <summary>
/// The first game ends with a gin, but most rounds end with a knock. Whoever has just learned to play has time to read what it means, the
/// first time that an opponent knocks.
/// </summary>
sealed class ExplainOpponentsKnockCommand(GameView view, GameViewInterface widgets, SceneObject canvas, ILocalStorage storage)
    : ICommand<DiscardResponseAction>
{
    /// <summary>In a match of several rounds, the next one begins soon, and its clock doesn't wait for readers.</summary>
    const float Most = 13;

    /// <summary>The player has learned the game here, and hasn't seen anybody knock yet.</summary>
    public static readonly Setting<bool> IsDue = new("explainsOpponentsKnock") { IsPlayers = true };

    public void Execute(AppState state, DiscardResponseAction action)
    {
        if (action.value.result is not (RoundResult.Knock or RoundResult.Undercut) || !storage.Get(IsDue)) return;
        storage.Set(IsDue, false);
        // Players who knock themselves have just read what that does.
        if (action.value.responder == state.gameState.ownPlayerIndex) return;
        string[] keys = LaysOff(action.value) ? ["table.knock.opponents", "table.knock.laidOff"] : ["table.knock.opponents"];
        view.ExplainKnock(() => Explain(keys, state.gameState.rules?.scoreBoxLayout == "quick" ? null : Most / keys.Length));
    }

    /// <summary>Whether some of the player's cards will move to the opponent's melds.</summary>
    static bool LaysOff(DiscardResponseValue response) => CardsIn(response.meldsTable) > CardsIn(response.meldsKnocker);

    static int CardsIn(Meld[]? groups) => SortedHand.From(groups).melds.Sum(meld => meld.Count);

    /// <param name="patience">The seconds after which each of the texts goes by itself; null if it stays until it has been read.</param>
    async Task Explain(string[] keys, float? patience)
    {
        widgets.stickerMenu.Hide();
        var words = widgets.explanation = new(canvas, widgets.words, 30);
        foreach (var key in keys)
        {
            words.Show(key, waits: true);
            var read = words.screenBlocker.Clicked.Next();
            await (patience is { } most ? Task.WhenAny(read, canvas.Stage.Delay(most)) : read);
        }
        words.Show(null, waits: false);
        widgets.explanation = null;
    }
}
