using System.Text.Json;

namespace GinRummy.Server;

/// <summary>How everything stood before the machine's clock jumped. Each feature keeps its own part in its own folder.</summary>
sealed partial class Snapshot
{
    /// <summary>By how many seconds the clock of then would now be ahead of the present one.</summary>
    public long Ahead { get; set; }

    /// <summary>On how many days the game has run since.</summary>
    public int Days { get; set; }

    public List<Player> Players { get; set; } = [];
}

/// <summary>It is stored under this name.</summary>
sealed class Evenings
{
    public List<Snapshot> All { get; set; } = [];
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

    /// <summary>A snapshot is forgotten when the game has run on so many days since.</summary>
    const int Kept = 7;

    /// <summary>More than anybody needs. But programs can create players and turn the clock without end.</summary>
    const int MaxSnapshots = 50, MaxPlayers = 20;

    Clock Clock => world.Records.The<Clock>();

    /// <summary>The game has never seen a right time: the clock's battery was empty at its first start.</summary>
    bool IsNew => Clock.Latest < world.Settings.Leagues.Begin.ToUnixTimeSeconds();

    List<Snapshot> Snapshots => world.Records.The<Evenings>().All;

    public override void CatchUp() => Look();

    public override void CatchUp(Player player) => Look();

    public override void MatchFinished(FinishedMatch match) => Look();

    public override void Forget(Player player)
    {
        foreach (var snapshot in Snapshots) snapshot.Players.RemoveAll(then => then.Id == player.Id);
    }

    void Look()
    {
        var (clock, now) = (Clock, world.Now);
        var jump = now - clock.Latest;
        if (Math.Abs(jump) < Minute) return;
        if (clock.Latest > 0)
        {
            if (world.DayOf(clock.Latest) != world.Today) Snapshots.RemoveAll(snapshot => ++snapshot.Days > Kept);
            if (jump is <= Journey or >= Pause) Jump(jump);
        }
        clock.Latest = now;
        world.NoteTime();
    }

    void Jump(long seconds)
    {
        Snapshot? last = null;
        try { Snapshots.Add(last = Describe()); }
        catch (Exception error) { world.Log.Error($"How everything stands can't be kept: {error}"); }
        if (Snapshots.Count > MaxSnapshots) Snapshots.RemoveAt(0);
        foreach (var snapshot in Snapshots) snapshot.Ahead -= seconds;
        // A time that is still to come was wrong itself, unless it is a matter of hours.
        var nearest = Snapshots.Where(snapshot => snapshot == last || snapshot.Ahead < World.Day).MinBy(Distance);
        if (last != null && (nearest != last || IsNew)) Return(Copy(nearest!));
        // What the clients know is over, or still to come.
        world.Pushes.Announce("clock_changed");
    }

    /// <summary>
    /// How many days the players would miss. If the snapshot is from a time that is still to come, they would have to wait for it, and what
    /// ended too soon would be lost, which is worse.
    /// </summary>
    static double Distance(Snapshot snapshot) =>
        (double)snapshot.Ahead / World.Day * (snapshot.Ahead > 0 ? 2 : -1) + snapshot.Days / 2.0;

    /// <summary>Of a crowd, those count who have played most, and then those who came first.</summary>
    Snapshot Describe()
    {
        var players = world.Players.All.Where(player => player is { Computer: null, IsGone: false })
            .OrderByDescending(player => player.MatchesPlayed).ThenBy(player => player.Id).Take(MaxPlayers);
        var snapshot = new Snapshot { Players = [.. players] };
        Ask(feature => feature.Keep(snapshot));
        return Copy(snapshot);
    }

    static Snapshot Copy(Snapshot snapshot) =>
        JsonSerializer.SerializeToElement(snapshot, Json.Stored).Deserialize<Snapshot>(Json.Stored)!;

    void Return(Snapshot snapshot)
    {
        foreach (var then in snapshot.Players)
            if (world.Players.Find(then.Id) is { IsGone: false } player) Ask(feature => feature.GiveBack(player, then));
        Ask(feature => feature.GiveBack(snapshot));
    }

    /// <summary>
    /// A feature that fails is left out. Otherwise everything would be lost for all of them, since what is over ends right after this.
    /// </summary>
    void Ask(Action<Feature> act)
    {
        foreach (var feature in world.Features)
            try { act(feature); }
            catch (Exception error) { world.Log.Error($"{feature.GetType().Name} can't keep or give back anything: {error}"); }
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
