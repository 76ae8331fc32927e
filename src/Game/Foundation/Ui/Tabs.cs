using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A row of tabs of equal width, one of which is lit.</summary>
/// <example><code>
/// modes = canvas.AddTabs&lt;GameVariant&gt;().Along(Edge.Top, 48, 100, margin: 20);
/// modes.Add("Classic", GameVariant.Classic);
/// modes.Add("Oklahoma", GameVariant.Oklahoma, picture: "IconTrophySmall");
/// modes.Selected.AddListener(presenter.ShowMode);
/// </code></example>
sealed class Tabs<T> : Component
{
    readonly List<(Toggle Toggle, Label Text, T Value)> tabs = [];
    Image light = null!;
    int lit = -1;

    /// <summary>Raised when another tab lights up, by a tap or from code.</summary>
    public Signal<T> Selected { get; } = new();

    /// <summary>
    /// Called when the player taps a tab that isn't lit. If it returns false, the tab isn't selected, but the owner may still do so later.
    /// </summary>
    public Func<T, bool>? MaySelect { get; set; }

    public Toggles<T> Toggles { get; } = new();

    protected override void Created()
    {
        Object.Attach<Image>().Show(Look.TabBar);
        light = Object.Add<Image>("Light").Show(Look.TabLight).Fill(4).Hidden();
    }

    /// <param name="picture">Shown above a smaller text. Such tabs need a height of 68.</param>
    public Toggle Add(string text, T value, string? picture = null)
    {
        var toggle = Object.Add<Toggle>(text).Fill();
        toggle.Object.Attach<GroundLight>();
        var label = toggle.Object.AddText(text, picture == null ? Look.OnTab : Look.UnderPicture);
        if (picture == null) label.Fill(10, 4, 10, 4);
        else
        {
            label.Along(Edge.Bottom, 18, 8, margin: 4);
            toggle.Object.AddPicture(picture, 30).At(Corner.Top, 0, -9);
        }
        label.Fit = new(SingleLine: true, Shrinks: true);
        label.Colour = Look.Quiet;
        tabs.Add((toggle, label, value));
        toggle.Changed.AddListener(isOn => label.Colour = isOn ? SKColors.White : Look.Quiet);
        toggle.Clicked.AddListener(() =>
        {
            this.PlaySound("tap");
            // Players may know what is behind the tab, and tap it at once.
            Stage.Pointer.Forget();
        });
        toggle.MayTurn = () => toggle.IsOn || MaySelect?.Invoke(value) != false;
        Toggles.AddToggle(toggle, Light, value);
        for (var i = 0; i < tabs.Count; i++) Place(tabs[i].Toggle.Object, i);
        if (lit >= 0) Place(light.Object, lit);
        return toggle;
    }

    /// <summary>Removes all tabs, so that others can be added.</summary>
    public void Clear()
    {
        foreach (var (toggle, _, _) in tabs)
        {
            Toggles.RemoveToggle(toggle);
            toggle.Object.Destroy();
        }
        tabs.Clear();
        lit = -1;
        light.Hidden();
    }

    /// <summary>Lights up the tab of a value.</summary>
    public Tabs<T> Select(T value)
    {
        Toggles.UpdateToggleStates(value);
        return this;
    }

    void Light(T value)
    {
        lit = tabs.FindIndex(tab => Equals(tab.Value, value));
        light.StopTweens();
        if (light.Object.Active) Stage.Tweens.Value(light.Object.AnchorMin.X * tabs.Count, lit, 0.2f, at => Place(light.Object, at), light)
            .Ease(Easing.OutCubic);
        else Place(light.Object, lit);
        light.Hidden(false);
        Selected.Invoke(value);
    }

    void Place(SceneObject node, float at) => (node.AnchorMin, node.AnchorMax) = (new(at / tabs.Count, 0), new((at + 1) / tabs.Count, 1));
}
