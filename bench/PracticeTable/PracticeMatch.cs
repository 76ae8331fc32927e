using System.Runtime.InteropServices;
using Rules = GinRummy.Server;

namespace GinRummy.PracticeTable;

/// <summary>
/// Plays round after round on a card table, without a server: deals, answers the player's moves after a moment, as a server would, and
/// makes the opponent's moves. All messages to the table come from here.
/// </summary>
sealed class PracticeMatch : IEventStreamDispatcher
{
    const int HandSize = 10, KnockLimit = 10;

    static readonly RoundRules Worth =
        new() { targetScore = 100, ginBonus = 25, bigGinBonus = 31, undercutBonus = 25, scoreBoxLayout = "normal" };

    readonly GameView view;
    readonly Stage stage;
    readonly Random random;
    readonly GamePresenter presenter;
    readonly List<Card> hand = [], opponent = [], stock = [], pile = [];
    readonly int[] scores = [61, 48];
    TaskCompletionSource<bool>? draw;
    Card? taken;
    StagedEnd? staged;
    int rounds;

    /// <summary>The card that the player throws away, or null if they knock.</summary>
    TaskCompletionSource<Card?>? discard;

    public PracticeMatch(GameView view, GameViewInterface widgets, Stage stage, Random random)
    {
        (this.view, this.stage, this.random) = (view, stage, random);
        presenter = new(view, new TurnTimer(view, widgets, new AudioManager(stage), stage, events: this), events: this);
        presenter.Initialize();
    }

    /// <summary>The player's moves come as they do in the game.</summary>
    void IEventStreamDispatcher.Enqueue(Game.Action action)
    {
        switch (action)
        {
            case StockCardSelectedAction: draw?.TrySetResult(true); break;
            case TopDiscardPileCardSelectedAction: draw?.TrySetResult(false); break;
            case DiscardAction thrown: discard?.TrySetResult(thrown.card); break;
            case KnockButtonClickedAction: discard?.TrySetResult(null); break;
        }
    }

    /// <summary>
    /// What the table should show: the player's cards in their order, the number of the opponent's cards, and the discard pile from the
    /// bottom up.
    /// </summary>
    public (Card[] Hand, int Melds, int Opponent, Card[] Pile) Expected
    {
        get
        {
            var sorted = ToHand(Sorted(hand, taken));
            return ([.. sorted.cards], sorted.melds.Count, opponent.Count, [.. pile]);
        }
    }

    public Signal<int> DeadwoodChanged { get; } = new();

    /// <summary>The longest time, in seconds, that the server and the opponent take.</summary>
    public float Latency { get; set; } = 0.15f;
    public float ThinkingTime { get; set; } = 0.9f;

    /// <summary>Moves by both players so far.</summary>
    public int Moves { get; private set; }

    /// <summary>Whether the player has to draw or to discard now.</summary>
    public bool IsPlayersTurn => draw is { Task.IsCompleted: false } || discard is { Task.IsCompleted: false };

    /// <summary>The cards that the player may discard now; empty when it isn't time to discard.</summary>
    public IReadOnlyList<Card> Discards { get; private set; } = [];

    /// <summary>The card that the player drew last.</summary>
    public Card? Drawn { get; private set; }

    /// <summary>How the last round ended.</summary>
    public KnockData? LastEnd { get; private set; }

    /// <summary>The points of the match, the player's first.</summary>
    public IReadOnlyList<int> Scores => scores;

    /// <summary>Deals a round that ends at once in the given way.</summary>
    public void Show(RoundResult end, Player knocker)
    {
        staged = StagedEnd.Of(end, knocker);
        draw?.TrySetCanceled();
        discard?.TrySetCanceled();
    }

    public async Task Play()
    {
        while (true)
            try { await PlayRound(); }
            catch (OperationCanceledException) when (staged != null)
            {
                presenter.CloseTable();
                view.ResetCardLocations();
            }
    }

    async Task PlayRound()
    {
        var end = staged;
        staged = null;
        Deal(end);
        if (end != null)
        {
            await AllIsShown();
            await EndAsStaged(end);
            return;
        }
        while (stock.Count > 2)
            if (await PlayerMoves() || await OpponentMoves()) return;
        view.ShowFeedback("draw");
        await Wait(2);
    }

    /// <summary>Waits, and then breaks off the round if one with a chosen end has been requested in the meantime.</summary>
    async Task Wait(float seconds)
    {
        await stage.Delay(seconds);
        if (staged != null) throw new OperationCanceledException();
    }

    async Task AllIsShown()
    {
        var shown = new TaskCompletionSource();
        view.QueueGameViewTask(shown.SetResult);
        await shown.Task;
        await Wait(0.4f);
    }

    void Deal(StagedEnd? end)
    {
        foreach (var cards in new[] { hand, opponent, stock, pile }) cards.Clear();
        Discards = [];
        taken = null;
        stock.AddRange(Rules.Card.Deck.Select(FromRules));
        random.Shuffle(CollectionsMarshal.AsSpan(stock));
        if (end != null)
        {
            stock.RemoveAll(end.All.Contains);
            var (knocker, other) = end.Knocker == Player.LocalPlayer ? (hand, opponent) : (opponent, hand);
            knocker.AddRange(end.Hand);
            other.AddRange(end.Other);
        }
        while (opponent.Count < HandSize)
        {
            hand.Add(TakeFromStock());
            opponent.Add(TakeFromStock());
        }
        pile.Add(TakeFromStock());
        if (end != null) stock.Add(end.Drawn);
        view.SetDiscardPileSeed(++rounds);
        if (rounds == 1) view.StartDealingAnimation([.. hand]);
        else view.ReshuffleStock([.. hand]);
        view.DealDiscardCardAndSetPlayerCards(Sort(), pile[^1], showShadowCard: false);
    }

