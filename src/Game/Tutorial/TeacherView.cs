namespace GinRummy.Game;

/// <summary>
/// What is shown on top of the table in the first game: the teacher's words, and labels for the parts of the player's hand.
/// </summary>
sealed class TeacherView
{
    /// <summary>The seconds in which another tap is ignored, because nobody can have read the next words yet.</summary>
    const float Breath = 0.4f;

    readonly SceneObject words;
    readonly Label text, next;
    float fadeOut;

    public TeacherView(SceneObject canvas, GameViewInterface table)
    {
        screenBlocker = canvas.Add<Button>("Go on").Hidden();
        screenBlocker.Object.Attach<WholeWindow>();
        screenBlocker.Object.Meaning = SceneObject.GoOn;
        // The menu button is above the cover, so that the player can always leave.
        table.settingsButton.Object.Lift = 1;

        deadwoodBanner = canvas.Add<HandBanner>("Deadwood banner").Write("tutorial.deadwood", Tone.Alert);
        meldBanner = canvas.Add<HandBanner>("Meld banner").Write("tutorial.meld", Tone.Go);
        deadwoodCounter = canvas.Add<DeadwoodCounter>("Deadwood counter").Hidden();

        words = table.words.Add<Image>("Teacher").Show(Look.Menu).Size(500, 104).At(0, 204).Object;
        (words.Touchable, words.Active) = (false, false);
        words.AddPicture("AvatarBellhop", 68).At(Corner.Left, 16);
        text = words.AddText("", Look.OnTab with { LineHeight = 1.25f }, Corner.Left).Fill(98, 12, 18, 12);
        text.Fit = new(Shrinks: true);
        next = words.AddText("lesson.next", Look.Note, Corner.Right).Along(Edge.Bottom, 18, 8, margin: 18);
    }

    /// <summary>Covers the table while there is only something to read. A tap continues.</summary>
    public readonly Button screenBlocker;

    public readonly HandBanner deadwoodBanner, meldBanner;
    public readonly DeadwoodCounter deadwoodCounter;

    /// <param name="key">The key of the text; null if the teacher says nothing.</param>
    /// <param name="waits">Whether the lesson waits for a tap.</param>
    /// <param name="fade">The seconds in which the last words fade out. 0: as long as before.</param>
    /// <param name="isBusy">Whether there is something to watch first. Then a tap counts after <see cref="OfferToGoOn"/>.</param>
    public void ShowWords(string? key, bool waits, float fade, bool isBusy)
    {
        if (fade > 0) fadeOut = fade;
        screenBlocker.Hidden(!waits).Interactable = false;
        if (!isBusy) screenBlocker.After(Breath, () => screenBlocker.Interactable = true);
        words.StopTweens();
        if (key == null) words.FadeTo(0, 0.15f).Then(() => words.Active = false);
        else if (fadeOut > 0 && words.Active) words.FadeTo(0, fadeOut).Then(() => Write(key, waits, isBusy));
        else Write(key, waits, isBusy);
    }

    public void OfferToGoOn()
    {
        screenBlocker.Interactable = true;
        next.Hidden(false);
    }

    void Write(string key, bool waits, bool isBusy)
    {
        text.SetText(key);
        text.Fill(98, 10, 18, waits ? 26 : 10);
        next.Hidden(!waits || isBusy);
        (words.Active, words.Opacity, words.Scale) = (true, 0, new(0.96f));
        words.FadeTo(1, 0.2f);
        words.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
    }
}
