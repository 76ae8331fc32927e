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
/// The first game ends with a gin, but most rounds end with a knock. Whoever has learned to play there reads what happens then, each thing
/// the first time, and then sees it.
/// </summary>
sealed class ExplainRoundEndCommand(GameView view, GameViewInterface widgets, SceneObject canvas, ILocalStorage storage)
    : ICommand<DiscardResponseAction>
{
    /// <summary>The seconds for all that there is to read, if another round follows: its clock doesn't wait for readers.</summary>
    const float Most = 12;

    static readonly Setting<bool>
        Knock = new("explainsOpponentsKnock") { IsPlayers = true },
        LayingOff = new("explainsLayingOff") { IsPlayers = true },
        Undercut = new("explainsUndercut") { IsPlayers = true };

    /// <summary>Set as long as something is still to be explained to a player who has learned the game here.</summary>
    public static readonly Setting<bool>[] FirstTimes = [Knock, LayingOff, Undercut];

    public void Execute(AppState state, DiscardResponseAction action)
    {
        var (response, game) = (action.value, state.gameState);
        if (response.result is not (RoundResult.Knock or RoundResult.Undercut)) return;
        // Players who knock themselves have just read what that does.
        if (response.responder == game.ownPlayerIndex) storage.Set(Knock, false);
        (Setting<bool> IsDue, bool Happens, string Text)[] firstTimes =
        [
            (Knock, true, "table.knock.opponents"),
            (LayingOff, CardsIn(response.meldsTable) > CardsIn(response.meldsKnocker), "table.knock.laidOff"),
            (Undercut, response.result == RoundResult.Undercut, "table.knock.undercut"),
        ];
        // Nobody is held up more than twice. What is left is explained the next time.
        var news = firstTimes.Where(first => first.Happens && storage.Get(first.IsDue)).Take(2).ToArray();
        if (news.Length == 0) return;
        foreach (var first in news) storage.Set(first.IsDue, false);
        var isLastRound = response.total?.Any(points => points >= game.rules!.targetScore) == true;
        view.ExplainKnock(() => Explain(news.Select(first => first.Text), isLastRound ? null : Most / news.Length));
    }

    static int CardsIn(Meld[]? groups) => SortedHand.From(groups).melds.Sum(meld => meld.Count);

    /// <param name="patience">The seconds after which each of the texts goes by itself; null if it stays until it has been read.</param>
    async Task Explain(IEnumerable<string> keys, float? patience)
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