    /// <returns>Whether the round is over.</returns>
    async Task<bool> PlayerMoves()
    {
        draw = new();
        view.ShowPlayerStartTurn();
        view.DeActivateOpponentsHand();
        view.ActivateDiscardPile();
        view.StartReminderOnDiscardPile();
        view.IsStockAvailable = true;
        view.ActivateStock();
        view.StartReminderOnStock();
        var fromStock = await draw.Task;
        await Wait(Latency * random.NextSingle());

        discard = new();
        var card = fromStock ? TakeFromStock() : TakeFrom(pile);
        hand.Add(card);
        Drawn = card;
        var sorted = Sort(fromStock ? null : card);
        if (fromStock) view.MoveStockCardToPlayer(card, sorted);
        else view.MoveDiscardPileCardToPlayer(card, sorted);
        // A card that is still being dragged opens the hand when it gets there.
        if (!view.IsDraggingStockCard())
        {
            view.ActivatePlayerHand(fromStock ? null : card);
            view.StartReminderOnPlayerHand();
        }
        if (ButtonFor(Sorted(hand, taken).EndingWithin(KnockLimit)) is { } button) view.ShowPlayerButton(button);
        Discards = [.. hand.Where(held => fromStock || held != card)];
        Moves++;

        var thrown = await discard.Task;
        await Wait(Latency * random.NextSingle());
        Discards = [];
        if (thrown == null)
        {
            await Knock(Player.LocalPlayer, taken);
            return true;
        }
        hand.Remove(thrown);
        pile.Add(thrown);
        view.DeactivatePlayerHand();
        view.DiscardPlayersCard(thrown, Sort());
        view.ActivateOpponentsHand();
        Moves++;
        return false;
    }

    static GameButtonType? ButtonFor(Rules.Ending ending) => ending switch
    {
        Rules.Ending.Knock => GameButtonType.Knock,
        Rules.Ending.Gin => GameButtonType.Gin,
        Rules.Ending.BigGin => GameButtonType.BigGin,
        _ => null,
    };

    async Task<bool> OpponentMoves()
    {
        view.ShowOpponentStartTurn();
        await Wait(ThinkingTime);
        var open = pile[^1];
        var takesOpen = Sorted([.. opponent, open], open).Points < Sorted(opponent).Points - 3;
        if (takesOpen) view.MoveDiscardPileCardToOpponentsHand();
        else view.MoveStockCardToOpponentsHand();
        opponent.Add(takesOpen ? TakeFrom(pile) : TakeFromStock());
        Moves++;

        await Wait(ThinkingTime);
        var sorted = Sorted(opponent, takesOpen ? open : null);
        if (sorted.EndingWithin(KnockLimit) != Rules.Ending.None)
        {
            await Knock(Player.Opponent, takesOpen ? open : null);
            return true;
        }
        var thrown = FromRules(sorted.Discard!.Value);
        opponent.Remove(thrown);
        pile.Add(thrown);
        view.OnOpponentDiscardsCard(thrown);
        Moves++;
        return false;
    }

    async Task EndAsStaged(StagedEnd end)
    {
        var card = TakeFromStock();
        if (end.Knocker == Player.LocalPlayer)
        {
            hand.Add(card);
            view.MoveStockCardToPlayer(card, Sort());
        }
        else
        {
            opponent.Add(card);
            view.MoveStockCardToOpponentsHand();
        }
        await AllIsShown();
        await Knock(end.Knocker);
    }

    /// <summary>Ends the round, and begins a new match once a player has reached the target score.</summary>
    async Task Knock(Player knocker, Card? taken = null)
    {
        var (cards, other) = knocker == Player.LocalPlayer ? (hand, opponent) : (opponent, hand);
        var data = KnockData.From(
            Referee.Judge(Sorted(cards, taken, laysOpen: true), other.Select(ToRules), knocker, scores, Worth),
            localPlayerIndex: 0, scores[0], scores[1], Worth);
        scores[data.winner == Player.LocalPlayer ? 0 : 1] = data.winnerGameScore;
        LastEnd = data;
        view.HidePlayerButton();
        if (knocker == Player.LocalPlayer) view.ShowPlayerKnock(data);
        else view.ShowOpponentKnock(data);
        await AllIsShown();
        if (scores.Max() >= Worth.targetScore) Array.Clear(scores);
    }

    /// <param name="taken">The card just taken from the discard pile.</param>
    SortedHand Sort(Card? taken = null)
    {
        this.taken = taken;
        var sorted = Sorted(hand, taken);
        view.QueueGameViewTask(() => DeadwoodChanged.Invoke(sorted.Points));
        return ToHand(sorted);
    }

    static Rules.Arrangement Sorted(IEnumerable<Card> cards, Card? taken = null, bool laysOpen = false) =>
        Rules.Arrangement.Of(cards.Select(ToRules), taken == null ? null : ToRules(taken), laysOpen);

    static SortedHand ToHand(Rules.Arrangement sorted) =>
        new([.. sorted.Deadwood.Select(FromRules)], [.. sorted.Melds.Select(meld => (List<Card>)[.. meld.Cards.Select(FromRules)])]);

    Card TakeFromStock() => TakeFrom(stock);

    static Card TakeFrom(List<Card> cards)
    {
        var card = cards[^1];
        cards.RemoveAt(cards.Count - 1);
        return card;
    }

    // Both count suits and ranks in the same order.
    static Rules.Card ToRules(Card card) => new((Rules.Rank)card.rank, (Rules.Suit)card.suit);
    public static Card FromRules(Rules.Card card) => new((CardRank)card.Rank, (CardSuit)card.Suit);
}
