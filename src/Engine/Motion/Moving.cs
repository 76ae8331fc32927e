using System.Numerics;

namespace GinRummy.Engine;

/// <summary>The methods with which a screen moves its objects and components.</summary>
/// <example><code>
/// card.MoveTo(pile.WorldPosition, 0.3f).Ease(Easing.OutCubic).Then(pile.Refresh);
/// await banner.FadeTo(0, 0.2f);
/// </code></example>
public static class Moving
{
    /// <summary>To a point on the stage, wherever the object is in the tree.</summary>
    public static Tween MoveTo(this IPlaced it, Vector2 point, float seconds) => Start(it, Channel.World, point, seconds);
    public static Tween MoveXTo(this IPlaced it, float x, float seconds) => Start(it, Channel.WorldX, new(x, 0), seconds);

    /// <summary>To another object, even if that one moves in the meantime.</summary>
    public static Tween FlyTo(this IPlaced it, IPlaced target, float seconds) =>
        it.Object.Stage.Tweens.Move(it.Object, Channel.World, target.Object.WorldPosition, seconds, target.Object);

    /// <summary>To a point in the parent's space.</summary>
    public static Tween SlideTo(this IPlaced it, Vector2 point, float seconds) => Start(it, Channel.Local, point, seconds);
    public static Tween SlideXTo(this IPlaced it, float x, float seconds) => Start(it, Channel.LocalX, new(x, 0), seconds);
    public static Tween SlideYTo(this IPlaced it, float y, float seconds) => Start(it, Channel.LocalY, new(y, 0), seconds);

    public static Tween ScaleTo(this IPlaced it, float scale, float seconds) => it.ScaleTo(new Vector2(scale), seconds);
    public static Tween ScaleTo(this IPlaced it, Vector2 scale, float seconds) => Start(it, Channel.Scale, scale, seconds);

    /// <summary>To an angle in degrees within the parent, through all angles in between rather than the short way round.</summary>
    public static Tween TurnTo(this IPlaced it, float degrees, float seconds) => Start(it, Channel.Rotation, new(degrees, 0), seconds);

    public static Tween FadeTo(this IPlaced it, float opacity, float seconds) => Start(it, Channel.Opacity, new(opacity, 0), seconds);

    /// <summary>Calls back after some time, unless the object leaves the stage before that.</summary>
    public static Tween After(this IPlaced it, float seconds, Action action) => it.Object.Stage.Tweens.Call(seconds, action, it);

    /// <summary>Stops the object's movements where they are, and cancels its delayed calls.</summary>
    public static void StopTweens(this IPlaced it) => it.Object.Stage.Tweens.Cancel(it);

    static Tween Start(IPlaced it, Channel channel, Vector2 to, float seconds) =>
        it.Object.Stage.Tweens.Move(it.Object, channel, to, seconds);
}
