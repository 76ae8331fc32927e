using System.Diagnostics;
using Microsoft.Extensions.Time.Testing;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace GinRummy.Engine.Tests;

/// <summary>
/// The real window and its loop, on an invisible screen or else on one that SDL simulates. On the developer's own, the window manager may
/// choose another size.
/// </summary>
[Collection("Devices")]
public sealed class WindowTests : IDisposable
{
    readonly Desktop? desktop = Desktop.TryOpen(isManaged: false);

    public WindowTests()
    {
        if (desktop == null) Desktop.Forget();
        // Some developers have chosen Wayland for all programs.
        SDL_SetHintWithPriority(SDL_HINT_VIDEO_DRIVER, desktop == null ? "dummy"u8 : "x11"u8, SDL_HintPriority.SDL_HINT_OVERRIDE);
    }

    public void Dispose() => desktop?.Dispose();

    [Fact]
    public void A_window_shows_its_stage_passes_on_events_and_closes_with_code_0()
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), "Windows belong to the first thread there");
        var (clicks, frames, typed, questions, quit) = (0, 0, "", 0, false);
        var (moving, hand) = (Stopwatch.StartNew(), Task.CompletedTask);
        var code = GameWindow.Run("Test", window =>
        {
            var stage = new Stage(window);
            stage.Failed += error => Assert.Fail(error.ToString());
            stage.Quitting += () => quit = true;
            // The player is asked first, and wants to close it all the same.
            stage.MayClose = () => ++questions == 2;
            stage.Ground.Canvas.Add<Button>("Everywhere").Fill().OnClick(() => clicks++);
            stage.Ground.Canvas.Add<Shade>("Shade").Fill();
            window.Shown += _ => frames++;
            // The rest happens on another thread, while this one may be asleep.
            stage.Tweens.Value(0, 1, 0.3f, _ => stage.Invalidate()).Then(() => hand = Task.Run(() =>
            {
                Push(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN);
                Push(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP);
                Push(SDL_EventType.SDL_EVENT_KEY_DOWN);
            }));
            stage.Keyboard.Unhandled += key =>
            {
                typed += key.Key;
                // The library may not be used while it ends.
                hand.ContinueWith(_ => stage.Post(() =>
                {
                    Push(SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED);
                    Push(SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED);
                }));
            };
            return stage;
        });
        Assert.Equal((0, 1, "Escape", 2, true), (code, clicks, typed, questions, quit));
        Assert.InRange(frames, 3, moving.Elapsed.TotalSeconds * 60 + 5);
    }

    [Fact]
    public void A_game_whose_desktop_is_gone_ends_without_a_question()
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), "Windows belong to the first thread there");
        GameWindow.Run("Test", window =>
        {
            var stage = new Stage(window) { MayClose = () => false };
            stage.Post(() => Push(SDL_EventType.SDL_EVENT_QUIT));
            stage.Tweens.Call(5, stage.Quit);
            return stage;
        }, memory: null, out var isInterrupted);
        Assert.True(isInterrupted);
    }

    [Fact]
    public void What_has_gone_dissolves()
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), "Windows belong to the first thread there");
        List<int> seen = [];
        var rest = TimeSpan.Zero;
        GameWindow.Run("Test", window =>
        {
            // The time only passes here, so slow machines see as much of it as others.
            var time = new FakeTimeProvider();
            var stage = new Stage(window, time);
            var light = stage.Ground.Canvas.Add<Shade>("Light").Fill();
            light.Colour = SKColors.White;
            window.Shown += _ =>
            {
                if (!light.IsDestroyed)
                {
                    stage.Dissolve();
                    light.Object.Destroy();
                    return;
                }
                seen.Add(Look(stage));
                time.Advance(TimeSpan.FromSeconds(0.03));
                if (seen[^1] > 0) return;
                rest = stage.UntilNextFrame;
                stage.Quit();
            };
            return stage;
        });
        Assert.Equal(seen.OrderDescending(), seen);
        Assert.InRange(seen.Count, 4, 8);
        Assert.True(rest.TotalSeconds > 1, "The window goes on drawing");

        static int Look(Stage stage)
        {
            using var picture = new SKBitmap(540, 960);
            using var canvas = new SKCanvas(picture);
            stage.Draw(canvas);
            return picture.GetPixel(270, 480).Red;
        }
    }

    [Fact]
    public void The_game_goes_on_while_the_system_keeps_the_loop_to_itself()
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), "Windows belong to the first thread there");
        long before = 0, after = 0;
        GameWindow.Run("Test", window =>
        {
            var stage = new Stage(window);
            window.Shown += _ =>
            {
                if (before > 0) return;
                before = stage.FrameCount;
                // Windows asks for pictures like this until the player lets go of the window.
                for (var i = 0; i < 3; i++) Push(SDL_EventType.SDL_EVENT_WINDOW_EXPOSED);
                after = stage.FrameCount;
                stage.Quit();
            };
            return stage;
        });
        Assert.Equal(before + 3, after);
    }

    [Fact]
    public void A_window_opens_in_the_size_in_which_it_was_left_if_there_is_room()
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), "Windows belong to the first thread there");
        var file = Path.GetTempFileName();
        try
        {
            var usual = Open("");
            Assert.Equal(usual, Open("damaged"));
            Assert.Equal(usual, Open("400 50000 False"));
            Assert.NotEqual(usual, Open("400 500 False"));
            Assert.Equal("400 500 False", File.ReadAllText(file));
        }
        finally { File.Delete(file); }

        SKSizeI Open(string memory)
        {
            File.WriteAllText(file, memory);
            var size = SKSizeI.Empty;
            GameWindow.Run("Test", window =>
            {
                var stage = new Stage(window);
                window.Shown += _ =>
                {
                    size = stage.ScreenSize;
                    stage.Quit();
                };
                return stage;
            }, file);
            return size;
        }
    }

    [Fact(Timeout = 60_000)]
    public async Task Under_a_window_manager_a_quick_click_is_one_click()
    {
        using var desktop = Desktop.TryOpen();
        Assert.SkipWhen(desktop == null, "There is no Xvfb, openbox or xdotool on this machine");
        var (clicks, clicksAtTurn) = (0, new List<int>());
        await Task.Run(() => GameWindow.Run("Test", window =>
        {
            var stage = new Stage(window);
            var everywhere = stage.Ground.Canvas.Add<Button>("Everywhere").Fill().OnClick(() => clicks++).Object;
            everywhere.Attach<PointerCallbacks>().On(PointerEventKind.Scroll, wheel =>
            {
                if (wheel.Delta.Y == -1) clicksAtTurn.Add(clicks);
                if (clicksAtTurn.Count == 2) stage.Quit();
            });
            // The first click may only bring the window to the front. Turns of the wheel show when the clicks before them have arrived.
            const string Clicks = "mousemove 400 500 click 1 click 5 sleep 0.2 click 1 sleep 0.2 click 1 sleep 0.2 click 1 click 5";
            stage.Post(() => Task.Run(() => desktop.Do(Clicks)));
            stage.Tweens.Call(30, stage.Quit);
            return stage;
        }), TestContext.Current.CancellationToken);
        Assert.Equal(2, clicksAtTurn.Count);
        Assert.Equal(3, clicksAtTurn[1] - clicksAtTurn[0]);
    }

    [Fact(Timeout = 60_000)]
    public async Task A_remote_desktop_with_few_colours_shows_the_game()
    {
        using var desktop = Desktop.TryOpen(colourBits: 16);
        Assert.SkipWhen(desktop == null, "There is no Xvfb, openbox or xdotool on this machine");
        var isShown = false;
        await Task.Run(() => GameWindow.Run("Test", window =>
        {
            var stage = new Stage(window);
            window.Shown += _ =>
            {
                isShown = true;
                stage.Quit();
            };
            stage.Tweens.Call(5, stage.Quit);
            return stage;
        }), TestContext.Current.CancellationToken);
        Assert.True(isShown);
    }

    static unsafe void Push(SDL_EventType type)
    {
        var happened = new SDL_Event { type = (uint)type };
        if (type == SDL_EventType.SDL_EVENT_KEY_DOWN) happened.key.key = SDL_Keycode.SDLK_ESCAPE;
        else if (type == SDL_EventType.SDL_EVENT_WINDOW_EXPOSED) happened.window.data1 = 1;
        else if (type is SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP)
        {
            happened.button.button = (byte)SDLButton.SDL_BUTTON_LEFT;
            happened.button.x = happened.button.y = 100;
        }
        SDL_PushEvent(&happened);
    }
}
