using System.Numerics;

namespace GinRummy.Game;

static class Flight
{
    const float Burst = 0.28f, Way = 0.42f, Gap = 0.05f, Size = 36;

    /// <summary>
    /// Makes a handful of things fly from where they were won to where they belong, such as coins to the player's counter. Completes when
    /// the first one lands; the others follow right after it.
    /// </summary>
    /// <param name="sound">What they sound like when they land. Without it, they slip in quietly.</param>
    public static Task Fly(this IPlaced from, IPlaced to, string picture, int count = 8, string? sound = null)
    {
        // A present may turn out to be empty.
        if (count <= 0) return Task.CompletedTask;
        var (start, view, flights) = (from.Object.WorldBounds.Center, from.Object.Stage.View, new Task[count]);
        for (var i = 0; i < count; i++)
        {
            var item = from.Object.Scene.Canvas.AddPicture(picture, Size);
            item.Object.Lift = 400;
            item.Object.WorldPosition = start;
            item.Object.Scale = Vector2.Zero;
            // They spread evenly, in a circle that isn't quite round, but not beyond the edge of the window.
            var (sin, cos) = MathF.SinCos(MathF.Tau * i / count + 0.5f);
            var aside = start + new Vector2(cos, sin) * (38 + i * 7 % 4 * 9);
            aside.X = Math.Clamp(aside.X, view.Left + Size / 2, view.Right - Size / 2);
            item.ScaleTo(1, Burst).Ease(Easing.OutBack);
            item.MoveTo(aside, Burst).Ease(Easing.OutCubic);
            flights[i] = item.FlyTo(to, Way).After(Burst + i * Gap).Ease(Easing.InCubic).Then(() =>
            {
                item.Object.Destroy();
                if (sound == null) return;
                to.PlaySound(sound);
                to.Object.Scale = new(1.12f);
                to.ScaleTo(1, 0.15f);
            }).Task;
        }
        return Task.WhenAny(flights);
    }
}
