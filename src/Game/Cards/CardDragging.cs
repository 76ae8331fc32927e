using System.Numerics;

namespace GinRummy.Game;

/// <summary>
/// A hand or a pile, as far as dragged cards are concerned. It is a target if the card may be dropped there. The place that the card comes
/// from is an observer, which is only told when the card enters and leaves.
/// </summary>
/// <param name="area">The area that the card has to overlap.</param>
sealed class DragArea(SceneObject area)
{
    /// <summary>Whether a card that may be dropped here is being dragged.</summary>
    public Signal<bool> Dragging { get; } = new();

    public Signal Entered { get; } = new();
    public Signal Left { get; } = new();
    public Signal Released { get; } = new();
    public Signal<Card> Dropped { get; } = new();

    public bool IsUnder(SceneObject card) => TransformUtils.Intersects(card, area);
}

/// <summary>
/// Moves the cards of one hand or pile with the pointer. A card is in one area at a time: it stays in the first that it reaches until it
/// has left that one. The area where it starts only counts when the card comes back.
/// </summary>
/// <param name="dropInvalid">Called when a card wasn't dropped on a target.</param>
/// <param name="started">Called when a drag begins. The card is null until the server has named it.</param>
sealed class CardDragHandler(Action<Card> dropInvalid, Action<Card?> started)
{
    readonly List<DragArea> underStart = [];
    DragArea[] targets = [], observers = [];
    DragArea? entered;
    CardView? dragged;
    Vector2 grip;
    bool waitsForFace;

    /// <summary>Whether a drag has begun and its result isn't settled yet, even if the finger is already up.</summary>
    public bool IsActive { get; private set; }

    /// <summary>Whether a finger is moving a card.</summary>
    public bool IsDragging { get; private set; }

    /// <summary>The card that is being dragged. Null until the server has named it.</summary>
    public Card? DraggedCard => dragged?.face;

    public void Enable(DragArea[] targets, DragArea[] observers) => (this.targets, this.observers) = (targets, observers);

    /// <param name="grip">From the finger to the card's middle.</param>
    public void OnStartDragging(CardView card, Vector2 grip, PointerEvent touch)
    {
        LetGo();
        this.grip = grip;
        IsActive = IsDragging = true;
        waitsForFace = false;
        dragged = card;
        entered = null;
        card.Object.IsHeld = true;
        Follow(touch);
        underStart.Clear();
        underStart.AddRange(observers.Where(IsOver));
        foreach (var target in targets) target.Dragging.Invoke(true);
        started(card.face);
    }

    public void OnDragging(PointerEvent touch)
    {
        if (!IsDragging) return;
        Follow(touch);
        if (entered != null && !IsOver(entered)) Leave();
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
            area.Entered.Invoke();
        }
    }

    void Leave()
    {
        var left = entered;
        entered = null;
        left?.Left.Invoke();
    }

    public void OnEndDragging(PointerEvent touch)
    {
        if (!IsDragging) return;
        Follow(touch);
        foreach (var observer in observers) observer.Released.Invoke();
        LetGo();
        if (touch.IsCancelled) Leave();
        Drop();
    }

    /// <summary>Completes the drop of a stock card that the server named after it was dropped.</summary>
    public void NotifyDropTargets()
    {
        if (waitsForFace) Drop();
    }

    void Drop()
    {
        waitsForFace = DraggedCard == null;
        if (DraggedCard is not { } card) return;
        if (targets.Contains(entered)) entered!.Dropped.Invoke(card);
        else dropInvalid(card);
    }

    /// <summary>Ends the drag, even if the finger is still down. The caller decides where the card goes.</summary>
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
        foreach (var target in targets) target.Dragging.Invoke(false);
    }
}
