using SkiaSharp;

namespace GinRummy.Game;

public static class GameStart
{
    /// <summary>What the rehearsal has rasterised. The window's stage takes it over.</summary>
    public static Rasters Rasters { get; } = new();

    /// <summary>
    /// Draws the first picture where nobody sees it, while the system opens the window. Once it has been drawn, it takes a tenth of the
    /// time.
    /// </summary>
    public static void Rehearse()
    {
        // Not with Task.Run: the first worker takes 5 ms to come, and the window would wait for them.
        new Thread(DrawUnseen) { IsBackground = true }.Start();

        static void DrawUnseen()
        {
            try
            {
                Memory.CollectLater();
                using var stage = new Stage(new MemoryWindow(), rasters: Rasters);
                FirstPicture.Build(stage.Ground.Canvas);
                stage.Advance();
                // What lies outside of it is rasterised all the same.
                using var surface = SKSurface.Create(new SKImageInfo(8, 8));
                stage.Draw(surface.Canvas);
            }
            catch (Exception error)
            {
                Log.Warn($"The first picture comes without a rehearsal: {error}");
            }
        }
    }

    /// <summary>Shows the first picture and makes the game behind it.</summary>
    /// <param name="server">Says where the server is that the program brings along, and starts it if it doesn't run.</param>
    /// <param name="folder">Where the game keeps its files; by default the place for this user's programs.</param>
    /// <param name="link">What the program was opened with. It leads somewhere into the game.</param>
    public static Stage Begin(this Stage stage, Func<Task<string>> server, string? folder = null, string? link = null)
    {
        stage.Pictures.Numbered = TextSprites.Pictures;
        // From the first frame on all of it happens on the main thread.
        stage.Post(() => stage.Ground.Canvas.Attach<GameRoot>().Begin(server, () => new Device(folder), AddLink).Forget());
        return stage;

        void AddLink(Bindings bindings)
        {
            if (link != null) bindings.Instance(new StartLink(link));
        }
    }
}

/// <summary>Holds the game's services. It lies below all scenes, so they end after the last one.</summary>
sealed class GameRoot : Component
{
    public Container? Game { get; private set; }

    /// <summary>What the game is put together from, if it isn't all of its parts in their usual order.</summary>
    public IEnumerable<Action<Bindings>>? Parts { get; set; }

    /// <summary>Tries until the game runs, or the player gives up.</summary>
    /// <param name="change">Adds to what the game binds itself, or takes its place.</param>
    public async Task Begin(Func<Task<string>> server, Func<Device> device, Action<Bindings>? change = null)
    {
        var picture = Object.Add("First picture").Fill();
        FirstPicture.Build(picture);
        // The player sees it before anything else begins.
        await Stage.NextFrame();
        while (await Start(server, device, change) is { } error && !Object.IsDestroyed) await StartTrouble.Show(picture, error);
        while (Stage.Scenes.Last == Stage.Ground) await Stage.NextFrame();
        picture.Destroy();
    }

    /// <summary>What went wrong, if anything did.</summary>
    async Task<Exception?> Start(Func<Task<string>> server, Func<Device> device, Action<Bindings>? change)
    {
        try
        {
            // On another thread, since it takes longer than a few frames.
            var game = await Task.Run(() => Container.Build(Stage, bindings =>
            {
                GameInstaller.Install(bindings, server(), device(), Parts ?? GameInstaller.Parts);
                change?.Invoke(bindings);
            }));
            Game = game;
            LoadCards().Forget();
            if (Object.IsDestroyed) Destroyed();
            else await game.Start().Resolve<BootProcess>().Finished;
            return null;
        }
        catch (Exception error)
        {
            Log.Error($"The game can't start: {error}");
            Destroyed();
            return error;
        }
    }

    /// <summary>
    /// Home shows them first of all. The first drawing takes a hundred times as long to read as those after it, so they come one by one.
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
