using System.Numerics;

namespace GinRummy.Game;

/// <summary>
/// A card on the table. It shows its face or its back, lifts, lands and glows when it is told to, and reports taps and drags. The hand or
/// pile that holds it decides where it lies.
/// </summary>
sealed class CardView : Component
{
    /// <summary>How far a selected card is raised from its place in the hand, in card heights.</summary>
    public const float RaisedBy = 0.3f;

    /// <summary>The cards move while the player goes on playing, so a tap means the same on each of them.</summary>
    public const string Meaning = "Card";

    Animator animator = null!;
    Image cardFace = null!, cardBack = null!;
    SceneObject body = null!, sides = null!, below = null!;
    Tween turning;
    bool isFaceUp;
    float side;

    /// <summary>The hand or pile that handles touches on this card.</summary>
    public ICardHolder? Holder { get; set; }

    /// <summary>The card's rank and suit. Null as long as the player isn't allowed to know them.</summary>
    public Card? face { get; private set; }

    public Picture? Back { set => cardBack.Show(value); }

    /// <summary>Whether the card is raised from its place in the hand. It can then still be tapped where it lay before.</summary>
    public bool IsRaised { set => below.Touchable = value; }

    /// <summary>Whether the teacher asks for it, and it has yet to be tapped. Players may have been tapping there since before.</summary>
    public bool IsAskedFor { set => body.ComesByItself = value; }

    protected override void Created()
    {
        Object.Size = CardPictures.Size;
        body = Object.Add("Tilt").Fill().Add("Body").Fill();
        sides = body.Add("Sides").Fill();
        AddMark("Glow", "card-glow");
        AddMark("Lift", "card-lift");
        cardBack = AddPicture("Back", "card-back");
        cardFace = sides.Add<Image>("Face").Fill();
        cardFace.Enabled = false;
        AddMark("Group1", "card-group-1");
        AddMark("Group2", "card-group-2");
        AddMark("Shade", "card-shade");
        AddMark("Lock", "card-lock").At(Corner.BottomLeft, 6, 7).Size(18, 18);
        below = body.Add<PointerCallbacks>("Below").Object;
        below.Along(Edge.Bottom, CardPictures.Size.Y * RaisedBy, offset: -CardPictures.Size.Y * RaisedBy).Touchable = false;
        body.Attach<CardViewListener>();
        animator = Object.Attach(new Animator(CardMachine.Table));
    }

    Image AddPicture(string name, string picture) => sides.Add<Image>(name).Show(CardPictures.Find(Stage, picture)).Fill();

    /// <summary>Adds a mark that is invisible until the card's animator shows it.</summary>
    Image AddMark(string name, string picture)
    {
        var mark = AddPicture(name, picture);
        mark.Object.Opacity = 0;
        return mark;
    }

    /// <summary>Raises the card a little while the pointer is on it. It is still touched where it lies.</summary>
    public void Peek(bool isOn) => sides.SlideYTo(isOn ? 7 : 0, 0.08f);

    public void SetFace(Card card)
    {
        face = card;
        if (CardPictures.Of(Stage, card) is { } picture) cardFace.Show(picture);
        else Log.Warn($"no face for card: {card}");
        Turn(up: true);
    }

    public void ClearFace()
    {
        face = null;
        Turn(up: false);
    }

    /// <summary>Immediately shows the side that the card is turning to.</summary>
    public void FinishTurning()
    {
        turning.Cancel();
        ShowSide(isFaceUp ? 1 : 0);
    }

    void Turn(bool up)
    {
        if (isFaceUp == up) return;
        isFaceUp = up;
        turning.Cancel();
        turning = Stage.Tweens.Value(side, up ? 1 : 0, 0.24f, ShowSide, sides).Ease(Easing.InOutSine);
    }

    /// <param name="now">0 is the back, 1 is the face, and halfway between them the card stands on its edge.</param>
    void ShowSide(float now)
    {
        side = now;
        sides.Scale = new(Math.Max(0.02f, Math.Abs(2 * now - 1)), 1);
        cardFace.Enabled = now > 0.5f;
        cardBack.Enabled = now <= 0.5f;
    }

    /// <summary>Does what a tap on the card does.</summary>
    public void Tap()
    {
        // Whoever has tapped it has seen it, and may throw it with the next tap.
        IsAskedFor = false;
        Holder?.OnCardClicked(this);
    }

    // Each of these completes when the movement ends or the card is destroyed.
    public Task TriggerDeal() => animator.Play("deal", "Deal");
    public Task TriggerPickupHand() => animator.Play("pickupHand", "PickupHand");
    public Task TriggerPickupStockStart() => animator.Play("pickupStock_start", "CardPickupStock_Start");
    public Task TriggerPickupStockEnd() => animator.Play("pickupStock_end", "CardPickupStock_Player_End");
    public Task TriggerPickupDiscardPile() => animator.Play("pickupDiscardPile", "CardPickupDiscardPile");
    public Task TriggerSortStart() => animator.Play("sort_start", "SortStart");
    public Task TriggerSortEnd() => animator.Play("sort_end", "SortEnd");
    public Task TriggerDiscard() => animator.Play("discard", "Discard");
    public Task SetCardError() => animator.Play("card_error", "CardError");

    /// <summary>Lifts a card that flies for so many seconds, and drops it early enough for it to land where it comes to rest.</summary>
    public async Task Throw(float seconds)
    {
        _ = TriggerPickupHand();
        await Stage.Delay(seconds - CardMachine.FallTime);
        await TriggerDiscard();
    }

