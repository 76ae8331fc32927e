using System.Diagnostics;
using GinRummy.Engine;
using GinRummy.Framework;
using GinRummy.Game;
using GinRummy.Server;

namespace GinRummy.PlayThrough.Tests;

/// <summary>The whole game on a stage without a window, and the real server beside it.</summary>
sealed class Evening : IAsyncDisposable
{
    readonly string folder;
    readonly List<string> requests = [];
    LocalServer? server;

    public Evening(string? folder = null) => this.folder = folder ?? Directory.CreateTempSubdirectory("gin-evening").FullName;

    public TestStage Test { get; private set; } = null!;
    public Backstage Backstage => server!.Backstage!;

    public AppState State => Test.Stage.Ground.Find<GameRoot>()?.Game?.Resolve<Dispatcher>().AppState ?? default;

    /// <summary>What the server was asked so far.</summary>
    public string[] Requests
    {
        get { lock (requests) return [.. requests]; }
    }

    public async Task<Evening> OpenServer()
    {
        server = await LocalServer.Start(new() { DataFolder = Path.Combine(folder, "server"), Requests = line => { lock (requests) requests.Add(line); } });
        return this;
    }

    /// <summary>Starts the program, also once more.</summary>
    public Evening Start()
    {
        Quit();
        Test = new();
        Test.Stage.Post(() => Test.Stage.Ground.Canvas.Attach<GameRoot>().Begin(Task.FromResult(server!.Address), new Device(folder)).Forget());
        return this;
    }

    public void Quit() => Test?.Dispose();

    /// <summary>Plays by the clock on the wall until something is true.</summary>
    public Evening Until(Func<bool> condition, double seconds = 30)
    {
        var start = Stopwatch.GetTimestamp();
        for (var last = start; !condition(); Thread.Sleep(2))
        {
            if (Stopwatch.GetElapsedTime(start).TotalSeconds > seconds) throw new TimeoutException($"Not within {seconds} s. On the screen: {string.Join(" | ", Texts)}");
            var now = Stopwatch.GetTimestamp();
            Test.Frame(Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
        }
        return this;
    }

    public Evening UntilShown(string text, double seconds = 30) => Until(() => Shows(text), seconds);

    /// <summary>Time flies, but not so fast that the server can't follow.</summary>
    public Evening Pass(double seconds)
    {
        for (var frames = (int)Math.Round(seconds * 60); frames > 0; frames--)
        {
            Test.Frame();
            Thread.Sleep(1);
        }
        return this;
    }

    /// <summary>All that can be read on the screen.</summary>
    public IEnumerable<string> Texts =>
        from scene in Test.Stage.Scenes.Loaded
        from root in scene.Roots
        from label in root.All<Label>()
        where label.IsRunning && label.Text != ""
        select label.Text;

    public bool Shows(string text) => Texts.Contains(text);

    /// <summary>Taps the button that says so.</summary>
    public Evening Press(string text)
    {
        Test.TapAt(Test.Stage.Scenes.Loaded.SelectMany(scene => scene.Roots).SelectMany(root => root.All<Label>())
            .Single(label => label.IsRunning && label.Text == text).Object.WorldBounds.Center);
        return this;
    }

    public async ValueTask DisposeAsync()
    {
        Quit();
        if (server != null) await server.DisposeAsync();
        Directory.Delete(folder, true);
    }
}
