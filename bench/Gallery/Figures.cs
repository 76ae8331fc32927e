using System.Diagnostics;
using System.Globalization;

namespace GinRummy.Gallery;

/// <summary>Measures the engine against its targets, in the same kind of window as players have.</summary>
static class Figures
{
    const int Starts = 21, Frames = 900;

    /// <summary>Shows the gallery, prints how long its first picture took since the process began, and ends.</summary>
    public static int MeasureStart() => GameWindow.Run("Gallery", window =>
    {
        window.Shown += _ =>
        {
            Console.WriteLine(
                (DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds.ToString(CultureInfo.InvariantCulture));
            window.Close();
        };
        return new Gallery(new Stage(window)).Stage;
    });

    public static int Print()
    {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        var starts = new List<double>();
        // Without a display the first start fails and says why, so no more are tried.
        while (starts.Count < Starts)
            if (Start() is { } time) starts.Add(time);
            else return 1;
        Console.WriteLine($"{"median",58}{"99 %",10}");
        Print("process start to first picture, ms", starts);
        return GameWindow.Run("Figures", window =>
        {
            var stage = new Stage(window);
            stage.Post(() => _ = Measure(stage));
            return stage;
        });
    }

    static double? Start()
    {
        using var process =
            Process.Start(new ProcessStartInfo(Environment.ProcessPath!, "--first-picture") { RedirectStandardOutput = true })!;
        var output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        return process.ExitCode == 0 ? double.Parse(output, CultureInfo.InvariantCulture) : null;
    }

    static async Task Measure(Stage stage)
    {
        var crowd = stage.Ground.Canvas.Add<Crowd>("Crowd").Fill();
        await stage.Delay(2);
        var (times, bytes) = await Watch(stage);
        Print("52 moving cards and 40 changing texts, ms a frame", times);
        Print("memory allocated meanwhile, bytes a frame", bytes);
        crowd.Object.Destroy();

        var list = ListPage.AddList(stage.Ground.Canvas).Fill();
        var scrolling = stage.Tweens.Value(0, 1, 1, _ => list.Offset += 25).Repeat();
        await stage.Delay(2);
        (times, bytes) = await Watch(stage);
        Print("a flying list of three kinds of rows, ms a frame", times);
        Print("memory allocated meanwhile, bytes a frame", bytes);
        scrolling.Cancel();
        list.Object.Destroy();

        var gallery = new Gallery(stage);
        for (var page = 0; page < 7; page++)
        {
            gallery.Open(page);
            await stage.Delay(1);
        }
        gallery.Open(0);
        await stage.Delay(2);
        var (before, start) = (Process.GetCurrentProcess().TotalProcessorTime, Stopwatch.GetTimestamp());
        await stage.Delay(10);
        var busy = Process.GetCurrentProcess().TotalProcessorTime - before;
        Print("a screen where nothing moves, % of a core", [100 * busy / Stopwatch.GetElapsedTime(start)]);
        Print("private memory with the gallery open, MB", [PrivateMegabytes()]);
        stage.Quit();
    }

    static async Task<(List<double> Milliseconds, List<double> Bytes)> Watch(Stage stage)
    {
        var (times, bytes) = (new List<double>(Frames), new List<double>(Frames));
        var done = new TaskCompletionSource();
        var allocated = GC.GetAllocatedBytesForCurrentThread();
        stage.Window.Shown += Note;
        await done.Task;
        stage.Window.Shown -= Note;
        return (times, bytes);

        void Note(TimeSpan frame)
        {
            times.Add(frame.TotalMilliseconds);
            bytes.Add(GC.GetAllocatedBytesForCurrentThread() - allocated);
            allocated = GC.GetAllocatedBytesForCurrentThread();
            if (times.Count == Frames) done.SetResult();
        }
    }

    /// <summary>Memory that this process doesn't share with others: on Linux, the pages that it has written.</summary>
    static double PrivateMegabytes()
    {
        const string Pages = "/proc/self/smaps_rollup";
        if (!File.Exists(Pages)) return Process.GetCurrentProcess().PrivateMemorySize64 / 1e6;
        var line = File.ReadLines(Pages).First(line => line.StartsWith("Private_Dirty:"));
        return double.Parse(line.Split(' ', StringSplitOptions.RemoveEmptyEntries)[1]) / 1000;
    }

    static void Print(string what, List<double> values)
    {
        values.Sort();
        var last = values.Count > 1 ? $"{values[values.Count * 99 / 100],10:0.##}" : "";
        Console.WriteLine($"{what,-50}{values[values.Count / 2],8:0.##}{last}");
    }

    /// <summary>A whole deck and forty numbers, all constantly moving.</summary>
    sealed class Crowd : Component, IUpdate
    {
        readonly List<Image> cards = [];
        readonly List<Label> texts = [];
        float time;

        protected override void Started()
        {
            Object.Add<Image>("Felt").Show(Look.Felt).Fill();
            var style = Look.Heading with { EqualDigits = true };
            for (var i = 0; i < 52; i++) cards.Add(Object.Add<Image>("Card").Show(CardPictures.Faces[i]).Size(96, 140));
            for (var i = 0; i < 40; i++)
                texts.Add(Object.Add<Label>("Text").Write("", style).Size(90, 24).At(i % 5 * 100 - 200, i / 5 * 110 - 400));
        }

        public void Update(float seconds)
        {
            time += seconds;
            for (var i = 0; i < cards.Count; i++)
            {
                cards[i].At(i % 8 * 60 - 210 + 20 * MathF.Sin(time + i), i / 8 * 120 - 360 + 20 * MathF.Cos(time * 1.3f + i));
                cards[i].Turned(15 * MathF.Sin(time * 0.7f + i));
            }
            Span<char> digits = stackalloc char[16];
            for (var i = 0; i < texts.Count; i++)
            {
                ((int)(time * 1000) + i * 977).TryFormat(digits, out var length, "N0");
                texts[i].Set(digits[..length]);
            }
        }
    }
}
