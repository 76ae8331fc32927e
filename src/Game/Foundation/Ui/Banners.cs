namespace GinRummy.Game;

/// <summary>
/// Shows news one after the other, in front of everything else. A feature adds its banner once, fills it, and shows it whenever it has
/// news. The screen says where, with a <see cref="BannerPlace"/>, and whether news has to wait, with a <see cref="BannerPause"/>.
/// </summary>
/// <example><code>
/// banner = banners.Add("Invitation", 120);
/// banner.Panel.AddText("Marta wants to play");
/// await banner.Show();
/// </code></example>
sealed class Banners(Stage stage, Container game)
{
    public const float Width = 508;

    SceneObject? place;

    public Banner Add(string name, float height) => (place ??= Build()).Add(name).Attach(new Banner(height));

    /// <summary>Moves the banners to their place on the screen or popup that is in front now.</summary>
    public static void Place(Stage stage) =>
        stage.Overlay.Canvas.Child("Banners")?.At(Corner.Top, 0, -(stage.Scenes.Last.Find<BannerPlace>()?.Distance ?? 0));

    SceneObject Build()
    {
        var banners = stage.Overlay.Canvas.Add("Banners").Size(Width, 0);
        Place(stage);
        // Texts and countdowns that are added later find their services here.
        banners.Attach<Context>().Use(game, waits: true);
        return banners;
    }
}

/// <summary>Where banners cover the least on a screen or popup. Without it, they are shown at the upper edge.</summary>
/// <param name="distance">From the upper edge.</param>
sealed class BannerPlace(float distance) : Component
{
    public float Distance => distance;

    /// <summary>Banners that are already there move, too, also when a popup opens or closes.</summary>
    protected override void OnEnabled() => Banners.Place(Stage);

    protected override void OnDisabled() => Banners.Place(Stage);
}

/// <summary>
/// While a screen has this component, no banner is shown, so that nothing covers a moment that the player shouldn't miss. Visible banners
/// are hidden, and come back afterwards if their time isn't up.
/// </summary>
sealed class BannerPause : Component
{
    protected override void OnEnabled() => Show(false);

    protected override void OnDisabled()
    {
        // The next screen may have begun with another pause.
        var others = Stage.Scenes.Loaded.SelectMany(scene => scene.Roots).SelectMany(root => root.All<BannerPause>(inactiveToo: false));
        if (!others.Any(pause => pause.IsRunning)) Show(true);
    }

    void Show(bool isShown)
    {
        if (Stage.Overlay.Canvas.Child("Banners") is not { } banners) return;
        banners.Touchable = isShown;
        banners.FadeTo(isShown ? 1 : 0, 0.15f);
    }
}

/// <summary>While a screen has this component, invitations to a match wait, so that they call nobody away from something else.</summary>
sealed class InvitationPause : Component;

/// <summary>
/// A banner that slides down, and later goes up again. While it is visible, it blocks touches on what is below it.
/// </summary>
sealed class Banner(float height) : Component
{
    const float Margin = 10, Seconds = 0.25f;

    /// <summary>How far the banner has come down.</summary>
    float way;

    int slides;

    public SceneObject Panel { get; private set; } = null!;

    public bool IsShown { get; private set; }

    protected override void Created()
    {
        Object.Size(Banners.Width, height).At(Corner.Top, 0, height);
        Panel = Object.Add<Image>("Panel").Show(Look.Menu).Fill().Object;
        Panel.Attach<TouchBlocker>();
        Object.Active = false;
    }

    /// <summary>Completes when the banner is in place.</summary>
    public async Task Show()
    {
        for (var mine = ++slides; MustWait;)
        {
            await Stage.Delay(0.3f);
            if (mine != slides) return;
        }
        IsShown = Object.Active = Panel.Interactable = true;
        Panel.IgnoreTaps();
        await Slide(height + Margin, Easing.OutCubic);
    }

    /// <summary>Whether it can't be shown yet, because of a <see cref="BannerPause"/> or another banner.</summary>
    public bool MustWait =>
        Stage.Scenes.Find<BannerPause>() != null || Object.Parent!.Children.Any(other => other != Object && other.Active);

    /// <summary>Completes when the banner is gone. Its buttons stop responding right away.</summary>
    public async Task Hide()
    {
        IsShown = Panel.Interactable = false;
        await Slide(0, Easing.InCubic);
        if (!IsShown) Object.Active = false;
    }

    /// <summary>
    /// Moves the banner up or down. If another slide begins before this one has ended, it continues from wherever the banner is.
    /// </summary>
    Task Slide(float to, Func<float, float> easing)
    {
        var mine = ++slides;
        return Stage.Tweens.Value(way, to, Seconds, now =>
        {
            if (mine == slides) (way, Object.Position, Object.Opacity) = (now, new(0, height - now), now / (height + Margin));
        }, this).Ease(easing).Task;
    }
}
