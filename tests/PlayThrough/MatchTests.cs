using System.Runtime.CompilerServices;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Whole matches, played with the mouse against the computer.</summary>
public sealed class MatchTests
{
    static readonly int Matches = int.Parse(Environment.GetEnvironmentVariable("MATCHES") ?? "3");

    /// <summary>The scenes that can follow a match.</summary>
    static readonly string[] AfterMatch = [SceneNames.Result, SceneNames.Home];

    /// <summary>MATCHES=300 looks for rare faults.</summary>
    [Fact]
    public void Matches_are_played_to_the_end_whatever_the_connection_does() => Crowd.Play(..Matches, (evening, random) =>
    {
        evening.UntilShown("Play");
        var table = Play(evening, random);
        // The stage remembers what was last touched, and the last message to the table may take a while.
        evening.Test.TapAt(new(5, 700));
        evening.Pass(60);
        GC.Collect();
        Assert.False(table.IsAlive, "Something still holds the table");
    });

    [MethodImpl(MethodImplOptions.NoInlining)]
    static WeakReference Play(Evening evening, Random random)
    {
        GameVariant[] variants = [GameVariant.Classic, GameVariant.Quick, GameVariant.Oklahoma];
        // Sometimes the table can't be reached at first.
        if (random.Next(3) == 0) evening.Backstage.Fail(new("/vl/atmosphere/gameserver") { Status = 0, Times = random.Next(1, 9) });
        var player = new TablePlayer(evening, random).SitDown(variants[random.Next(3)]);
        evening.Wire.Storm = random.Next(2) == 0 ? null : random;
        // Players who come to the table too late get another opponent. For that the connection has to be good again.
        player.Scene.AddListener<JoinTimeoutAction>((_, _) => evening.Wire.Storm = null);
        var (cut, look) = (random.Next(60), 0.0);
        evening.Until(() =>
        {
            if (evening.State.currentScene == SceneNames.Matchmaking) player.Join();
            player.Play();
            var now = evening.Test.Stage.RealTime;
            if (now > look)
            {
                if (evening.Shows("Connection lost")) evening.Press("OK");
                look = now + 2;
            }
            if (now > cut)
            {
                evening.Backstage.DropSockets();
                cut = (int)now + random.Next(5, 60);
            }
            return AfterMatch.Contains(evening.State.currentScene);
        }, 3000);
        evening.Wire.Storm = null;
        return player.Table;
    }
}
