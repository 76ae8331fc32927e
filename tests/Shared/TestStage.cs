using System.Numerics;
using System.Runtime.CompilerServices;
using Microsoft.Extensions.Time.Testing;
using SkiaSharp;

namespace GinRummy.Tests;

/// <summary>A stage without a window, on a clock that the test moves. Errors in callbacks fail the test.</summary>
public sealed class TestStage : IDisposable
{
    readonly List<Exception> errors = [];

    /// <param name="time">A clock that it shares with others.</param>
    public TestStage(int width = 540, int height = 960, FakeTimeProvider? time = null)
    {
        Time = time ?? new(new DateTimeOffset(2026, 1, 15, 20, 0, 0, TimeSpan.Zero));
        Stage = Prepare(new(Window, Time), width, height);
    }

    Stage Prepare(Stage stage, int width, int height)
    {
        stage.IsStrict = true;
        stage.Failed += errors.Add;
        stage.Resized(width, height, 1);
        return stage;
    }

    public FakeTimeProvider Time { get; }
    public MemoryWindow Window { get; } = new();

    /// <summary>What the window shows. The game may replace it.</summary>
    public Stage Stage { get; private set; }

    public SceneObject Canvas => Stage.Ground.Canvas;

    /// <summary>Frames that asked for the picture to be drawn again.</summary>
    public int Redraws { get; private set; }

    public TestStage Frame(double seconds = 1 / 60.0)
    {
        Time.Advance(TimeSpan.FromSeconds(seconds));
        if (Stage.Advance()) Redraws++;
        if (Window.Next is { } next) Change(next);
        return errors.Count == 0 ? this : throw new AggregateException(errors);
    }

    void Change(Func<IWindowContent> next)
    {
        Window.Next = null;
        var former = Stage;
        Stage = Prepare((Stage)next(), former.ScreenSize.Width, former.ScreenSize.Height);
        ((IWindowContent)former).Closing();
        if (former.IsMinimised) ((IWindowContent)Stage).Minimised();
    }

    /// <summary>Lets the game run, sixty frames a second.</summary>
    public TestStage Play(double seconds)
    {
        for (var frames = (int)Math.Round(seconds * 60); frames > 0; frames--) Frame();
        return this;
    }

    /// <summary>Plays until something is true, at most for some seconds.</summary>
    public TestStage PlayUntil(
        Func<bool> condition, double seconds = 10, [CallerArgumentExpression(nameof(condition))] string awaited = "")
    {
        for (var frames = seconds * 60; !condition(); frames--)
            if (frames <= 0) throw new TimeoutException($"Not within {seconds} s: {awaited}");
            else Frame();
        return this;
    }

    /// <summary>Errors expected by the test; they no longer fail it.</summary>
    public Exception[] TakeErrors()
    {
        var taken = errors.ToArray();
        errors.Clear();
        return taken;
    }

    /// <summary>Finds an object by its name. Buttons have the name of the text that they were made with.</summary>
    public SceneObject Find(string name) => Stage.Scenes.Named(name) ?? throw new ArgumentException(
        $"No object '{name}' on the stage. Its buttons are {string.Join(", ", Stage.Scenes.Loaded
            .SelectMany(scene => scene.Canvas.All<Button>(inactiveToo: false)).Select(button => $"'{button.Object.Name}'"))}");

    public TestStage Tap(string name) => TapAt(Find(name).WorldBounds.Center);

    /// <summary>Each tap takes most of a second, and the hand trembles meanwhile.</summary>
    public bool HasSlowHands { get; set; }

    public TestStage TapAt(Vector2 point)
    {
        Press(point);
        if (HasSlowHands) Play(0.4).Move(point += new Vector2(6, -8)).Play(0.4);
        return Frame().Release(point).Frame();
    }

    public TestStage Press(Vector2 point) => With(content => content.PointerPressed(Stage.ToWindow(point)));
    public TestStage Move(Vector2 point) => With(content => content.PointerMoved(Stage.ToWindow(point)));
    public TestStage Release(Vector2 point) => With(content => content.PointerReleased(Stage.ToWindow(point)));

    public TestStage Scroll(Vector2 point, float lines) => With(content => content.Scrolled(Stage.ToWindow(point), 0, lines));

    public TestStage Drag(Vector2 from, Vector2 to, double seconds = 0.2)
    {
        Press(from).Frame();
        var steps = Math.Max(1, (int)(seconds * 60));
        for (var i = 1; i <= steps; i++) Move(Vector2.Lerp(from, to, (float)i / steps)).Frame();
        return Release(to).Frame();
    }

    public TestStage PressKey(Key key, KeyModifiers modifiers = KeyModifiers.None) => With(content =>
    {
        content.KeyPressed(key, modifiers);
        content.KeyReleased(key);
    }).Frame();

    public TestStage Type(string text) => With(content => content.TextEntered(text)).Frame();

    /// <summary>Switches to another window.</summary>
    public TestStage Leave() => With(content => content.Left()).Frame();

    public TestStage Minimise() => With(content => content.Minimised()).Frame();
    public TestStage Restore() => With(content => content.Restored()).Frame();

    TestStage With(Action<IWindowContent> action)
    {
        action(Stage);
        return this;
    }

    /// <summary>What the player would see now.</summary>
    public SKBitmap Picture()
    {
        var bitmap = new SKBitmap((int)(Stage.View.Width * Stage.PixelsPerUnit), (int)(Stage.View.Height * Stage.PixelsPerUnit));
        using var canvas = new SKCanvas(bitmap);
        Stage.Draw(canvas);
        return bitmap;
    }

    public void Dispose() => Stage.Dispose();
}
