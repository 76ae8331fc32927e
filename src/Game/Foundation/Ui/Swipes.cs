namespace GinRummy.Game;

enum SwipeDirection { Left, Right }

/// <summary>Reports when the player swipes over its object to turn pages, even if the swipe is over buttons and lists.</summary>
sealed class SwipeReceiverComponent : Component, IPointerTarget
{
    double start;

    public Signal<SwipeDirection> onSwipe { get; } = new();

    public bool Wants(PointerEventKind kind) => kind is PointerEventKind.BeginDrag or PointerEventKind.Drag or PointerEventKind.EndDrag;

    public void On(PointerEvent touch)
    {
        // The finger may have rested there before it moved.
        if (touch.Kind == PointerEventKind.BeginDrag) start = Stage.RealTime;
        var way = touch.Position - touch.PressPosition;
        if (touch is { Kind: PointerEventKind.EndDrag, IsCancelled: false } && SwipeHelper.IsValid(way, Stage.RealTime - start))
            onSwipe.Invoke(way.X < 0 ? SwipeDirection.Left : SwipeDirection.Right);
    }
}
