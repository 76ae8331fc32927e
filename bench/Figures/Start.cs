using System.Diagnostics;
using System.Globalization;
using GinRummy.Game;
using GinRummy.Server;

namespace GinRummy.Figures;

/// <summary>How long a new player waits for the first picture, and for the home screen.</summary>
static class Start
{
    const int Starts = 11;

    public static void Measure()
    {
        var times = new List<(double Picture, double Home)>();
        // Without a display the first start fails and says why, so no more are tried.
        while (times.Count < Starts)
            if (Play("--start") is { } output) times.Add((Read(output, "picture "), Read(output, "home ")));
            else return;
        Print("process start to first picture", times.Select(time => time.Picture));
        Print("process start to home", times.Select(time => time.Home));

        static void Print(string what, IEnumerable<double> milliseconds) =>
            Console.WriteLine($"{what}: {milliseconds.Order().ElementAt(Starts / 2):0} ms, at best {milliseconds.Min():0}");
    }

    /// <summary>Starts the game as a new player, and returns what it has printed when it ends.</summary>
    public static string? Play(string how)
    {
        var folder = Directory.CreateTempSubdirectory("gin-start").FullName;
        var start =
            new ProcessStartInfo(Environment.ProcessPath!, how) { RedirectStandardOutput = true, RedirectStandardError = true };
        start.Environment["XDG_DATA_HOME"] = folder;
        using var process = Process.Start(start)!;
        var errors = process.StandardError.ReadToEndAsync();
        var output = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        Directory.Delete(folder, true);
        if (process.ExitCode != 0)
        {
            Console.Error.WriteLine(errors.Result);
            return null;
        }
        return output;
    }

    /// <summary>A figure that the game has printed.</summary>
    public static double Read(string output, string name) =>
        double.Parse(output.Split('\n').First(line => line.StartsWith(name))[name.Length..], CultureInfo.InvariantCulture);

    /// <summary>Runs the game as players start it, except that it is timed, and ends as soon as the home screen is shown.</summary>
    public static int Run() => Run((stage, window) =>
    {
        var isFirst = true;
        window.Shown += _ =>
        {
            if (isFirst) Tell("picture");
            isFirst = false;
            if (stage.Scenes[SceneNames.Home] == null) return;
            Tell("home");
            window.Close();
        };

        static void Tell(string name)
        {
            var time = (DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds;
            Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{name} {time}"));
        }
    });

    /// <param name="watch">Called before the game begins.</param>
    public static int Run(Action<Stage, IWindow> watch)
    {
        using var running = new RunningGame(Device.UsualFolder);
        running.TryShow(null);
        GameStart.Rehearse();
        Task<LocalServer>? server = null;
        var exitCode = GameWindow.Run("Start", Open);
        server!.Result.DisposeAsync().AsTask().Wait();
        return exitCode;

        Stage Open(IWindow window)
        {
            var stage = new Stage(window, rasters: GameStart.Rasters);
            watch(stage, window);
            return stage.Begin(() => new(Address(), () => server?.Result.Key), running: running);
        }

        async Task<string> Address()
        {
            server ??= Task.Run(() => LocalServer.Open(new()
            {
                DataFolder = Path.Combine(new Device().DataFolder, "server"),
                // New players would see the greeting before the home screen.
                SettingsFile = Path.Combine(AppContext.BaseDirectory, "assets", "server", "extra", "regulars.json"),
            }));
            return (await server).Address;
        }
    }
}
