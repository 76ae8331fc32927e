using System.Numerics;
using System.Runtime.CompilerServices;
using System.Text.Json.Nodes;
using GinRummy.Framework;
using GinRummy.Game;
using GinRummy.Server;
using GinRummy.Server.Tests;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.PlayThrough.Tests;

/// <summary>
/// The whole game on a stage without a window, and the real server beside it. Time flies for both, and stands still while messages are on
/// their way between them.
/// </summary>
sealed class Evening : IAsyncDisposable
{
    /// <summary>What tests call the buttons that they press all over, whatever these say in the game.</summary>
    static readonly Dictionary<string, string> FamiliarWords = new()
    {
        ["home.play"] = "Play", ["matching.play"] = "Play", ["lesson.next"] = "Go on", ["error.opponentLeft.button"] = "Continue",
        ["bottom_navigation_home"] = "Home", ["dailyBonus.mix"] = "Shuffle", ["dailyBonus.collect"] = "Collect",
        ["missions.collect"] = "Collect", ["missions.weeklyQuestCompletion.collect"] = "Collect", ["referral.collect"] = "Collect",
        ["result.refund.collect"] = "Collect", ["winStreak.reward.collect"] = "Collect", ["clubs.mission.reward.claim"] = "Collect",
    };

    readonly SleepyTime time = new(new DateTimeOffset(2026, 1, 15, 20, 0, 0, TimeSpan.Zero));
    readonly string assets = Path.Combine(AppContext.BaseDirectory, "assets");
    readonly List<string> requests = [];
    readonly ServerClock clock;
    Task opening = Task.CompletedTask;
    LocalServer? server;
    int quietFrames;

    /// <summary>The evening that this thread plays. Taps, too, let some time pass.</summary>
    [ThreadStatic] static Evening? running;

    /// <summary>What players would only notice because something doesn't happen: the game logs it and goes on.</summary>
    readonly List<string> failures = [];

    static Evening()
    {
        // When a test fails, its reason isn't buried in the log.
        Log.SetFilter(".", LogLevel.Warn, LogTarget.Console);
        EngineConsole.Written += line =>
        {
            if (line.Text.Contains(" failed: ")) running?.failures.Add(line.Text);
        };
    }

