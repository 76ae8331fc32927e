namespace GinRummy.Game;

/// <summary>
/// The stock: a pile with a counter, and on top of it one real card that can be tapped or dragged. The server names the card when it is
/// drawn.
/// </summary>
sealed class Stock(StockViewInterface view, CardDragHandler dragHandler, CardViewFactory factory) : ICardHolder
{
    const int NumberCards = 52;

    HandCard? topCard;
    int counter;

    /// <summary>Whether the player can draw from it, which makes it glow.</summary>
    public bool IsActive
    {
        get;
        private set
        {
            field = value;
            view.pileAnimator.SetBool("card_offered", value);
        }
    }

    public Signal onPileClicked { get; } = new();

    /// <summary>The player has touched the top card while it can't be drawn.</summary>
    public Signal onRefused { get; } = new();

    public CardDragHandler CardDragHandler => dragHandler;

    /// <summary>The card that will be drawn next, or is on its way to the hand.</summary>
    public HandCard TopCard =>
        topCard is { View.IsDestroyed: false } ? topCard : topCard = new(factory.CreateCardView(view.topCardContainer));

    public void SetCounterColor(string color)
    {
        if (Colours.Read(color) is { } parsed) view.cardCounterText.Colour = parsed;
    }

    public void DecrementCounter() => ShowCounter(Math.Max(1, counter - 1));

    public void Reset()
    {
        ShowCounter(NumberCards);
        BrightenPile();
        DestroyTopCard();
    }

    void ShowCounter(int cards)
    {
        counter = cards;
        view.cardCounterText.Text = $"{cards}";
        view.pileAnimator.SetFloat("StackSize", cards);
    }

    /// <summary>Offers the top card to the player.</summary>
    public void ActivatePile()
    {
        TopCard.View.Holder = this;
        view.cardCounter.ToFront();
        IsActive = true;
    }

    public void DeActivatePile() => IsActive = false;

    /// <summary>Ends the draw. A card that has joined the hand stays there.</summary>
    public void ClearPile()
    {
        IsActive = false;
        DestroyTopCard();
    }

    void DestroyTopCard()
    {
        if (topCard is { } card && card.CardObject.Parent == view.topCardContainer) card.CardObject.Destroy();
        topCard = null;
    }

    bool ICardHolder.Answers(CardView card) => IsActive;

    void ICardHolder.OnCardClicked(CardView card)
    {
        if (IsActive) onPileClicked.Invoke();
        else onRefused.Invoke();
    }

    CardDragHandler? ICardHolder.OnBeginDrag(CardView card)
    {
        if (!IsActive) return null;
        view.topCardContainer.ToFront();
        return dragHandler;
    }

    public void FormPile() => view.pileAnimator.SetTrigger("Form");
    public void DarkenPile() => Darken(true);
    public void BrightenPile() => Darken(false);

    /// <summary>The top card lies on the pile's shade, and has its own.</summary>
    void Darken(bool isDark)
    {
        view.pileAnimator.SetBool("card_darkened", isDark);
        if (topCard is { View.IsDestroyed: false } card && card.CardObject.Parent == view.topCardContainer) card.View.SetDarkener(isDark);
    }

    public void StartReminder()
    {
        view.pileAnimator.ResetTrigger("card_normal");
        view.pileAnimator.SetTrigger("card_reminder");
    }

    public void StopReminder()
    {
        view.pileAnimator.ResetTrigger("card_reminder");
        view.pileAnimator.SetTrigger("card_normal");
    }
}
