using System.Numerics;

namespace GinRummy.Game;

/// <summary>
/// The player's own cards, always in the order in which the server sorts them: first those without a meld, then the melds. Positions and
/// drawing order follow from that.
/// </summary>
sealed class PlayerCardHand : ICardHolder
{
    const float DrawnCardRise = 18;

    readonly CardViewFactory factory;
    List<HandCard> deadwoods = [];
    List<List<HandCard>> melds = [];
    HandCard? pendingCard, cardFromDiscardPile;
    HandLayout? pendingLayout;
    SceneObject? topCard;
    bool isTutorial;

    /// <summary>The card that the player has tapped while the drawn one was still on its way.</summary>
    CardView? early;

    /// <summary>Where the cards lay, from below, before they made room for the drawn one. Early taps are aimed there.</summary>
    (SceneObject Card, Matrix3x2 ToWorld)[] before = [];

    public PlayerCardHand(SceneObject container, HandLayout layout, CardDragHandler dragHandler, CardViewFactory factory)
    {
        (CardContainer, Layout, CardDragHandler, this.factory) = (container, layout, dragHandler, factory);
        Area = new(container);
    }

    /// <summary>A tap on a card that may be selected.</summary>
    public Signal<HandCard> onCardClicked { get; } = new();

    /// <summary>A touch on a card that may not be selected, and the reason.</summary>
    public Signal<HandCard, string> onCardRefused { get; } = new();

    /// <summary>A touch on a card while none can be played.</summary>
    public Signal onTouchedWhileClosed { get; } = new();

    /// <summary>A touch on a card of a meld that should start the explanation of meld protection.</summary>
    public Signal<HandCard> onMeldProtectionTutorialStartTriggered { get; } = new();

    public SceneObject CardContainer { get; }
    public HandLayout Layout { get; private set; }
    public CardDragHandler CardDragHandler { get; }
    public DragArea Area { get; }

    /// <summary>Whether the cards respond to taps and drags.</summary>
    public bool IsInteractable { get; set; }

    /// <summary>Whether the cards of melds are locked.</summary>
    public bool IsMeldProtectionEnabled { get; set; }
    public bool IsMeldProtectionTutorialEnabled { get; set; }
    public bool IsMeldProtectionTutorialRunning { get; set; }

    /// <summary>Set from the end of the deal to the end of the round.</summary>
    public bool IsHandDealt { get; set; }

    /// <summary>The card that the player has drawn in this turn. Until they move or discard one, it stands a little higher.</summary>
    public HandCard? DrawnCard
    {
        get;
        set
        {
            (field, early) = (value, null);
            before = [.. CardContainer.Children.Where(card => card != value?.CardObject).Select(card => (card, card.ToWorld))];
        }
    }

    public int DeadwoodCardCount => deadwoods.Count;
    public int TotalCardCount => deadwoods.Count + melds.Sum(meld => meld.Count);

    public List<HandCard> GetCards() => [.. deadwoods, .. melds.SelectMany(meld => meld)];
    public IReadOnlyList<HandCard> Deadwoods => deadwoods;
    public IReadOnlyList<IReadOnlyList<HandCard>> Melds => melds;

    public HandCard? GetCard(Card? face) => face == null ? null : GetCards().Find(card => card.CardFace == face);
    public HandCard? GetCard(int index) => GetCards().ElementAtOrDefault(index);
    public int GetIndex(HandCard card) => GetCards().IndexOf(card);

    /// <summary>The meld that a card belongs to, if any.</summary>
    public IReadOnlyList<HandCard>? GetMeldList(Card? face) => melds.Find(meld => meld.Exists(card => card.CardFace == face));

    public HandCard? GetSelectedCard() => GetCards().Find(card => card.IsSelected);

    /// <summary>Adds a card to the right of those without a meld, and returns its position.</summary>
    public CardPosition AddCard(CardView view, Card face)
    {
        deadwoods.Add(Take(new(view, face)));
        UpdateCardsState();
        return GetPosition(DeadwoodCardCount - 1);
    }

    HandCard Take(HandCard card)
    {
        card.IsMoving = true;
        card.CardObject.MoveTo(CardContainer);
        card.View.Holder = this;
        return card;
    }

    /// <summary>Adds a card from the stock that the server hasn't named yet. It becomes the next new card of the hand.</summary>
    public void SetPendingCard(HandCard card)
    {
        pendingCard = card;
        card.CardObject.MoveTo(CardContainer);
    }

    public bool HasPendingCard() => pendingCard != null;

    /// <summary>Sorts the hand again. Cards that aren't in the new order are no longer part of the hand, but stay where they are.</summary>
    public void ReOrder(SortedHand sorted)
    {
        List<HandCard> newDeadwoods = [.. sorted.deadwood.Select(Find)];
        List<List<HandCard>> newMelds = [.. sorted.melds.Where(meld => meld.Count > 0)
            .Select(meld => (List<HandCard>)[.. meld.Select(Find)])];
        (deadwoods, melds) = (newDeadwoods, newMelds);
        foreach (var card in newMelds.SelectMany(meld => meld)) card.IsMoving = true;
        UpdateCardsState();
    }

    /// <summary>The card with this face, or else the one just drawn.</summary>
    HandCard Find(Card face)
    {
        if (GetCard(face) is { View.IsDestroyed: false } known) return known;
        var card = pendingCard;
        pendingCard = null;
        if (card is not { View.IsDestroyed: false })
        {
            Log.Warn($"No card object available for the unknown card {face}");
            card = new(factory.CreateCardView(CardContainer));
        }
        card.UpdateFace(face);
        return Take(card);
    }