    /// <param name="texts">The server's texts, in place of its own file.</param>
    public Evening(string? texts = null)
    {
        clock = new(time);
        if (texts == null) return;
        var own = assets;
        assets = Path.Combine(Folder, "assets");
        foreach (var file in new[] { "server", "media" }.SelectMany(
            part => Directory.EnumerateFiles(Path.Combine(own, part), "*", SearchOption.AllDirectories)))
        {
            var copy = Path.Combine(assets, Path.GetRelativePath(own, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
        File.WriteAllText(Path.Combine(assets, "media", "locale", "en-US.xml"), texts);
    }

    /// <summary>How long everything takes on the server, as in its settings.</summary>
    public string? Waits { get; init; }

    /// <summary>Which other features are open for beginners, by their names in the settings.</summary>
    public string[] Opened { get; init; } = [];

    /// <summary>More settings of the server, as in its files.</summary>
    public string? Settings { get; init; }

    /// <summary>The name of a file in assets/server/extra, with the settings of another world in place of the ones above.</summary>
    public string? World { get; init; }

    /// <summary>Balances and prices are those of the settings, and not the <see cref="FamiliarNumbers"/>.</summary>
    public bool HasOwnNumbers { get; init; }

    public int? Seed { get; init; }

    /// <summary>The shortest time between two frames. With longer steps a test ends sooner.</summary>
    public double Step { get; set; } = 1 / 60.0;

    /// <summary>
    /// Waits less for real time while no messages come. Pictures are then shown later, since there is less time to read them.
    /// </summary>
    public bool IsHasty { get; set; }

    /// <summary>Players who come for the first time are shown around. The others go straight home.</summary>
    public bool GreetsPlayers { get; init; }

    /// <summary>The build is one for testers, who first choose the world to play in.</summary>
    public bool IsForTesters { get; init; }

    /// <summary>Puts the parts of the game together in reverse order.</summary>
    public bool IsBackwards { get; init; }

    /// <summary>Where the game and the server keep their files.</summary>
    public string Folder { get; } = Directory.CreateTempSubdirectory("gin-evening").FullName;

    public TestStage Test { get; private set; } = null!;
    public Wire Wire { get; private set; } = null!;

    /// <summary>The server's backstage. Tests use it to make something happen, so the next frames wait for it.</summary>
    public Backstage Backstage
    {
        get
        {
            quietFrames = 0;
            return server!.Backstage!;
        }
    }

    /// <summary>The server was woken in the last frame, and the game doesn't know yet what it did.</summary>
    public bool HasServerMoved => clock.HasRung;

    public Container? Game => Test.Stage.Ground.Find<GameRoot>()?.Game;
    public AppState State => Game?.Resolve<Dispatcher>().AppState ?? default;

    /// <summary>What the server has been asked so far.</summary>
    public string[] Requests
    {
        get { lock (requests) return [.. requests]; }
    }

    /// <summary>Opens the server, or opens it again at the same address.</summary>
    public async Task<Evening> OpenServer()
    {
        var settings = Path.Combine(Folder, "settings.json");
        File.WriteAllText(settings,
            $$"""{ "settings": { "waits": { {{Waits}} }, "featureLevels": { {{string.Join(", ", Opened.Select(feature => $"\"{feature}\": 1"))}} }, "social": { "accepts": 1, "invites": 0, "challenges": 0, "referrals": { "matches": 1 } }, "eventLevel": 1, {{Settings}} } }""");
        server = await LocalServer.Start(new()
        {
            DataFolder = Path.Combine(Folder, "server"),
            AssetFolder = assets,
            Port = server == null ? 0 : new Uri(server.Address).Port,
            Time = clock,
            SettingsFile = World == null ? settings : Path.Combine(assets, "server", "extra", World + ".json"),
            Seed = Seed,
            Requests = line => { lock (requests) requests.Add(line); },
        });
        if (!HasOwnNumbers) FamiliarNumbers.Set(Backstage.World.Settings);
        Backstage.Configuration["onboarding_config"]!["status"] =
            new JsonArray(new JsonObject { ["name"] = "ftue", ["enabled"] = GreetsPlayers });
        return this;
    }

    public ValueTask CloseServer() => server!.DisposeAsync();

    /// <summary>Closes the server. The next game opens it again, as the program does.</summary>
    public async Task ForgetServer()
    {
        await CloseServer();
        server = null;
    }

    /// <summary>Starts the program, or ends it and starts it again.</summary>
    public Evening Start()
    {
        Quit();
        Test = new(time: time);
        Wire = new(time);
        Test.Stage.Begin(new GamePlan(() => new(Address(), () => server?.Key), () => new Engine.Device(Folder))
        {
            Parts = IsBackwards ? GameInstaller.Parts.Reverse() : GameInstaller.Parts,
            Change = bindings =>
            {
                bindings.Instance(new WebRequests(Wire, time));
                if (!IsForTesters) return;
                DebuggingInstaller.Install(bindings);
                bindings.Instance(new VLBuildConfig { buildType = "test" });
            },
        });
        while (IsCreatingGame) Frame();
        return this;
    }

    /// <summary>Testers do this at their first start.</summary>
    public Evening ChooseWorld() => UntilShown("Which server?").Pass(0.5).Press("Live");

    /// <summary>Like the program, this opens the server when the game needs it, if it isn't open yet.</summary>
    async Task<string> Address()
    {
        if (server == null) await (opening = OpenServer());
        return server!.Address;
    }

    bool IsCreatingGame => Game == null && !Texts.Any();

    public void Quit() => Test?.Dispose();

    /// <summary>The lid is closed for a while.</summary>
    public void Sleep(TimeSpan length) => time.Sleep(length);

    /// <summary>In seconds. The stage's own time begins anew when another player's game takes its place.</summary>
    double Now => time.GetElapsedTime(0).TotalSeconds;

    /// <summary>Plays until something is true.</summary>
    public Evening Until(
        Func<bool> condition, double seconds = 60, [CallerArgumentExpression(nameof(condition))] string awaited = "")
    {
        for (var end = Now + seconds; !condition(); Frame())
            if (Now > end)
                throw new TimeoutException($"Not within {seconds} s: {awaited}. On the screen: {string.Join(" | ", Texts)}");
        return this;
    }

    public Evening UntilShown(string text, double seconds = 60) => Until(() => Shows(text), seconds, $"\"{text}\"");

    public Evening UntilAt(string scene, double seconds = 60) => Until(() => State.currentScene == scene, seconds, scene);

    public Evening Pass(double seconds)
    {
        for (var end = Now + seconds; Now < end;) Frame();
        return this;
    }

    /// <summary>
    /// Pictures are read and opponents think on other threads, and they need a moment of real time. A still stage
    /// sleeps, as it does in a window.
    /// </summary>
    void Frame()
    {
        running = this;
        // How long it takes to create the game and to open the server depends on the machine.
        if (IsCreatingGame || !opening.IsCompleted)
        {
            Thread.Sleep(1);
            Test.Frame(0);
            return;
        }
        if (Wire.TakeNews() || clock.HasRung) quietFrames = 0;
        clock.HasRung = false;
        if (!IsHasty || quietFrames++ < 3 || quietFrames % 10 == 0)
        {
            Wire.Settle();
            Thread.Sleep(1);
        }
        Test.Frame(Math.Clamp(Test.Stage.UntilNextFrame.TotalSeconds, Step, 0.1));
        Assert.Empty(failures);
    }

    IEnumerable<Label> Labels => Test.Stage.Scenes.Loaded.Append(Test.Stage.Overlay)
        .SelectMany(scene => scene.Roots).SelectMany(root => root.All<Label>()).Where(label => label.IsRunning && label.Text != "");

    /// <summary>What a label says. Its familiar word only stands for the right text, and not for anything else that it may show.</summary>
    string Read(Label label)
    {
        // A row writes its texts itself, but a button still has the name of the one that belongs on it.
        foreach (var key in new[] { label.Object.Get<LocaleText>()?.xmlKey, label.Object.Parent?.Parent?.Name })
            if (key != null && FamiliarWords.TryGetValue(key, out var word)
                && label.Text == Game?.Resolve<LocalizationService>().GetRawDataById(key)) return word;
        return label.Text;
    }

    /// <summary>All that can be read on the screen.</summary>
    public IEnumerable<string> Texts => Labels.Select(Read);

    public bool Shows(string text) => Texts.Contains(text);

    /// <summary>Whether the player is home, and nothing else is being opened.</summary>
    public bool IsHome => State.currentScene == SceneNames.Home && !Game!.Resolve<SceneService>().IsInProgress();

    public bool IsAtTable => Game?.Resolve<Screens>().Is(State.currentScene, SceneKind.GamePlay) == true;

    /// <summary>Starts the game after a while, and leaves the news at home.</summary>
    public Evening ComeBack()
    {
        Start().Until(() => IsHome || Shows("Shuffle")).Pass(2);
        if (Shows("Shuffle")) SkipBonus().Pass(2);
        for (var news = 0; news < 10 && !Shows("Play"); news++) Happen(new BackButtonAction()).Pass(2);
        return UntilShown("Play").Pass(1);
    }

    /// <summary>Leaves the day's bonus without picking a card.</summary>
    public Evening SkipBonus()
    {
        UntilShown("Shuffle").Pass(1).Test.Tap("Close");
        return this;
    }

    /// <summary>Makes something happen that comes from outside, such as a link.</summary>
    public Evening Happen(GinRummy.Game.Action action)
    {
        Test.Stage.Post(() => Game!.Resolve<IEventStreamDispatcher>().Enqueue(action));
        return this;
    }

    /// <summary>The server replaces one of the game's texts.</summary>
    public Evening Reword(string key, string text)
    {
        Game!.Resolve<LocalizationService>()
            .ParseAndUpdate($"""<texts xmlns="locale"><text key="{key}">{text}</text></texts>""", "locale");
        return this;
    }

    /// <summary>Changes what the server has of the player, or of others. The game may not know of it before its next start.</summary>
    public Evening Change(Action<Server.World, Server.Player> change)
    {
        var world = Backstage.World;
        world.Transact(() => change(world, world.Players.Find(State.userProfile!.serverUserId!)!));
        return this;
    }

    /// <summary>Taps through a lesson, if there is one.</summary>
    public Evening Learn()
    {
        for (Pass(2); Shows("Go on"); Pass(0.7)) Press("Go on");
        return this;
    }

    /// <summary>Opens the tables for the first time. The lesson there would end at a table, so the player leaves it and comes again.</summary>
    public Evening OpenTables()
    {
        Until(() => IsHome).Pass(1).Press("Play").Learn().Test.Tap("Back");
        return Until(() => IsHome).Pass(1).Press("Play").UntilAt(SceneNames.TableSelection).Pass(1);
    }

    /// <summary>Chooses the first table for a quick match, from wherever the player is.</summary>
    public Evening ChooseTable() => Happen(new OpenTableAction(Game!.Resolve<TablesService>().tableList![0], GameVariant.Quick));

    /// <summary>Looks at the boosters after the choice of a table, and starts the search.</summary>
    public Evening Search() => Until(() => State.currentScene == SceneNames.Matchmaking && Shows("Play")).Learn().Press("Play");

    /// <summary>The computer player at the table gives up, so that the player wins.</summary>
    public Evening OpponentLeaves()
    {
        Backstage.SendComputersAway();
        return this;
    }

    /// <summary>Taps the button with this text.</summary>
    public Evening Press(string text)
    {
        Test.TapAt(PlaceOf(text));
        return this;
    }

    /// <summary>Where this text is shown. If there are two, the one in front.</summary>
    public Vector2 PlaceOf(string text) => Labels.LastOrDefault(label => Read(label) == text)?.Object.WorldBounds.Center
        ?? throw new ArgumentException($"Nothing says \"{text}\". On the screen: {string.Join(" | ", Texts)}");

    public async ValueTask DisposeAsync()
    {
        Quit();
        if (server != null) await server.DisposeAsync();
        Directory.Delete(Folder, true);
    }
}

/// <summary>The test's clock as the server sees it. It knows whether the server was woken.</summary>
sealed class ServerClock(TimeProvider time) : TimeProvider
{
    public bool HasRung { get; set; }

    public override long TimestampFrequency => time.TimestampFrequency;
    public override TimeZoneInfo LocalTimeZone => time.LocalTimeZone;
    public override DateTimeOffset GetUtcNow() => time.GetUtcNow();
    public override long GetTimestamp() => time.GetTimestamp();

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        return time.CreateTimer(Ring, state, dueTime, period);

        void Ring(object? state)
        {
            HasRung = true;
            callback(state);
        }
    }
}

/// <summary>As on Linux and macOS, the counting clock and all timers stand still while the machine sleeps.</summary>
sealed class SleepyTime(DateTimeOffset start) : FakeTimeProvider(start)
{
    long slept;

    public override long GetTimestamp() => base.GetTimestamp() - slept;

    public void Sleep(TimeSpan length)
    {
        var before = base.GetTimestamp();
        AdjustTime(GetUtcNow() + length);
        slept += base.GetTimestamp() - before;
    }
}