    /// <summary>Neighbouring melds alternate between two marks. The last one has the first, in the hand and when it is laid open.</summary>
    public void TriggerGroup(int meld, int melds)
    {
        if ((melds - 1 - meld) % 2 == 0) TriggerGroup1();
        else TriggerGroup2();
    }

    public void TriggerGroup1() => SetOne(CardMachine.Group, "Group1");
    public void TriggerGroup2() => SetOne(CardMachine.Group, "Group2");
    public void TriggerGroupOff() => SetOne(CardMachine.Group, "GroupOff");

    public void SetDarkener(bool isOn) => animator.SetBool("card_darkened", isOn);

    /// <summary>Makes the card glow for as long as the player can take it from its pile.</summary>
    public void SetOffered(bool isOn) => animator.SetBool("card_offered", isOn);
    public void SetMeldLock(bool isOn) => animator.SetBool("meld_locked", isOn);

    public void SetDisturbNormal() => SetDisturb(false, false);
    public void SetDisturbUpLeft() => SetDisturb(true, false);
    public void SetDisturbUpRight() => SetDisturb(false, true);

    void SetDisturb(bool left, bool right)
    {
        animator.SetBool("disturbUpLeft", left);
        animator.SetBool("disturbUpRight", right);
    }

    public void TriggerReminder() => SetOne(CardMachine.Attention, "card_reminder");
    public void TriggerFocus() => SetOne(CardMachine.Attention, "card_focus");
    public void TriggerCardTutorialHighlight() => SetOne(CardMachine.Attention, "card_tutorial_highlight");
    public void TriggerNormal() => SetOne(CardMachine.Attention, "card_normal");

    /// <summary>If several of the triggers are set at once, only the last one counts.</summary>
    void SetOne(string[] triggers, string trigger)
    {
        foreach (var other in triggers) animator.ResetTrigger(other);
        animator.SetTrigger(trigger);
    }
}

/// <summary>
/// Distinguishes taps on a card from drags. A card that is let go where it was pressed has been tapped, however long that took. This is
/// attached to the visible part of the card, and so follows it when it leans or lifts.
/// </summary>
sealed class CardViewListener : Component, IPointerTarget
{
    CardView card = null!;
    CardDragHandler? leader;
    Vector2 grip;

    protected override void Created()
    {
        card = Object.Above<CardView>()!;
        Object.Meaning = CardView.Meaning;
    }

    protected override void OnDisabled()
    {
        leader?.Cancel();
        leader = null;
    }

    public bool Wants(PointerEventKind kind) =>
        kind is not (PointerEventKind.Click or PointerEventKind.Scroll);

    public bool Answers => card.Holder?.Answers(card) == true;

    public void On(PointerEvent touch)
    {
        switch (touch.Kind)
        {
            case PointerEventKind.Enter: card.Peek(true); break;
            case PointerEventKind.Exit: card.Peek(false); break;
            case PointerEventKind.PotentialDrag:
                // This is measured now, because the card may have moved by the time the press becomes a drag.
                grip = card.Object.WorldPosition - touch.Position;
                break;
            // This is no click event, because a trembling hand may be on the next card by now.
            case PointerEventKind.Up when !touch.IsDragging && !touch.IsCancelled:
                card.Tap();
                break;
            case PointerEventKind.BeginDrag:
                // The hand or pile where the drag began handles it to the end, even if another one holds the card by then.
                leader = card.Holder?.OnBeginDrag(card);
                leader?.OnStartDragging(card, grip, touch);
                break;
            case PointerEventKind.Drag:
                leader?.OnDragging(touch);
                break;
            case PointerEventKind.EndDrag:
                leader?.OnEndDragging(touch);
                leader = null;
                break;
        }
    }
}

/// <summary>A hand or a pile.</summary>
interface ICardHolder
{
    /// <summary>Whether the player can take or play the card now.</summary>
    bool Answers(CardView card);

    void OnCardClicked(CardView card);

    /// <summary>Returns the handler that moves the card while it is dragged; null if the card can't be dragged now.</summary>
    CardDragHandler? OnBeginDrag(CardView card);
}

/// <summary>Creates the cards for the table, all with the same back.</summary>
sealed class CardViewFactory
{
    readonly List<CardView> cards = [];

    /// <summary>The back that the player has chosen; null for the deck's own.</summary>
    public Picture? Back
    {
        get;
        set
        {
            field = value;
            cards.RemoveAll(card => card.IsDestroyed);
            foreach (var card in cards) card.Back = value;
        }
    }

    public CardView CreateCardView(SceneObject parent)
    {
        var card = parent.Add<CardView>("Card");
        if (Back != null) card.Back = Back;
        if (cards.Count > 60) cards.RemoveAll(card => card.IsDestroyed);
        cards.Add(card);
        return card;
    }

    /// <summary>Another card like this one, in the same place.</summary>
    public CardView CloneCard(CardView card)
    {
        var clone = CreateCardView(card.Object.Parent!);
        if (card.face != null) clone.SetFace(card.face);
        clone.FinishTurning();
        (clone.Object.WorldPosition, clone.Object.Rotation, clone.Object.Scale) =
            (card.Object.WorldPosition, card.Object.Rotation, card.Object.Scale);
        return clone;
    }
}
