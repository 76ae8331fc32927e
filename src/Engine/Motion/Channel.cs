using System.Numerics;

namespace GinRummy.Engine;

/// <summary>A property of an object that tweens and clips can move. Single numbers are stored in the x of a vector.</summary>
sealed record Channel(Func<SceneObject, Vector2> Get, Action<SceneObject, Vector2> Set, Moved Part = Moved.Nothing)
{
    public static readonly Channel
        World = new(node => node.WorldPosition, (node, to) => node.WorldPosition = to, Moved.Place),
        WorldX =
            new(node => new(node.WorldPosition.X, 0), (node, to) => node.WorldPosition = node.WorldPosition with { X = to.X }, Moved.X),
        Local = new(node => node.LocalPosition, (node, to) => node.LocalPosition = to, Moved.Place),
        LocalX =
            new(node => new(node.LocalPosition.X, 0), (node, to) => node.LocalPosition = node.LocalPosition with { X = to.X }, Moved.X),
        LocalY =
            new(node => new(node.LocalPosition.Y, 0), (node, to) => node.LocalPosition = node.LocalPosition with { Y = to.X }, Moved.Y),
        Shift = new(node => node.Shift, (node, to) => node.Shift = to),
        Scale = new(node => node.Scale, (node, to) => node.Scale = to, Moved.Scale),
        Rotation = new(node => new(node.Rotation, 0), (node, to) => node.Rotation = to.X, Moved.Rotation),
        Opacity = new(node => new(node.Opacity, 0), (node, to) => node.Opacity = to.X, Moved.Opacity);
}

/// <summary>The parts of an object's placement, each of which only one tween can move at a time.</summary>
[Flags]
enum Moved { Nothing = 0, X = 1, Y = 2, Place = X | Y, Scale = 4, Rotation = 8, Opacity = 16 }
