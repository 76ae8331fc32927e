using System.Diagnostics;
using GinRummy.Figures;

if (args is ["--start"]) return Start.Run();
if (args is ["--evening"]) return LongestFrames.Run();

// Measures the game against its targets: dotnet run -c Release --project bench/Figures -- NAME, or without a name for everything.
var figures = new Dictionary<string, Action>
{
    ["statechart"] = Statechart.Measure,
    ["actions"] = Actions.Measure,
    ["popup"] = Popup.Measure,
    ["texts"] = Texts.Measure,
    ["frames"] = Frames.Measure,
    ["start"] = Start.Measure,
    ["longest"] = LongestFrames.Measure,
};
foreach (var (name, measure) in figures)
    if (args.Length == 0 || args.Contains(name)) measure();
return 0;

static class Figure
{
    /// <summary>Prints the median time of a call, and how much memory it allocates.</summary>
    public static void Print(string what, Action call, int calls = 100_000)
    {
        var times = new double[calls];
        for (var i = 0; i < calls; i++) call();
        var allocated = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < calls; i++)
        {
            var start = Stopwatch.GetTimestamp();
            call();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMicroseconds;
        }
        allocated = GC.GetAllocatedBytesForCurrentThread() - allocated;
        Console.WriteLine($"{what}: {times.Order().ElementAt(calls / 2):0.0} µs, {allocated / calls} bytes");
    }
}
