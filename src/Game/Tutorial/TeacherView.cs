namespace GinRummy.Game;

/// <summary>
/// What is shown on top of the table in the first game: the teacher's words, and labels for the parts of the player's hand.
/// </summary>
sealed class TeacherView
{
    public readonly TeacherWords words;
    public readonly HandBanner deadwoodBanner, meldBanner;
    public readonly DeadwoodCounter deadwoodCounter;

    public TeacherView(SceneObject canvas, GameViewInterface table)
    {
        words = new(canvas, table.words, 204);
        // The menu button is above the cover, so that the player can always leave.
        table.settingsButton.Object.Lift = 1;
        // Whoever doesn't read would click the open card, which is bright, when the teacher means "Pass".
        var buttons = canvas.Child("Player buttons")!;
        canvas.Stage.Tweens.Value(0, MathF.Tau, 1.2f, t =>
        {
            if (table.playerButton != null) buttons.Scale = new(1 + 0.06f * MathF.Sin(t));
        }, buttons).Ease(Easing.Linear).Repeat();

        deadwoodBanner = canvas.Add<HandBanner>("Deadwood banner").Write("tutorial.deadwood", Tone.Alert);
        meldBanner = canvas.Add<HandBanner>("Meld banner").Write("tutorial.meld", Tone.Go);
        deadwoodCounter = canvas.Add<DeadwoodCounter>("Deadwood counter").Hidden();
    }
}
