namespace GinRummy.SelfPlay;

/// <summary>
/// Starts the game again and again, each time as if it had never run on this machine: in an empty folder, which is deleted afterwards. A
/// player's own files are never touched.
/// </summary>
/// <param name="resultsFile">The file that says how far each run got.</param>
sealed class TestLab(string? resultsFile)
{
    /// <summary>In seconds of the stage's time, so that a busy machine gets longer.</summary>
    const int Limit = 90;

    const string Closed = "The window was closed";

    int iteration;

    /// <summary>Whoever closes the window has seen enough.</summary>
    bool isClosed;

    /// <summary>The last error that the game reported.</summary>
    string? complaint;

    public int Failures { get; private set; }

    /// <summary>Checks that the game starts, and can be restarted.</summary>
    public void Reboot() => Launch(async guest =>
    {
        Write("InitialReboot: waiting for 'Home' screen");
        await guest.Until(() => guest.IsOpen(SceneNames.Home) || guest.IsOpen(SceneNames.HomeOnboarding), "home", 100);
        Write("InitialReboot: waiting extra 5 seconds");
        await guest.Stage.Delay(5);
        Write("InitialReboot: re-boot");
    });

    public void Play(string name, Func<Guest, Task> test) => Launch(async guest =>
    {
        Console.WriteLine($"{name}:");
        Write($"Initialize: iteration #{iteration}");
        Write("StartTest: starting the test");
        Write($"StartTimeout: waiting for {Limit} seconds");
        var testing = test(guest);
        if (await Task.WhenAny(testing, guest.Stage.Delay(Limit)) != testing)
        {
            Write("StartTimeout: stopping test coroutine");
            Write("StartTimeout: timeout error, re-booting");
            throw new TimeoutException($"{Limit} seconds are over");
        }
        await testing;
        Write("StartTest: stopping timeout coroutine");
        Write("StartTest: success, re-booting");
    });

    /// <summary>Leaves the game open afterwards, so that somebody can look at it.</summary>
    public void Show(Func<Guest, Task> act) => Launch(act, staysOpen: true);

    void Launch(Func<Guest, Task> act, bool staysOpen = false)
    {
        if (isClosed) return;
        iteration++;
        var folder = Directory.CreateTempSubdirectory("gin-self-play").FullName;
        MarkAsTest(folder);
        var server = Task.Run(() => LocalServer.Start(new()
        {
            DataFolder = Path.Combine(folder, "server"),
            SettingsFile = Path.Combine(AppContext.BaseDirectory, "server.json"),
        }));
        string? failure = Closed;
        complaint = null;
        EngineConsole.Written += Listen;
        GameWindow.Run("Gin Rummy", window =>
        {
            var stage = new Stage(window).Begin(Own, folder);
            stage.Post(() => Try(new(stage, Own(), folder)).Forget());
            return stage;
        });
        EngineConsole.Written -= Listen;
        server.GetAwaiter().GetResult().DisposeAsync().AsTask().Wait();
        Directory.Delete(folder, true);
        if (failure == null) return;
        isClosed = failure == Closed;
        Failures++;
        Write(failure);

        OwnServer Own() => new(Address(), () => server.Result.Key);

        async Task<string> Address() => (await server).Address;

        async Task Try(Guest guest)
        {
            try
            {
                await act(guest);
                failure = null;
                if (staysOpen) return;
            }
            catch (Exception error)
            {
                failure =
                    $"Failed after {guest.LastStep}: {error.Message}. On the screen: {guest.Read()}. Last complaint: {complaint ?? "none"}";
            }
            guest.Stage.Quit();
        }
    }

    /// <summary>Marks the player as a tester, whom the server doesn't count as a player.</summary>
    public static void MarkAsTest(string folder)
    {
        Directory.CreateDirectory(folder);
        var settings = new Preferences(Path.Combine(folder, "preferences.json"));
        settings.Set("isTestAccount", 1);
        settings.Save();
    }

    void Listen(ConsoleLine line)
    {
        if (line.Severity >= Severity.Error) complaint = line.Text.Split('\n')[0];
    }

    void Write(string text)
    {
        Console.WriteLine(text);
        if (resultsFile != null) File.AppendAllText(resultsFile, text + "; ");
    }
}
