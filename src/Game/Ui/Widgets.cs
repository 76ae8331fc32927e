using SkiaSharp;

namespace GinRummy.Game;

/// <summary>
/// The words in which screens are written: each adds one of the game's widgets. They take the key of a text, and show what is no key
/// as it stands.
/// </summary>
static class Widgets
{
    /// <summary>A button whose face sinks when it is held.</summary>
    public static Button AddButton(this SceneObject parent, string text, ButtonKind? kind = null)
    {
        var (face, foot) = kind ?? ButtonKind.Go;
        var button = parent.Add<Button>(text == "" ? "Button" : text).Size(200, 60);
        button.Object.Add<Image>("Foot").Show(foot).Fill(0, 5, 0, 0);
        button.Face = button.Object.Add<Image>("Face").Show(face).Fill(0, 0, 0, 5).Object;
        button.Face.AddText(text, Look.OnButton).Fill(12, 6, 12, 6).Fit = new(Shrinks: 0.4f);
        button.InteractableChanged.AddListener(answers =>
        {
            foreach (var image in button.Object.All<Image>()) image.Grey = answers ? 0 : 1;
        });
        return button;
    }

    public static Button SetText(this Button button, string text)
    {
        button.Object.Named("Text")!.Get<Label>()!.Write(text).Localize(text);
        return button;
    }

    public static Label AddText(this SceneObject parent, string text = "", TextStyle? style = null, Corner? alignment = null) =>
        parent.Add<Label>("Text").Write(text, style ?? Look.Body, alignment).Localize(text);

    /// <summary>The panel of a popup in front of the darkened screen. It springs up when it is shown.</summary>
    public static SceneObject AddDialog(this SceneObject canvas, float width, float height)
    {
        var veil = canvas.Add<Shade>("Veil");
        veil.Colour = new SKColor(4, 8, 20, 140);
        veil.Object.Attach<WholeWindow>();
        veil.Object.Attach<TouchBlocker>();
        var panel = canvas.Add<Image>("Panel").Show(Look.Dialog).Size(width, height).Object;
        panel.Attach<SpringsUp>();
        return panel;
    }

    public static Label AddTitle(this SceneObject panel, string text)
    {
        var title = panel.Add<Label>("Title").Write(text, Look.Title).Localize(text).Along(Edge.Top, 48, 28, margin: 56);
        title.Fit = new(SingleLine: true, Shrinks: 0.5f);
        return title;
    }

    /// <summary>The text between a dialog's title and its buttons.</summary>
    public static Label AddBody(this SceneObject panel, string text) =>
        panel.Add<Label>("Body").Write(text, Look.Body).Localize(text).Fill(32, 84, 32, 108);

    /// <summary>The cross in a dialog's corner.</summary>
    public static Button AddCloseButton(this SceneObject panel)
    {
        var button = panel.Add<Button>("Close").Size(48, 48).At(Corner.TopRight, -8, -8);
        button.Face = button.Object.Add<Image>("Cross").Show(cross).Size(18, 18).Object;
        return button;
    }

    /// <summary>A picture of the assets folder.</summary>
    public static Image AddPicture(this SceneObject parent, string name, float width, float height = 0) =>
        parent.Add<Image>(name).Show(name).Size(width, height > 0 ? height : width);

    public static Image AddPanel(this SceneObject parent, string name = "Panel") => parent.Add<Image>(name).Show(Look.Panel);

    /// <summary>A small button that is only a picture, such as for settings or help.</summary>
    public static Button AddIconButton(this SceneObject parent, string picture)
    {
        var button = parent.Add<Button>(picture).Size(52, 52);
        button.Face = button.Object.Add<Image>("Face").Show(Look.Panel).Fill().Object;
        button.Face.AddPicture(picture, 28);
        return button;
    }

    public static Tabs<T> AddTabs<T>(this SceneObject parent) => parent.Add<Tabs<T>>("Tabs").Size(400, 48);

    public static SliderView AddSwitch(this SceneObject parent, string name = "Switch") => parent.Add<SliderView>(name).Size(60, 34);

    public static Slider AddSlider(this SceneObject parent, string name = "Slider") => parent.Add<Slider>(name).Size(240, 34);

    public static ProgressBar AddProgressBar(this SceneObject parent, Tone? tone = null)
    {
        var bar = parent.Add<ProgressBar>("Progress").Size(240, 18);
        bar.Tone = tone ?? Tone.Go;
        return bar;
    }

    /// <summary>Turns for as long as it is shown.</summary>
    public static Spinner AddSpinner(this SceneObject parent) => parent.Add<Spinner>("Spinner").Size(48, 48);

    /// <summary>News on the upper right corner of something.</summary>
    public static Badge AddBadge(this SceneObject parent) => parent.Add<Badge>("Badge").At(Corner.TopRight, 6, 6);

    /// <summary>A pill with a picture and an amount.</summary>
    public static Counter AddCounter(this SceneObject parent, string picture)
    {
        var counter = parent.Add<Counter>(picture);
        counter.Icon.Show(picture);
        return counter;
    }

    static readonly Picture cross = Picture.Paint(18, 18, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 3, StrokeCap = SKStrokeCap.Round, Color = Look.Quiet };
        canvas.DrawLine(2, 2, 16, 16, paint);
        canvas.DrawLine(16, 2, 2, 16, paint);
    });
}

/// <summary>Lets its object spring up when it appears.</summary>
sealed class SpringsUp : Component
{
    protected override void OnEnabled()
    {
        (Object.Opacity, Object.Scale) = (0, new(0.9f));
        this.FadeTo(1, 0.15f);
        this.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
    }
}
