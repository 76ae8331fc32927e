namespace GinRummy.Server;

/// <summary>
/// The parts of the document that belong to features which this server doesn't have yet. They say "nothing there" in the way that
/// the client understands. A feature that comes takes its part away from here; in the end this file is deleted.
/// </summary>
partial class Me
{
    public object SpecialEventsWinStreak => new { Events = Nothing };

    static readonly object[] Nothing = [];
}
