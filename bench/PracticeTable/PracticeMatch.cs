using Rules = GinRummy.Server;

namespace GinRummy.PracticeTable;

/// <summary>
/// Plays round after round on a card table, without a server: deals, answers the player's moves after a moment, as a server would,
/// and moves for the opponent. Everything the table is told comes from here.
/// </summary>
sealed class PracticeMatch
{
    const int HandSize = 10;

    readonly GameView view;
    readonly Stage stage;
    readonly Random random;
    readonly List<Card> hand = [], opponent = [], stock = [], pile = [];
    TaskCompletionSource<bool>? draw;
    TaskCompletionSource<Card>? discard;
    Card? taken;
    int rounds;

    public PracticeMatch(GameView view, Stage stage, Random random)
    {
        (this.view, this.stage, this.random) = (view, stage, random);
        view.onDealerPileClicked.AddListener(() =>
        {
            Close();
            Draw(fromStock: true);
            view.StartMoveDealerPileCardToPlayersHand();
        });
        view.onDealerCardStartsDragging.AddListener(() =>
        {
            view.DestroyAllReminders();
            view.DeactivatePlayerHand();
            view.DeActivateDiscardPile();
            view.StartDraggedDealerPileCardAnimation();
            Draw(fromStock: true);
        });
        view.onTopDiscardPileCardClicked.AddListener(() =>
        {
            Close();
            Draw(fromStock: false);
        });
        view.onDiscardCardDraggedToPlayerHand.AddListener(() =>
        {
            view.DestroyAllReminders();
            Draw(fromStock: false);
        });
        view.onDiscardPlayerHandCard.AddListener(card =>
        {
            Close();
            discard?.TrySetResult(card);
        });
        foreach (var start in new[] { view.onDiscardCardStartsDragging, view.onPlayerCardStartsDragging, view.onPlayerCardGotSelected })
            start.AddListener(view.StopAllReminders);
        foreach (var end in new[] { view.onDiscardCardDraggingInvalid, view.onPlayerCardDraggingInvalid })
            end.AddListener(view.RestartAllReminders);

        void Draw(bool fromStock) => draw?.TrySetResult(fromStock);
    }

    /// <summary>What the table has to show: the player's cards as they are sorted, the opponent's number, and the open pile from below.</summary>
    public (Card[] Hand, int Melds, int Opponent, Card[] Pile) Expected
    {
        get
        {
            var sorted = Rules.Arrangement.Of(hand.Select(ToRules), taken is { } card ? ToRules(card) : null);
            Card[] cards = [.. sorted.Deadwood.Concat(sorted.Melds.SelectMany(meld => meld.Cards)).Select(FromRules)];
            return (cards, sorted.Melds.Count, opponent.Count, [.. pile]);
        }
    }

    public Signal<int> DeadwoodChanged { get; } = new();

    /// <summary>Seconds that the server and the opponent take at most.</summary>
    public float Latency { get; set; } = 0.15f;
    public float ThinkingTime { get; set; } = 0.9f;

    /// <summary>Moves of both players until now.</summary>
    public int Moves { get; private set; }

    /// <summary>Whether the player has to draw or to discard now.</summary>
    public bool IsPlayersTurn => draw is { Task.IsCompleted: false } || discard is { Task.IsCompleted: false };

    /// <summary>The player's cards that may go to the discard pile now; none: it is not the time for it.</summary>
    public IReadOnlyList<Card> Discards { get; private set; } = [];

    /// <summary>The card that the player has drawn last.</summary>
    public Card? Drawn { get; private set; }

    public async Task Play()
    {
        while (true) await PlayRound();
    }

    async Task PlayRound()
    {
        Deal();
        while (stock.Count > 2)
        {
            await PlayerMoves();
            await OpponentMoves();
        }
    }

