using SkiaSharp;

namespace GinRummy.Game;

public static class GameStart
{
    /// <summary>The pictures that the rehearsal has rasterised, to be reused by the window's stage.</summary>
    public static RasterCache Rasters { get; } = new();

    /// <summary>
    /// Draws the first picture off screen while the system opens the window. Drawing it again then takes a tenth of the time.
    /// </summary>
    public static void Rehearse()
    {
        // Task.Run would take 5 ms to start its first worker, and delay the window by that.
        new Thread(DrawUnseen) { IsBackground = true }.Start();

        static void DrawUnseen()
        {
            try
            {
                Memory.CollectLater();
                using var stage = new Stage(new MemoryWindow(), rasters: Rasters);
                FirstPicture.Build(stage.Ground.Canvas);
                stage.Advance();
                // A tiny surface will do: pictures outside it are rasterised too.
                using var surface = SKSurface.Create(new SKImageInfo(8, 8));
                stage.Draw(surface.Canvas);
            }
            catch (Exception error)
            {
                Log.Warn($"The first picture couldn't be prepared: {error}");
            }
        }
    }

    /// <summary>Shows the first picture and builds the game behind it.</summary>
    /// <param name="server">Returns the server that comes with the program, and starts it if it isn't running.</param>
    /// <param name="folder">Where the game keeps its files; by default the user's folder for application data.</param>
    /// <param name="link">The link that the program was opened with, which leads to a place in the game.</param>
    /// <param name="running">Tells the game when the program is started again.</param>
    public static Stage Begin(
        this Stage stage, Func<OwnServer> server, string? folder = null, string? link = null, RunningGame? running = null) =>
        stage.Begin(new(server, () => new Device(folder)) { Running = running }, bindings =>
        {
            if (link != null) bindings.Instance(new StartLink(link));
        });

    /// <param name="own">Adds what only this game begins with, and not the next one in the same window.</param>
    internal static Stage Begin(this Stage stage, GamePlan plan, Action<Bindings>? own = null)
    {
        stage.Pictures.Numbered = TextSprites.Pictures;
        // From the first frame on, all of this happens on the main thread.
        stage.Post(() => stage.Ground.Canvas.Attach<GameRoot>().Begin(plan, own).Forget());
        return stage;
    }
}

/// <summary>What a game is made from. When another player signs in, theirs is made from the same.</summary>
sealed record GamePlan(Func<OwnServer> Server, Func<Device> Device)
{
    public RunningGame? Running { get; init; }
    public IEnumerable<Action<Bindings>> Parts { get; init; } = GameInstaller.Parts;

    /// <summary>Adds to the game's own bindings, or replaces some of them.</summary>
    public Action<Bindings>? Change { get; init; }
}

/// <summary>Holds the game's services. It lies below all scenes, so the services end after the last scene.</summary>
sealed class GameRoot : Component
{
    public Container? Game { get; private set; }

    /// <summary>Keeps trying until the game runs or the player gives up.</summary>
    /// <param name="own">Adds what only this game begins with, and not the next one in the same window.</param>
    public async Task Begin(GamePlan plan, Action<Bindings>? own)
    {
        var picture = Object.Add("First picture").Fill();
        FirstPicture.Build(picture);
        // The player sees the picture before anything else begins.
        await Stage.NextFrame();
        plan.Running?.Answer(this);
        while (await Start(plan, own) is { } error && !Object.IsDestroyed) await StartTrouble.Show(picture, error);
        while (Stage.Scenes.Last == Stage.Ground) await Stage.NextFrame();
        picture.Destroy();
    }

    /// <summary>The player has started the program again, perhaps with a link.</summary>
    public async Task Show(string? link)
    {
        Stage.Window.Raise();
        if (string.IsNullOrEmpty(link)) return;
        while (Game == null) await Stage.NextFrame();
        Game.Resolve<DeeplinkDispatcher>().DispatchDeeplink(link);
    }

    /// <summary>Returns what went wrong, or null.</summary>
    async Task<Exception?> Start(GamePlan plan, Action<Bindings>? own)
    {
        try
        {
            // This runs on another thread, since it takes longer than a few frames.
            var (key, game) = await Task.Run(() =>
            {
                var device = plan.Device();
                return (Task.Run(() => device.SecretKey), Container.Build(Stage, bindings =>
                {
                    GameInstaller.Install(bindings, plan.Server(), device, plan.Parts);
                    bindings.Instance(plan);
                    plan.Change?.Invoke(bindings);
                    own?.Invoke(bindings);
                }));
            });
            // The system may ask for the password to its key store first. Without the key, the player would have to sign in again.
            await key;
            Game = game;
            LoadCards().Forget();
            if (Object.IsDestroyed) Destroyed();
            else await game.Start().Resolve<BootProcess>().Finished;
            return null;
        }
        catch (Exception error)
        {
            // What is wrong with a file, such as a setting, is said in a line. Where the code found it helps nobody.
            var isFile = error is InvalidDataException or IOException or UnauthorizedAccessException;
            Log.Error($"The game can't start: {(isFile ? error.Message : error)}");
            Destroyed();
            return error;
        }
    }

    /// <summary>
    /// Loads the pictures that the home screen shows first. The first one takes a hundred times as long to read as the others, so they are
    /// read one by one.
    /// </summary>
    async Task LoadCards()
    {
        foreach (var card in HomeView.Cards) await Stage.Pictures.Load(card);
    }

    protected override void Destroyed()
    {
        Game?.Dispose();
        Game = null;
    }
}
