namespace GinRummy.Game;

enum SwipeDirection { Left, Right }

/// <summary>Tells when the player swipes over its object to leaf through pages, also over buttons and lists on it.</summary>
sealed class SwipeReceiverComponent : Component, IPointerTarget
{
    public Signal<SwipeDirection> onSwipe { get; } = new();

    public bool Wants(PointerEventKind kind) => kind is PointerEventKind.BeginDrag or PointerEventKind.Drag or PointerEventKind.EndDrag;

    public void On(PointerEvent touch)
    {
        var way = touch.Position - touch.PressPosition;
        if (touch is { Kind: PointerEventKind.EndDrag, IsCancelled: false } && SwipeHelper.IsValid(way, Stage.RealTime - touch.PressTime))
            onSwipe.Invoke(way.X < 0 ? SwipeDirection.Left : SwipeDirection.Right);
    }
}