    void Deal()
    {
        foreach (var cards in new[] { hand, opponent, stock, pile }) cards.Clear();
        stock.AddRange(Rules.Card.Deck.Select(FromRules));
        for (var i = stock.Count; i > 1; i--)
        {
            var k = random.Next(i);
            (stock[k], stock[i - 1]) = (stock[i - 1], stock[k]);
        }
        for (var i = 0; i < HandSize; i++)
        {
            hand.Add(TakeFromStock());
            opponent.Add(TakeFromStock());
        }
        pile.Add(TakeFromStock());
        view.SetDiscardPileSeed(++rounds);
        if (rounds == 1) view.StartDealingAnimation(hand);
        else view.ReshuffleDealerPile(hand);
        view.DealDiscardCardAndSetPlayerCards(Sort(), pile[^1], showShadowCard: false);
    }

    async Task PlayerMoves()
    {
        draw = new();
        view.DeActivateOpponentsHand();
        view.ActivateDiscardPile();
        view.StartReminderOnDiscardPile();
        view.DealerPileAvailable = true;
        view.ActivateDealerPile();
        view.StartReminderOnDealerPile();
        var fromStock = await draw.Task;
        await stage.Delay(Latency * random.NextSingle());

        discard = new();
        var card = fromStock ? TakeFromStock() : TakeFrom(pile);
        hand.Add(card);
        Drawn = card;
        var sorted = Sort(fromStock ? null : card);
        if (fromStock) view.MoveDrawnDealerPileCardToPlayer(card, sorted);
        else view.MoveDiscardPileCardToPlayer(card, sorted);
        // A card that is still being dragged opens the hand when it gets there.
        if (!view.IsDraggingDealerCard())
        {
            view.ActivatePlayerHand(fromStock ? null : card);
            view.StartReminderOnPlayerHand();
        }
        Discards = [.. hand.Where(held => fromStock || held != card)];
        Moves++;

        var thrown = await discard.Task;
        await stage.Delay(Latency * random.NextSingle());
        Discards = [];
        hand.Remove(thrown);
        pile.Add(thrown);
        view.DeactivatePlayerHand();
        view.DiscardPlayersCard(thrown, Sort(), isTutorial: false);
        view.ActivateOpponentsHand();
        Moves++;
    }

    async Task OpponentMoves()
    {
        await stage.Delay(ThinkingTime);
        var open = pile[^1];
        var now = Rules.Arrangement.Of(opponent.Select(ToRules)).Points;
        var takesOpen = Rules.Arrangement.Of(opponent.Append(open).Select(ToRules), ToRules(open)).Points < now - 3;
        if (takesOpen) view.MoveDiscardPileCardToOpponentsHand();
        else view.MoveDealerPileCardToOpponentsHand();
        opponent.Add(takesOpen ? TakeFrom(pile) : TakeFromStock());
        Moves++;

        await stage.Delay(ThinkingTime);
        var thrown = FromRules(Rules.Arrangement.Of(opponent.Select(ToRules), takesOpen ? ToRules(open) : null).Discard ?? ToRules(opponent[0]));
        opponent.Remove(thrown);
        pile.Add(thrown);
        view.OnOpponentDiscardsCard(thrown);
        Moves++;
    }

    /// <summary>Nothing can be touched until the server has answered.</summary>
    void Close()
    {
        view.DestroyAllReminders();
        view.DeActivateDiscardPile();
        view.DeActivateDealerPile();
        view.DeactivatePlayerHand();
    }

    /// <param name="taken">Just taken from the discard pile.</param>
    SortedHand Sort(Card? taken = null)
    {
        this.taken = taken;
        var sorted = Rules.Arrangement.Of(hand.Select(ToRules), taken == null ? null : ToRules(taken));
        view.QueueGameViewTask(() => DeadwoodChanged.Invoke(sorted.Points));
        return new([.. sorted.Deadwood.Select(FromRules)], [.. sorted.Melds.Select(meld => (List<Card>)[.. meld.Cards.Select(FromRules)])]);
    }

    Card TakeFromStock() => TakeFrom(stock);

    static Card TakeFrom(List<Card> cards)
    {
        var card = cards[^1];
        cards.RemoveAt(cards.Count - 1);
        return card;
    }

    // Both count suits and ranks in the same order.
    static Rules.Card ToRules(Card card) => new((Rules.Rank)card.rank, (Rules.Suit)card.suit);
    static Card FromRules(Rules.Card card) => new((CardRank)card.Rank, (CardSuit)card.Suit);
}
