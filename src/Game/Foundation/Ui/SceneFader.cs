using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Covers its scene until it is faded in, and again when it leaves.</summary>
sealed class SceneFader : Component
{
    const float Seconds = 0.2f;

    /// <summary>Whoever has clicked is waiting for the next scene, and nobody looks at this one any more.</summary>
    const float SecondsToLeave = 0.12f;

    /// <summary>
    /// Between bars that stay, a page only grows dim to make room for the next one. So there is always something to see there, however long
    /// that takes to come.
    /// </summary>
    const float SecondsToDim = 0.1f, Dim = 0.8f;

    const int FramesToFillBars = 2;

    Shade shade = null!;
    bool hasKeptBars;

    /// <summary>
    /// Whether the scene ends with the same picture that the next one begins with. If so, it isn't covered, and the next one fades in over
    /// it.
    /// </summary>
    public bool LeadsOver { get; set; }

    /// <summary>The bars at the top and bottom of the screen.</summary>
    public List<SceneObject> Bars { get; } = [];

    protected override void Created()
    {
        shade = Object.Add<Shade>("Fader");
        shade.Colour = new SKColor(0x0C, 0x15, 0x29);
        shade.Object.Attach<WholeWindow>();
        shade.Object.Lift = 1000;
        // The first scene of all takes over from a picture that looks the same.
        if (Stage.Scenes.Last == Stage.Ground) shade.Object.Opacity = 0;
    }

    /// <param name="keepsBars">Only what lies between the bars fades, because the other scene has the same ones.</param>
    public async Task Fade(bool fadeIn, bool keepsBars = false)
    {
        hasKeptBars = keepsBars;
        shade.StopTweens();
        foreach (var bar in Bars) bar.Lift = keepsBars ? shade.Object.Lift + 1 : 0;
        shade.Object.Active = true;
        // The new scene responds to touches right away, the old one no longer does.
        shade.TakesTouches = !fadeIn;
        if (LeadsOver) return;
        // News fades with the scene, and comes back at its place on the next one.
        if (!fadeIn && !keepsBars) Object.Attach<BannerPause>();
        var (darkness, seconds) = fadeIn ? (0, Seconds) : keepsBars ? (Dim, SecondsToDim) : (1, SecondsToLeave);
        await shade.FadeTo(darkness, seconds).Ease(fadeIn ? Easing.OutCubic : Easing.InCubic);
        if (fadeIn) Uncover();
    }

    /// <summary>
    /// Shows the whole scene at once, unless it is leaving. A popup has a still picture of it in the background, which would otherwise stay
    /// dark.
    /// </summary>
    public void Uncover()
    {
        if (Object.IsLeft) return;
        shade.StopTweens();
        Object.Opacity = 1;
        shade.Hidden().Object.Opacity = 0;
        foreach (var bar in Bars) bar.Lift = 0;
    }

    /// <summary>Brings the scene up in the way in which the former one has gone. Completes when that one can't be seen any more.</summary>
    public Task Follow(SceneFader? former)
    {
        if (former is { LeadsOver: true }) return ComeUp();
        if (former is { hasKeptBars: true }) return TakeOver();
        Fade(fadeIn: true).Forget();
        return Task.CompletedTask;
    }

    /// <summary>Fades the scene in after one with the same bars. Those stay in sight until this scene has filled its own.</summary>
    async Task TakeOver()
    {
        Object.Opacity = 0;
        for (var frame = 0; frame < FramesToFillBars; frame++) await Stage.NextFrame();
        Object.Opacity = 1;
        // A popup may have opened already, or the player has moved on.
        if (!shade.Object.Active) return;
        shade.Object.Opacity = Dim;
        if (!Object.IsLeft) Fade(fadeIn: true, keepsBars: true).Forget();
    }

    /// <summary>Replaces the normal fade after a scene that ends with the same picture.</summary>
    async Task ComeUp()
    {
        // The background comes last. If it were half transparent, it would dim the things that are in the same place in both scenes.
        var ground = Object.Children.First(child => child != shade.Object);
        shade.Hidden();
        shade.Object.Opacity = Object.Opacity = ground.Opacity = 0;
        await Object.FadeTo(1, Seconds);
        await ground.FadeTo(1, Seconds);
    }
}
