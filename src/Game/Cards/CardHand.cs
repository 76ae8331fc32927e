namespace GinRummy.Game;

/// <summary>A card in a hand, or on its way there.</summary>
sealed class HandCard(CardView view, Card? face = null)
{
    public CardView View => view;
    public SceneObject CardObject => view.Object;

    /// <summary>The card's rank and suit. Null while they are unknown, as for all cards of the opponent.</summary>
    public Card? CardFace { get; private set; } = face;

    /// <summary>Whether the card is lifted because the player has selected it.</summary>
    public bool IsSelected { get; set; }

    /// <summary>The card can't be touched now.</summary>
    public bool IsDeactivated { get; set; }

    /// <summary>The card is being moved to its place, and keeps its look until it is there.</summary>
    public bool IsMoving { get; set; }

    public void UpdateFace(Card card)
    {
        CardFace = card;
        view.SetFace(card);
    }
}

/// <summary>The opponent's cards, face down in the order of their places.</summary>
sealed class OpponentCardHand(SceneObject container, HandLayout layout)
{
    readonly List<HandCard> cards = [];

    public SceneObject CardContainer => container;
    public IReadOnlyList<HandCard> Cards => cards;

    public CardPosition AddCard(CardView card)
    {
        AddCardAt(card, cards.Count);
        return GetPosition(cards.Count - 1);
    }

    public void AddCardAt(CardView card, int index)
    {
        cards.Insert(Math.Min(index, cards.Count), new(card));
        card.Object.MoveTo(container);
    }

    public HandCard? RemoveCardAt(int index)
    {
        if (GetCard(index) is not { } card) return null;
        cards.RemoveAt(index);
        return card;
    }

    public HandCard? GetCard(int index) => cards.ElementAtOrDefault(index);

    public CardPosition GetPosition(int index)
    {
        layout.Deadwood.SetTotalCards(cards.Count);
        return layout.Deadwood.GetPosition(index);
    }

    /// <summary>Makes the cards overlap in the order of the hand.</summary>
    public void Sort()
    {
        for (var i = 0; i < cards.Count; i++) cards[i].CardObject.SiblingIndex = i;
    }

    public void ClearHand()
    {
        container.DestroyChildren();
        cards.Clear();
    }
}
