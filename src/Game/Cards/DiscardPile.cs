namespace GinRummy.Game;

/// <summary>The discard pile: open cards, thrown down at slight angles, of which the topmost can be taken.</summary>
sealed class DiscardPile : ICardHolder
{
    /// <summary>How long a card that is thrown here takes to show its face, and then a finger to come down.</summary>
    const double Reaction = 0.25 + Pointer.Reaction;

    readonly CardsViewInterface view;
    readonly List<(CardView View, CardPosition Position)> cards = [];
    Random random = new();

    /// <summary>When the topmost card was thrown here, and since when it can be taken, in <see cref="Stage.RealTime"/>.</summary>
    double thrown, offered;

    /// <summary>Whether the topmost card can be taken.</summary>
    public bool IsActive
    {
        get;
        private set
        {
            field = value;
            TopCard?.SetOffered(value);
        }
    }

    public DiscardPile(CardsViewInterface view, CardDragHandler dragHandler)
    {
        (this.view, CardDragHandler, Area) = (view, dragHandler, new(view.discardPile));
        Area.Dragging.AddListener(isNear => view.discardHighlight.Active = isNear);
    }

    public Signal onTopCardClicked { get; } = new();

    /// <summary>A tap while nothing can be taken.</summary>
    public Signal onRefused { get; } = new();
    public CardDragHandler CardDragHandler { get; }
    public DragArea Area { get; }

    public CardView? TopCard => cards.Count > 0 ? cards[^1].View : null;
    public IEnumerable<CardView> Cards => cards.Select(card => card.View);

    public bool IsTopCard(Card? face) => face != null && TopCard?.face == face;

    /// <summary>Sets the random seed for how the cards are scattered, so that both players see them in the same positions.</summary>
    public void SetDiscardPileSeed(int seed) => random = new(seed);

    /// <summary>Puts a card on top and returns its position.</summary>
    public CardPosition AddCard(CardView card)
    {
        LightenPile();
        view.discardHighlight.Active = false;
        IsActive = false;
        card.Object.MoveTo(view.discardPile);
        card.Holder = this;
        thrown = card.Stage.RealTime;
        var (x, y, angle) = (Scatter(view.discardPilePositionSpread), Scatter(view.discardPilePositionSpread),
            Scatter(view.discardPileRotationSpread));
        cards.Add((card, new(x, y, 1, angle)));
        return cards[^1].Position;

        int Scatter(int spread) => random.Next(-spread, Math.Max(spread, 1 - spread));
    }

    bool ICardHolder.Answers(CardView card) => IsActive && card == TopCard;

    void ICardHolder.OnCardClicked(CardView card)
    {
        var pointer = card.Stage.Pointer;
        if (!IsActive) onRefused.Invoke();
        // A tap means the card that the player has seen there, not the one that has just covered it. The next tap may mean that one, but
        // whoever has been tapping here since before has time to look at it first.
        else if (card == TopCard && (pointer.HasTappedSince(thrown)
            ? pointer.PressTime - offered > pointer.TimeToSee : pointer.PressTime - thrown > Reaction)) onTopCardClicked.Invoke();
    }

    CardDragHandler? ICardHolder.OnBeginDrag(CardView card) => IsActive && card == TopCard ? CardDragHandler : null;

    /// <summary>Where the topmost card belongs.</summary>
    public CardPosition TopPosition => cards.Count > 0 ? cards[^1].Position : new(0, 0);

    public void ActivateTopCard()
    {
        IsActive = true;
        offered = view.discardPile.Stage.RealTime;
    }

    public void DeActivateTopCard() => IsActive = false;

    public CardView? RemoveTopCard()
    {
        IsActive = false;
        var card = TopCard;
        if (card != null) cards.RemoveAt(cards.Count - 1);
        return card;
    }

    public void ClearPile()
    {
        foreach (var (card, _) in cards) card.Object.Destroy();
        cards.Clear();
        IsActive = false;
    }

    public void DarkenPile() => Darken(true);
    public void LightenPile() => Darken(false);

    void Darken(bool isDark)
    {
        foreach (var card in Cards) card.SetDarkener(isDark);
    }
}
