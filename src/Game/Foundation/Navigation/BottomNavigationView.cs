using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The bar at the foot of a screen, with an item for each destination.</summary>
sealed class BottomNavigationView : Component
{
    public const float Height = 110;

    SceneObject container = null!;

    /// <summary>Raised with the key of the item that was tapped.</summary>
    public Signal<string> ItemClicked { get; } = new();

    protected override void Created()
    {
        Object.AddBar(Edge.Bottom, Height);
        Object.Parent?.Get<SceneFader>()?.Bars.Add(Object);
        container = Object.Add("Items").Along(Edge.Bottom, Height);
        container.Attach(new Line { Direction = Axis.Horizontal, Alignment = Corner.Center });
    }

    /// <summary>While it rests, it is dimmed, and nothing on it can be tapped.</summary>
    public bool IsResting
    {
        set
        {
            container.Interactable = !value;
            container.FadeTo(value ? 0.4f : 1, 0.2f);
        }
    }

    /// <summary>The object of an item, as a target for things that fly there.</summary>
    public SceneObject? Find(string key) => container.Child(key);

    /// <summary>Adds an item for a destination, whose picture is called "Icon_" and its key.</summary>
    public BottomNavigationItemView Add(string key)
    {
        var item = container.Add<BottomNavigationItemView>(key);
        // The next screen has the same item in the same place.
        item.Object.Meaning = item.Object.Path;
        item.SetType(key);
        item.Clicked.AddListener(() => ItemClicked.Invoke(key));
        return item;
    }
}

static class BottomNavigationWidgets
{
    /// <summary>
    /// In some popups, the bar is only there for what flies to it. Nothing on it can be tapped, since whoever left would miss the rest.
    /// </summary>
    public static void RestBottomBar(this Scene scene, bool rests = true) => scene.Find<BottomNavigationView>()?.IsResting = rests;
}

/// <summary>A picture and a name, lit up while the player is there, and a badge for news.</summary>
sealed class BottomNavigationItemView : Component, ISized
{
    static readonly SKColor Quiet = SKColor.Parse("#6D82A8"), QuietName = SKColor.Parse("#8FA3C7"), Lit = SKColor.Parse("#F3C65A");
    static readonly Picture LitPanel = Shapes.Panel(20, SKColor.Parse("#22365E"));
    static readonly TextStyle Name = new(16, 500) { Colour = QuietName }, LitName = new(16, 700);

    Button button = null!;
    Image highlight = null!, icon = null!;
    Label nameText = null!;
    Badge badge = null!;

    public Signal Clicked => button.Clicked;

    protected override void Created()
    {
        button = Object.Attach<Button>().WithFeedback();
        Object.Add<GroundLight>("Ground").Fill(0, 4, 0, 12);
        highlight = Object.Add<Image>("Highlight").Show(LitPanel).Fill(2, 8, 2, 16);
        highlight.Object.Opacity = 0;
        icon = Object.Add<Image>("Icon").Size(28, 28).At(0, 15);
        icon.Tint = Quiet;
        nameText = Object.Add<Label>("Name").Write("", Name).Along(Edge.Bottom, 20, 25, margin: 2);
        nameText.Fit = new(SingleLine: true, Shrinks: true);
        badge = Object.AddBadge().At(20, 30);
    }

    /// <summary>Five items fill the bar; more than that move closer together.</summary>
    public Wish Measure(Axis axis) =>
        axis == Axis.Horizontal ? new(60, 108) : new(BottomNavigationView.Height, BottomNavigationView.Height);

    public void SetType(string key)
    {
        icon.Show("Icon_" + key);
        nameText.SetText("bottom_navigation_" + key);
    }

    /// <param name="atOnce">Whether it is lit without an animation, because it was lit on the screen before.</param>
    public void Light(bool isOn, bool atOnce = false)
    {
        highlight.FadeTo(isOn ? 1 : 0, atOnce ? 0 : 0.15f);
        icon.ScaleTo(isOn ? 1.2f : 1, atOnce ? 0 : 0.2f).Ease(Easing.OutBack);
        icon.Tint = isOn ? Lit : Quiet;
        nameText.Style = isOn ? LitName : Name;
    }

    public void SetInteractable(bool flag) => (button.Interactable, Object.Opacity) = (flag, flag ? 1 : 0.4f);

    /// <summary>Shows the badge; "0" hides it.</summary>
    public void ShowCounter(string? text) => badge.Show(text);

    public void HideCounter() => badge.Show("");
}
