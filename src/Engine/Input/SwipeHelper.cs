using System.Numerics;

namespace GinRummy.Engine;

/// <summary>Tells a sideways swipe from any other drag. Testers may try other limits while the game runs.</summary>
public static class SwipeHelper
{
    public static float XAxisThreshold { get; set; } = 50;
    public static float YAxisThreshold { get; set; } = 150;

    /// <summary>In seconds.</summary>
    public static float TimeThreshold { get; set; } = 0.5f;

    public static bool IsValid(Vector2 way) => Math.Abs(way.X) > XAxisThreshold && Math.Abs(way.Y) < YAxisThreshold;
    public static bool IsValid(Vector2 way, double seconds) => seconds <= TimeThreshold && IsValid(way);
}
