namespace GinRummy.Game;

static class ClubsClock
{
    /// <summary>A countdown for something about clubs. When it has run out, the clubs are reloaded.</summary>
    /// <param name="text">The key of the text that shows the time.</param>
    public static Countdown AddClubsClock(this SceneObject parent, ClubsService clubs, string text)
    {
        var clock = parent.AddCountdown(text);
        clock.RanOut.AddListener(() => clock.After(1, () => clubs.Refresh().Forget()));
        return clock;
    }
}
