namespace GinRummy.Gallery;

/// <summary>The widgets that the game's screens are made of, all at work.</summary>
static class KitPage
{
    public static void Build(SceneObject page)
    {
        var stage = page.Stage;
        var tabs = page.AddTabs<int>().Along(Edge.Top, 48, 24, margin: 20);
        var bar = page.AddProgressBar().Size(300, 20).At(Corner.Top, -90, -100).ShowPercentage();
        foreach (var (text, percent) in new[] { ("Empty", 0), ("Little", 2), ("Half", 50), ("Full", 100) }) tabs.Add(text, percent);
        tabs.Selected.AddListener(now => bar.GlideTo(now / 100f, 0.6f));
        tabs.Select(50);

        page.AddProgressBar(Tone.Gold).At(Corner.Top, -90, -136).SetProgress(0.3f);
        page.AddProgressBar(Tone.Gem).Size(300, 28).At(Corner.Top, -90, -166).SetProgress(0.7f).SetLabel("7 / 10");
        page.AddSpinner().At(Corner.Top, 200, -110);

        var slider = page.AddSlider().At(Corner.Top, -120, -216);
        var value = page.AddText("0").Size(60, 30).At(Corner.Top, 40, -218);
        slider.Changed.AddListener(now => value.Text = $"{now:0.00}");
        slider.Value = 0.4f;
        page.AddSwitch().At(Corner.Top, 110, -216);
        page.AddSwitch().At(Corner.Top, 190, -216).SetActive(true);

        var chips = page.AddCounter("ChipsSingle").At(Corner.Top, -160, -270).Show(12_500);
        chips.WithPlus(() => chips.CountTo(1_012_500));
        page.AddCounter("GemsSingle").At(Corner.Top, 10, -270).Show(120);
        var button = page.AddIconButton("Settings").At(Corner.Top, 160, -262);
        button.Object.AddBadge().Show(3);
    }
}
