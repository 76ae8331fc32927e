using System.Numerics;

namespace GinRummy.Game;

/// <summary>
/// A hand or a pile as a dragged card meets it. Where the card may be dropped it is a target; where the card comes from it is an
/// observer, which only hears of its comings and goings.
/// </summary>
/// <param name="area">What the card has to overlap.</param>
sealed class DragArea(SceneObject area)
{
    /// <summary>A card that may be dropped here is on its way, or no longer.</summary>
    public Signal<bool> onDragging { get; } = new();

    public Signal onEntered { get; } = new();
    public Signal onLeft { get; } = new();
    public Signal onReleased { get; } = new();
    public Signal<Card> onDropped { get; } = new();

    public bool IsUnder(SceneObject card) => TransformUtils.Intersects(card, area);
}

/// <summary>
/// Leads the cards of one hand or pile with the pointer. A card enters one area at a time: the first that it reaches holds it until
/// the card has left. The area that it starts on hears nothing before it has been left once.
/// </summary>
/// <param name="dropInvalid">Told of a card that was dropped on no target.</param>
/// <param name="started">Told when a drag begins; the card has no face while the server has not named it.</param>
sealed class CardDragHandler(Action<Card> dropInvalid, Action<Card?> started)
{
    readonly List<DragArea> underStart = [];
    DragArea[] targets = [], observers = [];
    DragArea? entered;
    CardView? dragged;
    Vector2 grip;
    bool waitsForFace;

    /// <summary>Whether a drag has begun that is not settled yet, the finger being down or up.</summary>
    public bool IsActive { get; private set; }

    /// <summary>Whether the finger leads a card.</summary>
    public bool IsDragging { get; private set; }

    /// <summary>The card that is dragged. Null while the server has not named it.</summary>
    public Card? DraggedCard => dragged?.face;

    public void Enable(DragArea[] targets, DragArea[] observers) => (this.targets, this.observers) = (targets, observers);

    /// <param name="grip">From the finger to the card's middle.</param>
    public void OnStartDragging(CardView card, Vector2 grip, PointerEvent touch)
    {
        LetGo();
        this.grip = grip;
        (IsActive, IsDragging, waitsForFace, dragged, entered) = (true, true, false, card, null);
        card.Object.IsHeld = true;
        Follow(touch);
        underStart.Clear();
        underStart.AddRange(observers.Where(IsOver));
        foreach (var target in targets) target.onDragging.Invoke(true);
        started(card.face);
    }

    public void OnDragging(PointerEvent touch)
    {
        if (!IsDragging) return;
        Follow(touch);
        foreach (var area in targets) Meet(area, isTarget: true);
        foreach (var area in observers) Meet(area, isTarget: false);
    }

    bool IsOver(DragArea area) => area.IsUnder(dragged!.Object);

    void Meet(DragArea area, bool isTarget)
    {
        var isOver = IsOver(area);
        if (!isTarget && underStart.Contains(area))
        {
            if (!isOver) underStart.Remove(area);
        }
        else if (isOver && entered == null)
        {
            entered = area;
            area.onEntered.Invoke();
        }
        else if (!isOver && entered == area) Leave();
    }

    void Leave()
    {
        var left = entered;
        entered = null;
        left?.onLeft.Invoke();
    }

    public void OnEndDragging(PointerEvent touch)
    {
        if (!IsDragging) return;
        Follow(touch);
        foreach (var observer in observers) observer.onReleased.Invoke();
        LetGo();
        if (touch.IsCancelled) Leave();
        Drop();
    }

    /// <summary>Settles the drop of a card from the stock that the server has named only now.</summary>
    public void NotifyDropTargets()
    {
        if (waitsForFace) Drop();
    }

    void Drop()
    {
        waitsForFace = DraggedCard == null;
        if (DraggedCard is not { } card) return;
        if (targets.Contains(entered)) entered!.onDropped.Invoke(card);
        else dropInvalid(card);
    }

    /// <summary>Takes the card from the finger, which may still be down. It is up to the caller where the card goes.</summary>
    public void Cancel()
    {
        LetGo();
        Leave();
    }

    /// <summary>The card has arrived; it may be dragged again.</summary>
    public void Reset()
    {
        LetGo();
        IsActive = waitsForFace = false;
    }

    /// <summary>Forgets the card and all areas, until it is enabled again.</summary>
    public void Clear()
    {
        Reset();
        (targets, observers, dragged, entered) = ([], [], null, null);
    }

    void Follow(PointerEvent touch) => dragged!.Object.WorldPosition = touch.Position + grip;

    void LetGo()
    {
        if (!IsDragging) return;
        IsDragging = dragged!.Object.IsHeld = false;
        foreach (var target in targets) target.onDragging.Invoke(false);
    }
}
