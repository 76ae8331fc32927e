using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Covers its scene until it is faded in, and again when it leaves.</summary>
sealed class SceneFader : Component
{
    const float Seconds = 0.2f;

    Shade shade = null!;

    /// <summary>
    /// Whether the scene ends with the same picture that the next one begins with. If so, it isn't covered, and the next one fades in over
    /// it.
    /// </summary>
    public bool LeadsOver { get; set; }

    protected override void Created()
    {
        shade = Object.Add<Shade>("Fader");
        shade.Colour = new SKColor(0x0C, 0x15, 0x29);
        shade.Object.Attach<WholeWindow>();
        shade.Object.Lift = 1000;
        // The first scene of all takes over from a picture that looks the same.
        if (Stage.Scenes.Last == Stage.Ground) shade.Object.Opacity = 0;
    }

    public async Task Fade(bool fadeIn)
    {
        shade.StopTweens();
        shade.Object.Active = true;
        // The new scene responds to touches right away, the old one no longer does.
        shade.TakesTouches = !fadeIn;
        if (LeadsOver) return;
        await shade.FadeTo(fadeIn ? 0 : 1, Seconds).Ease(fadeIn ? Easing.OutCubic : Easing.InCubic);
        shade.Object.Active = !fadeIn;
    }

    /// <summary>Replaces the normal fade after a scene that ends with the same picture.</summary>
    public async Task ComeUp()
    {
        // The background comes last. If it were half transparent, it would dim the things that are in the same place in both scenes.
        var ground = Object.Children.First(child => child != shade.Object);
        (shade.Object.Active, Object.Opacity, ground.Opacity) = (false, 0, 0);
        await Object.FadeTo(1, Seconds);
        await ground.FadeTo(1, Seconds);
    }
}