    /// <summary>Where a card of the hand belongs.</summary>
    public CardPosition GetPosition(int index)
    {
        if (index < 0 || index >= TotalCardCount)
        {
            Log.Trace("Invalid index for card index. Returning empty vector");
            return default;
        }
        var row = index < DeadwoodCardCount ? Layout.Deadwood : Layout.Melds;
        row.SetTotalCards(TotalCardCount);
        var place = row.GetPosition(index);
        return DrawnCard != null && GetCard(index) == DrawnCard ? place with { Y = place.Y + DrawnCardRise } : place;
    }

    /// <summary>
    /// Draws the cards in order from left to right, so that a moving card changes its place in that order as it passes others.
    /// </summary>
    public void Sort()
    {
        var cards = CardContainer.Children;
        for (var i = 1; i < cards.Count; i++)
            for (var k = i; k > 0 && OrderOf(cards[k]).CompareTo(OrderOf(cards[k - 1])) < 0; k--) cards[k].SiblingIndex = k - 1;
    }

    /// <summary>A dragged card is on top, and below it the one that is joining the hand.</summary>
    (int, float) OrderOf(SceneObject card) => (card.IsHeld ? 2 : card == topCard ? 1 : 0, card.LocalPosition.X);

    /// <summary>Keeps a card above the others until it has reached its place.</summary>
    public void SetAsTopPlayerCard(Card face)
    {
        topCard = GetCard(face)?.CardObject;
        topCard?.ToFront();
    }

    public void PutTopCardDown() => topCard = null;

    /// <summary>
    /// Sets the card that was just taken from the discard pile and may not go back there; null if all cards may be discarded.
    /// </summary>
    public void SetCardFromDiscardPile(Card? face)
    {
        cardFromDiscardPile = GetCard(face);
        UpdateCardsState();
    }

    public void SetTutorial() => isTutorial = true;

    public void UpdateCardLayout(HandLayout layout) => pendingLayout = layout;

    /// <summary>Returns false if no other layout was waiting to be applied.</summary>
    public bool ApplyPendingLayout()
    {
        if (pendingLayout == null) return false;
        (Layout, pendingLayout) = (pendingLayout, null);
        return true;
    }

    public void CardsMovingFinished()
    {
        foreach (var card in GetCards()) card.IsMoving = false;
    }

    /// <summary>Determines which cards can be touched, and shows it on those that aren't moving.</summary>
    public void UpdateCardsState()
    {
        if (isTutorial) return;
        foreach (var card in GetCards())
        {
            card.IsDeactivated = card == cardFromDiscardPile || IsLocked(card);
            if (card.IsMoving) continue;
            card.View.SetDarkener(card == cardFromDiscardPile);
            card.View.SetMeldLock(IsLocked(card) && IsHandDealt);
        }
    }

    bool IsLocked(HandCard card) => IsMeldProtectionEnabled && !deadwoods.Contains(card);

    public void ClearHand()
    {
        CardContainer.DestroyChildren();
        (deadwoods, melds) = ([], []);
        pendingCard = cardFromDiscardPile = DrawnCard = null;
    }

    bool ICardHolder.Answers(CardView view) =>
        IsInteractable && !IsMeldProtectionTutorialRunning && GetCards().Find(card => card.View == view) is { } card && MayTake(card);

    /// <summary>The lock counts from the moment it is set or taken off, though the cards show it only when it is their turn to change.</summary>
    bool MayTake(HandCard card) => isTutorial ? !card.IsDeactivated : card != cardFromDiscardPile && !IsLocked(card);

    /// <summary>Lets the player choose a card. Many know which one before they have drawn, and have already tapped it.</summary>
    public void Open()
    {
        IsInteractable = true;
        if (early != null) Tap(early);
        early = null;
    }

    void ICardHolder.OnCardClicked(CardView view)
    {
        if (IsInteractable) Tap(view);
        else if (!isTutorial && DrawnCard is { IsMoving: true }) early = CardBefore(view.Stage.Pointer.PressPosition);
        else onTouchedWhileClosed.Invoke();
    }

    CardView? CardBefore(Vector2 point) => before.LastOrDefault(old =>
        Matrix3x2.Invert(old.ToWorld, out var inverse) && old.Card.Rect.Contains(Vector2.Transform(point, inverse))).Card?.Get<CardView>();

    void Tap(CardView view)
    {
        if (Touched(view) is { } card) onCardClicked.Invoke(card);
    }

    CardDragHandler? ICardHolder.OnBeginDrag(CardView view)
    {
        if (!IsInteractable) onTouchedWhileClosed.Invoke();
        return Touched(view) == null ? null : CardDragHandler;
    }

    /// <summary>The hand's card for a view, if it may be taken now.</summary>
    HandCard? Touched(CardView view)
    {
        if (!IsInteractable || IsMeldProtectionTutorialRunning || GetCards().Find(card => card.View == view) is not { } card) return null;
        if (IsMeldProtectionTutorialEnabled && card != cardFromDiscardPile && !deadwoods.Contains(card))
        {
            onMeldProtectionTutorialStartTriggered.Invoke(card);
            return null;
        }
        if (MayTake(card)) return card;
        if (!isTutorial) onCardRefused.Invoke(card, card == cardFromDiscardPile ? "taken" : "locked");
        return null;
    }
}
