using System.Diagnostics;

namespace GinRummy.PracticeTable;

/// <summary>Measures whole rounds, and idle time, in the same kind of window as players have.</summary>
static class Figures
{
    public static int Print() => GameWindow.Run("Figures", window =>
    {
        var practice = new Practice(new Stage(window), seed: 1);
        practice.Stage.Post(() => Measure(practice).Forget());
        return practice.Stage;
    });

    static async Task Measure(Practice practice)
    {
        var (stage, match) = (practice.Stage, practice.Match);
        await stage.Delay(1);
        practice.Start();
        await stage.Delay(4);
        var all = new List<double>();
        foreach (var end in new[] { RoundResult.Knock, RoundResult.Gin, RoundResult.BigGin, RoundResult.Undercut })
        {
            var times = new List<double>();
            void Note(TimeSpan frame) => times.Add(frame.TotalMilliseconds);
            stage.Window.Shown += Note;
            var before = match.LastEnd;
            match.Show(end, Player.LocalPlayer);
            // The next round has been dealt, and it is the player's turn.
            while (match.LastEnd == before || !match.IsPlayersTurn || !practice.View.IsIdle) await stage.Delay(0.1f);
            stage.Window.Shown -= Note;
            Print($"a round with a {end}, and the next deal", times);
            all.AddRange(times);
        }
        Print("all of them, ms a frame", all);

        practice.Press(Key.F5, shift: false);
        await Wait(stage, "waiting for the player, who is reminded");
        match.Latency = match.ThinkingTime = 1000;
        practice.View.onStockClicked.Invoke();
        practice.View.DestroyAllReminders();
        practice.Press(Key.F5, shift: false);
        await Wait(stage, "waiting for the opponent");
        stage.Quit();
    }

    static async Task Wait(Stage stage, string what)
    {
        await stage.Delay(2);
        var (busy, start) = (Process.GetCurrentProcess().TotalProcessorTime, Stopwatch.GetTimestamp());
        await stage.Delay(20);
        busy = Process.GetCurrentProcess().TotalProcessorTime - busy;
        Console.WriteLine(FormattableString.Invariant($"{what,-44} {100 * busy / Stopwatch.GetElapsedTime(start):0.0} % of a core"));
    }

    static void Print(string what, List<double> times)
    {
        times.Sort();
        Console.WriteLine(FormattableString.Invariant(
            $"{what,-44} median {times[times.Count / 2],6:0.00}   99 % {times[times.Count * 99 / 100],6:0.00}   most {times[^1],6:0.00}   frames {times.Count}"));
    }
}
