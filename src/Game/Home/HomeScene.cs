using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Where the player comes from and returns to between matches.</summary>
sealed class HomeScene : SceneScreen<HomeSceneView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<SceneReadyAction, UpdateHomeSceneCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("home");
        bindings.Single<HomeTiles>();
        bindings.Single<HomeShortcuts>();
        bindings.Single<HomeCarousel>();
        bindings.Single<HomeMapping>();
    }
}

partial class SceneNames
{
    public const string Home = "Home";
}

static class HomeInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Screen<HomeScene>(SceneNames.Home, SceneKind.OpensByName | SceneKind.EndsStart);
        bindings.BottomBarItem("home", SceneNames.Home);
    }
}

/// <summary>The player wants to play, and chooses a table first.</summary>
sealed record RequestTableSelectionSceneAction : Action;

sealed record HomeMap(Action<DispatcherConfig> Map);

static class HomeBindings
{
    /// <summary>
    /// Adds reducers and commands of a feature that run while the player is at home. <see cref="UpdateHomeSceneCommand"/> belongs to the
    /// actions that change what the feature shows there.
    /// </summary>
    public static void MapHome(this Bindings bindings, Action<DispatcherConfig> map) => bindings.Instance(new HomeMap(map));
}

sealed class HomeMapping(IEnumerable<HomeMap> features) : IScreenPart
{
    public void Map(DispatcherConfig config)
    {
        foreach (var feature in features) feature.Map(config);
    }
}

/// <summary>Asks all features anew what they have to show.</summary>
sealed class UpdateHomeSceneCommand(HomeTiles tiles, HomeShortcuts shortcuts, HomeCarousel carousel) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        tiles.Update(state);
        shortcuts.Update(state);
        carousel.Update(state);
    }
}

sealed class HomeSceneView
{
    static readonly string[] fan = ["hearts-ten", "hearts-jack", "hearts-queen", "hearts-king"];

    /// <summary>A corner of the table, under the lamp.</summary>
    static readonly Picture table = Picture.Stretch(default, (canvas, size) =>
    {
        var area = new SKRoundRect(SKRect.Create(size), 28);
        Shapes.Shadow(canvas, area.Rect, 28, 8);
        canvas.ClipRoundRect(area, antialias: true);
        SKColor[] colours = [SKColor.Parse("#1E8467"), SKColor.Parse("#115744"), SKColor.Parse("#062A24")];
        using var felt = new SKPaint { Shader = SKShader.CreateRadialGradient(new(size.Width / 2, size.Height * 0.46f), 375, colours, [0, 0.55f, 1], SKShaderTileMode.Clamp) };
        canvas.DrawPaint(felt);
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 4, Color = SKColors.White.WithAlpha(30) };
        canvas.DrawOval(size.Width / 2, size.Height * 0.35f, 205, size.Height * 0.26f, line);
        canvas.DrawRoundRect(area, line);
    }, bleed: 24);

    readonly FixedSize room;
    readonly SceneObject cards;

    public HomeSceneView(SceneObject canvas, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Night);
        var column = canvas.AddColumn(16).Size(500, 400).At(0, 17);
        Tile = column.AddPlace(80);
        var panel = column.AddPlace(400);
        room = panel.Get<FixedSize>()!;
        panel.Add<Image>("Table").Show(table).Fill();
        cards = panel.Add("Cards");
        for (var i = 0; i < fan.Length; i++)
        {
            var place = i - 1.5f;
            cards.AddPicture("cards/" + fan[i], 110, 161).At(place * 66, -7 * place * place).Turned(-9 * place);
        }
        panel.AddText("home.title", Look.Title).Along(Edge.Bottom, 44, 117);
        panel.AddText("home.table", Look.Body with { Colour = Look.QuietOnFelt }).Along(Edge.Bottom, 24, 94);
        panel.AddButton("home.play").Size(240, 66).At(Corner.Bottom, 0, 14).OnClick(() => events.Enqueue(new RequestTableSelectionSceneAction())).LeadsTo(SceneNames.Matchmaking);
        Shortcuts = column.AddLine();
        Shortcuts.Attach<FixedSize>().Height = 132;
        Carousel = column.Add<Carousel<HomePage>>("Carousel");
        Carousel.Object.Attach<FixedSize>().Height = 178;
    }

    public SceneObject Tile { get; }
    public SceneObject Shortcuts { get; }
    public Carousel<HomePage> Carousel { get; }

    /// <summary>The table is smaller below a tile.</summary>
    public void MakeRoomForTile(bool isShown)
    {
        Tile.DestroyChildren();
        Tile.Active = isShown;
        room.Height = isShown ? 304 : 400;
        cards.At(0, isShown ? 80 : 68).Scale = new(isShown ? 0.66f : 1);
    }
}
