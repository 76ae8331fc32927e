using System.Runtime.CompilerServices;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Whole matches, played with the mouse against the computer.</summary>
public sealed class MatchTests
{
    static readonly int matches = int.Parse(Environment.GetEnvironmentVariable("MATCHES") ?? "3");

    /// <summary>The scenes that can follow a match.</summary>
    static readonly string[] afterMatch = [SceneNames.Result, SceneNames.Home];

    /// <summary>MATCHES=300 looks for what happens rarely.</summary>
    [Fact]
    public void Matches_are_played_to_their_end_whatever_the_line_does() => Crowd.Play(..matches, (evening, random) =>
    {
        evening.UntilShown("Play");
        var table = Play(evening, random);
        // The stage remembers what was touched last, and the last message to the table may take a while.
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
        var (cut, look) = (random.Next(60), 0.0);
        evening.Until(() =>
        {
            player.Play();
            var now = evening.Test.Stage.RealTime;
            if (now > look)
            {
                ReadMessages();
                look = now + 2;
            }
            if (now > cut)
            {
                evening.Backstage.DropSockets();
                cut = (int)now + random.Next(5, 60);
            }
            return !player.IsAtTable;
        }, 3000);
        evening.Wire.Storm = null;
        Assert.Contains(evening.State.currentScene, afterMatch);
        return player.Table;

        void ReadMessages()
        {
            if (evening.Shows("Connection lost")) evening.Press("OK");
            if (!evening.Shows("Nobody there")) return;
            // Who has come to the table too late looks for another match, once the line is good again.
            evening.Wire.Storm = null;
            evening.Press("OK").Until(() => !player.IsAtTable);
            player.Join();
        }
    }
}
