namespace GinRummy.Game;

static class ClubsClock
{
    /// <summary>A countdown for something about clubs. When it has run out, the clubs are reloaded.</summary>
    public static Countdown AddClubsClock(this SceneObject parent, ClubsService clubs)
    {
        var clock = parent.AddCountdown();
        clock.RanOut.AddListener(() => clock.After(1, () => clubs.Refresh().Forget()));
        return clock;
    }
}
