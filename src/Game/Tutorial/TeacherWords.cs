namespace GinRummy.Game;

/// <summary>What Leo, the teacher, says at the table.</summary>
sealed class TeacherWords
{
    /// <summary>The seconds in which another tap is ignored, because nobody can have read the next words yet.</summary>
    const float Breath = 0.8f;

    static readonly (float Width, float Height) Size = (500, 104);

    readonly SceneObject panel;
    readonly Label text;
    readonly Button next;
    float fadeOut;

    /// <param name="canvas">Covered as long as there is only something to read.</param>
    /// <param name="place">The layer on which the words lie.</param>
    /// <param name="y">Their height on the table.</param>
    public TeacherWords(SceneObject canvas, SceneObject place, float y)
    {
        panel = place.Add<Image>("Teacher").Show(Look.Menu).Size(Size.Width, Size.Height).At(0, y).Object;
        panel.Touchable = panel.Active = false;
        panel.AddPicture("AvatarBellhop", 68).At(Corner.Left, 16);
        text = panel.AddText("", Look.OnTab with { LineHeight = 1.25f }, Corner.Left).Fill(98, 12, 18, 12);
        text.Fit = new(Shrinks: true);

        screenBlocker = canvas.Add<Button>("Go on").Hidden();
        screenBlocker.Object.Attach<WholeWindow>();
        screenBlocker.Object.Meaning = SceneObject.GoOn;
        next = screenBlocker.Object.AddGoOn().At(Size.Width / 2 - 66, y - Size.Height / 2).OnClick(screenBlocker.Clicked.Invoke);
    }

    /// <summary>Covers the table while there is only something to read. A tap anywhere continues.</summary>
    public readonly Button screenBlocker;

    /// <param name="key">The key of the text; null if the teacher says nothing.</param>
    /// <param name="waits">Whether the teacher waits for a tap.</param>
    /// <param name="fade">The seconds in which the last words fade out. 0: as long as before.</param>
    /// <param name="isBusy">Whether there is something to watch first. Then a tap counts after <see cref="OfferToGoOn"/>.</param>
    public void Show(string? key, bool waits, float fade = 0, bool isBusy = false)
    {
        if (fade > 0) fadeOut = fade;
        screenBlocker.Hidden(!waits).Interactable = false;
        next.Hidden();
        if (waits && !isBusy) screenBlocker.After(Breath, OfferToGoOn);
        panel.StopTweens();
        if (key == null) panel.FadeTo(0, 0.15f).Then(() => panel.Active = false);
        else if (fadeOut > 0 && panel.Active) panel.FadeTo(0, fadeOut).Then(() => Write(key, waits));
        else Write(key, waits);
    }

    /// <summary>Does what a tap does.</summary>
    public void GoOn()
    {
        if (screenBlocker.Interactable) screenBlocker.Clicked.Invoke();
    }

    public void OfferToGoOn()
    {
        screenBlocker.Interactable = true;
        next.Hidden(false);
    }

    void Write(string key, bool waits)
    {
        text.SetText(key);
        text.Fill(98, 10, 18, waits ? 26 : 10);
        (panel.Opacity, panel.Scale) = (0, new(0.96f));
        panel.Hidden(false).FadeTo(1, 0.2f);
        panel.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
    }
}
