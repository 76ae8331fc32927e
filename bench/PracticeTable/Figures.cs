namespace GinRummy.PracticeTable;

/// <summary>Measures the frames of a deal, in a window like any player's.</summary>
static class Figures
{
    const int Deals = 5;

    public static int Print() => GameWindow.Run("Figures", window =>
    {
        var practice = new Practice(new Stage(window), seed: 1);
        practice.Stage.Post(() => Measure(practice).Forget());
        return practice.Stage;
    });

    static async Task Measure(Practice practice)
    {
        var (stage, view) = (practice.Stage, practice.View);
        await stage.Delay(1);
        var all = new List<double>();
        for (var deal = 1; deal <= Deals; deal++)
        {
            var times = new List<double>();
            void Note(TimeSpan frame) => times.Add(frame.TotalMilliseconds);
            var cards = Enumerable.Range(0, 10).Select(i => new Card((CardRank)i, (CardSuit)(i % 4))).ToList();
            stage.Window.Shown += Note;
            if (deal == 1) view.StartDealingAnimation(cards);
            else view.ReshuffleDealerPile(cards);
            view.DealDiscardCardAndSetPlayerCards(new(cards[..4], [cards[4..7], cards[7..]]), new(CardRank.Queen, CardSuit.Hearts), false);
            var done = new TaskCompletionSource();
            view.QueueGameViewTask(done.SetResult);
            await done.Task;
            stage.Window.Shown -= Note;
            Print(deal == 1 ? "first deal" : "next deal", times);
            all.AddRange(times);
        }
        Print("all deals, ms a frame", all);
        stage.Quit();
    }

    static void Print(string what, List<double> times)
    {
        times.Sort();
        Console.WriteLine(FormattableString.Invariant(
            $"{what,-24} median {times[times.Count / 2],6:0.00}   99 % {times[times.Count * 99 / 100],6:0.00}   most {times[^1],6:0.00}   frames {times.Count}"));
    }
}
