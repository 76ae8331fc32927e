namespace GinRummy.Game.Tests;

public sealed class NotchTests : IDisposable
{
    readonly TestStage test = new();
    public void Dispose() => test.Dispose();

    [Theory]
    [InlineData("SM-A505F", true), InlineData("samsung sm-a505f", true), InlineData("Pixel 3 XL", true)]
    [InlineData("Google Pixel 3 XL", false), InlineData("", false), InlineData("PC X64", false)]
    public void Phones_with_an_unreported_notch_are_recognised_by_their_model(string model, bool isKnown) =>
        Assert.Equal(isKnown, NotchDetect.IsNotchDevice(model));

    [Fact]
    public void A_scene_can_fill_itself_once_its_parts_are_in_place()
    {
        using var game = new GameStage(bindings => bindings.Screen<LaidOutScene>("Garden"));
        game.Open("Garden").Test.Play(0.1);
        Assert.Equal("Filled once at 960", game.Test.Find("Text").Get<Label>()!.Text);
    }

    sealed class LaidOutScene : SceneScreen<LaidOutView>
    {
        protected override void Map(DispatcherConfig config) => config
            .AddCommand<SceneReadyAction, LayOutCommand>().AddCommand<SceneLayoutReadyAction, FillCommand>();

        protected override void Install(Bindings bindings) => bindings.AddNotchHelper<LaidOutView>(view => view.Room);
    }

    sealed class LaidOutView(SceneObject canvas)
    {
        public SceneObject Room { get; } = canvas.Add("Room").Fill();
        public Label Words { get; } = canvas.AddPlayersText("Filled", Look.Body);
    }

    sealed class LayOutCommand(NotchLayoutUpdateProcess layout) : ICommand<SceneReadyAction>
    {
        public void Execute(AppState state, SceneReadyAction action) => layout.Execute();
    }

    sealed class FillCommand(LaidOutView view) : ICommand<SceneLayoutReadyAction>
    {
        public void Execute(AppState state, SceneLayoutReadyAction action) => view.Words.Text += $" once at {view.Room.Height}";
    }

    [Theory]
    [InlineData(false, true, false, 100, 760)]
    [InlineData(true, true, false, 152, 656)]
    [InlineData(true, false, false, 152, 708)]
    [InlineData(true, false, true, 152, 656)]
    public void Bars_grow_over_the_notch_and_the_content_makes_room(bool isNotchDevice, bool hasBottomBar, bool always, float barHeight,
        float contentHeight)
    {
        var notch = test.Canvas.Attach<NotchHelper>();
        (notch.IsNotchDevice, notch.alwaysResizeContent) = (isNotchDevice, always);
        notch.topBar = test.Canvas.Add("Top").Along(Edge.Top, 100);
        notch.bottomBar = hasBottomBar ? test.Canvas.Add("Bottom").Along(Edge.Bottom, 100) : null;
        notch.content = test.Canvas.Add("Content").Fill(0, 100, 0, 100);
        test.Frame();
        notch.UpdateLayout();
        Assert.Equal((barHeight, contentHeight), (notch.topBar.Height, notch.content.Height));
        Assert.Equal((960, notch.topBar.WorldBounds.Bottom), (notch.topBar.WorldBounds.Top, notch.content.WorldBounds.Top));
        if (hasBottomBar)
            Assert.Equal((0, notch.content.WorldBounds.Bottom), (notch.bottomBar!.WorldBounds.Bottom, notch.bottomBar.WorldBounds.Top));
    }
}
