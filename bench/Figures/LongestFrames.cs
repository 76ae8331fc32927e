using System.Diagnostics;
using System.Runtime.InteropServices;
using GinRummy.Game;
using static System.FormattableString;

namespace GinRummy.Figures;

/// <summary>
/// The longest frame while popups open, and from the moment an opponent is found until the player has drawn a card. Target: 16.7 ms. It is the
/// processor's time for the window's thread, so that it hardly depends on what else the machine does.
/// </summary>
static class LongestFrames
{
    const int Evenings = 5;

    static readonly string[] Moments = ["a popup opens", "it opens again", "a match begins"], Popups =
        [PopupNames.LeagueInfo, PopupNames.ShopInfo, PopupNames.InventoryInfo, PopupNames.SocialInfo, PopupNames.MissionsInfo];

    public static void Measure()
    {
        var outputs = new List<string>();
        while (outputs.Count < Evenings)
            if (Start.Play("--evening") is { } output) outputs.Add(output);
            else return;
        foreach (var moment in Moments)
        {
            var times = outputs.Select(output => Start.Read(output, moment)).Order();
            Console.WriteLine($"The longest frame when {moment}: {times.ElementAt(Evenings / 2):0.0} ms");
        }
    }

    public static int Run() => Start.Run((stage, window) => stage.Post(() => Play(stage).Forget()));

    static async Task Play(Stage stage)
    {
        while (stage.Scenes[SceneNames.Home] == null) await stage.Delay(0.2f);
        await stage.Delay(5);
        var game = stage.Ground.Find<GameRoot>()!.Game!;
        await Watch(stage, Moments[0], () => OpenPopups(stage, game));
        await Watch(stage, Moments[1], () => OpenPopups(stage, game));
        await FindOpponent(stage, game);
        await Watch(stage, Moments[2], () => DrawCard(stage, game));
        stage.Quit();
    }

    static async Task OpenPopups(Stage stage, Container game)
    {
        var popups = game.Resolve<IPopupService>();
        foreach (var popup in Popups)
        {
            popups.Show(popup);
            await stage.Delay(1);
            popups.Close(popup);
            await stage.Delay(0.5f);
        }
    }

    static async Task FindOpponent(Stage stage, Container game)
    {
        var table = game.Resolve<TablesService>().tableList!.First(table => !table.IsLocked());
        var found = game.Resolve<DispatcherConfig>().Next<LobbyTableCreatedAction>();
        game.Resolve<IEventStreamDispatcher>().Enqueue(new OpenTableAction(table, GameVariant.Classic));
        Button? play;
        while ((play = stage.Scenes.Named("matching.play")?.Get<Button>()) is not { Answers: true }) await stage.Delay(0.2f);
        play.Click();
        await found;
    }

    /// <summary>In the first turn, only the card on the discard pile can be drawn.</summary>
    static async Task DrawCard(Stage stage, Container game)
    {
        var (happenings, turn) = (game.Resolve<DispatcherConfig>(), new TaskCompletionSource());
        happenings.AddListener<DrawRequestAction>((request, state) =>
        {
            if (request.value.responder == state.gameState.ownPlayerIndex) turn.TrySetResult();
        });
        await turn.Task;
        var table = stage.Scenes.Loaded.Select(scene => scene.Find<Context>()?.Container).Last(services => services != null)!;
        while (!table.Resolve<GameView>().IsIdle) await stage.Delay(0.2f);
        await stage.Delay(0.5f);
        var drawn = happenings.Next<DiscardRequestAction>();
        var pile = stage.ToWindow(table.Resolve<GameViewInterface>().cardsViewInterface.discardPile.WorldPosition);
        IWindowContent window = stage;
        window.PointerPressed(pile);
        await stage.NextFrame();
        window.PointerReleased(pile);
        await drawn;
        await stage.Delay(1);
    }

    static async Task Watch(Stage stage, string moment, Func<Task> play)
    {
        var (last, longest) = (Time, 0.0);
        stage.Window.Shown += Note;
        await play();
        stage.Window.Shown -= Note;
        Console.WriteLine(Invariant($"{moment} {longest}"));

        void Note(TimeSpan frame)
        {
            var now = Time;
            (last, longest) = (now, Math.Max(longest, now - last));
        }
    }

    /// <summary>The processor's time for this thread, in milliseconds. Windows only tells it roughly, so there it is the clock's.</summary>
    static double Time
    {
        get
        {
            if (OperatingSystem.IsWindows()) return Stopwatch.GetElapsedTime(0).TotalMilliseconds;
            Span<long> time = [0, 0];
            _ = clock_gettime(OperatingSystem.IsMacOS() ? 16 : 3, ref time[0]);
            return time[0] * 1e3 + time[1] / 1e6;
        }
    }

    [DllImport("libc")]
    static extern int clock_gettime(int clock, ref long time);
}
