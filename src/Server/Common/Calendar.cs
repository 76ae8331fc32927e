using System.Text.Json;

namespace GinRummy.Server;

/// <summary>How everything stood before the machine's clock jumped. Each feature keeps its own part in its own folder.</summary>
sealed partial class Evening
{
    /// <summary>By how many seconds the clock of that evening would now be ahead of the present one.</summary>
    public long Ahead { get; set; }

    /// <summary>On how many days the game has run since.</summary>
    public int Days { get; set; }

    public List<Player> Players { get; set; } = [];
}

sealed class Evenings
{
    public List<Evening> All { get; set; } = [];
}

partial class World
{
    public Calendar Calendar => field ??= new(this);
}

/// <summary>
/// A machine's clock may be wrong for some evenings, and nobody can tell which ones. So it is always believed, and nothing ends for good:
/// whenever it jumps, forward or back, we keep how everything stood. Then the players go on from the evening that is nearest, and get back
/// what they had for that day, week or season. After a holiday, which looks like a jump too, that is simply the last one.
/// </summary>
sealed class Calendar(World world) : Feature
{
    const int Minute = 60, Hour = 60 * Minute;

    /// <summary>
    /// Smaller jumps, in seconds, are ordinary: people come every day, and a clock that is set for another time zone is up to 14 hours off.
    /// </summary>
    const int Pause = 36 * Hour, Journey = -15 * Hour;

    /// <summary>An evening is forgotten when the game has run on so many days since.</summary>
    const int Kept = 7;

    /// <summary>More than anybody needs. But programs can create players and turn the clock without end.</summary>
    const int MaxEvenings = 50, MaxPlayers = 20;

    Clock Clock => world.Records.The<Clock>();

    /// <summary>The game has never seen a right time: the clock's battery was empty at its first start.</summary>
    bool IsNew => Clock.Latest < world.Settings.Leagues.Begin.ToUnixTimeSeconds();

    List<Evening> Evenings => world.Records.The<Evenings>().All;

    public override void CatchUp() => Look();

    public override void CatchUp(Player player) => Look();

    public override void MatchFinished(FinishedMatch match) => Look();

    public override void Forget(Player player)
    {
        foreach (var evening in Evenings) evening.Players.RemoveAll(then => then.Id == player.Id);
    }

    void Look()
    {
        var (clock, now) = (Clock, world.Now);
        var jump = now - clock.Latest;
        if (Math.Abs(jump) < Minute) return;
        if (clock.Latest > 0)
        {
            if (clock.Latest / World.Day != world.Today) Evenings.RemoveAll(evening => ++evening.Days > Kept);
            if (jump is <= Journey or >= Pause) Jump(jump);
        }
        clock.Latest = now;
        world.NoteTime();
    }

    void Jump(long seconds)
    {
        Evening? last = null;
        try { Evenings.Add(last = Describe()); }
        catch (Exception error) { world.Journal.Error($"The evening can't be kept: {error}"); }
        if (Evenings.Count > MaxEvenings) Evenings.RemoveAt(0);
        foreach (var evening in Evenings) evening.Ahead -= seconds;
        // An evening that is still to come was wrong itself, unless it is a matter of hours.
        var nearest = Evenings.Where(evening => evening == last || evening.Ahead < World.Day).MinBy(Distance);
        if (last != null && (nearest != last || IsNew)) Return(Copy(nearest!));
        // What the clients know is over, or still to come.
        world.Pushes.Announce("clock_changed");
    }

    /// <summary>
    /// How many days the players would miss. If the evening is still to come, they would have to wait for it, and what it ended too soon
    /// would be lost, which is worse.
    /// </summary>
    static double Distance(Evening evening) =>
        (double)evening.Ahead / World.Day * (evening.Ahead > 0 ? 2 : -1) + evening.Days / 2.0;

    /// <summary>Of a crowd, those count who have played most, and then those who came first.</summary>
    Evening Describe()
    {
        var players = world.Players.All.Where(player => player is { Computer: null, IsGone: false })
            .OrderByDescending(player => player.MatchesPlayed).ThenBy(player => player.Id).Take(MaxPlayers);
        var evening = new Evening { Players = [.. players] };
        Ask(feature => feature.Keep(evening));
        return Copy(evening);
    }

    static Evening Copy(Evening evening) => JsonSerializer.SerializeToElement(evening, Json.Stored).Deserialize<Evening>(Json.Stored)!;

    void Return(Evening evening)
    {
        foreach (var then in evening.Players)
            if (world.Players.Find(then.Id) is { IsGone: false } player) Ask(feature => feature.GoOn(player, then));
        Ask(feature => feature.GoOn(evening));
    }

    /// <summary>
    /// A feature that fails is left out. Otherwise the evening would be lost for all of them, since what is over ends right after this.
    /// </summary>
    void Ask(Action<Feature> act)
    {
        foreach (var feature in world.Features)
            try { act(feature); }
            catch (Exception error) { world.Journal.Error($"{feature.GetType().Name} can't go on: {error}"); }
    }

    /// <summary>
    /// Until when players have something that they had until then, and have extended since: what they add while the clock is wrong lasts as
    /// long as it should.
    /// </summary>
    public long Extend(long then, long until)
    {
        if (IsNew) then = 0;
        var added = until - Math.Max(then, Clock.Latest);
        return added > 0 ? Math.Max(then, world.Now) + added : then;
    }
}
