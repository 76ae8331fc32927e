using SkiaSharp;

namespace GinRummy.Game;

/// <summary>
/// The card table, surrounded by what the features show. The table takes up the remaining room. If they leave it too little, home scrolls.
/// </summary>
sealed class HomeView
{
    const float Gap = 16, SmallestTable = 200, LargestTable = 460;

    /// <summary>The foot of the table, where its name and the button are.</summary>
    const float Words = 152;

    /// <summary>The height that the cards need, including the ring around them.</summary>
    const float RoomForCards = 90;

    public static readonly string[] Cards = ["cards/hearts-ten", "cards/hearts-jack", "cards/hearts-queen", "cards/hearts-king"];

    /// <summary>The night outside, and the light of the room.</summary>
    public static readonly Picture Night = Picture.Paint(540, 960, canvas =>
    {
        using var dark = new SKPaint
        {
            Shader = SKShader.CreateLinearGradient(default, new(0, 960), [SKColor.Parse("#1B2B4B"), SKColor.Parse("#0C1529")],
                SKShaderTileMode.Clamp),
        };
        canvas.DrawPaint(dark);
        using var light = new SKPaint
        {
            Shader = SKShader.CreateRadialGradient(default, 1,
                [SKColor.Parse("#2C5AA0").WithAlpha(90), SKColor.Parse("#2C5AA0").WithAlpha(0)], [0, 1], SKShaderTileMode.Clamp,
                SKMatrix.CreateScaleTranslation(420, 440, 270, 330)),
        };
        canvas.DrawPaint(light);
    });

    /// <summary>A corner of the table, under the lamp.</summary>
    static readonly Picture Felt = Picture.Stretch(default, (canvas, size) =>
    {
        var area = new SKRoundRect(SKRect.Create(size), 28);
        Shapes.Shadow(canvas, area.Rect, 28, 8);
        canvas.ClipRoundRect(area, antialias: true);
        Look.FillWithFelt(canvas, new(size.Width / 2, size.Height * 0.46f), new(375, 375));
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 4, Color = SKColors.White.WithAlpha(30) };
        var above = size.Height - Words;
        if (above > RoomForCards) canvas.DrawOval(size.Width / 2, above * 0.53f, 205, above * 0.40f, line);
        canvas.DrawRoundRect(area, line);
    }, bleed: 24);

    readonly ScrollView page;
    readonly SceneObject cards;

    public HomeView(SceneObject canvas, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Night).AddSides();
        // News lies on the table's cards, where there is nothing to tap.
        canvas.Attach(new BannerPlace(180));
        page = canvas.AddScroll(Gap).Fill(0, TopMenuBarView.Height, 0, BottomNavigationView.Height);
        var column = page.Content;
        Tile = column.AddPlace(80);
        Table = column.AddPlace(0);
        Table.Add<Image>("Table").Show(Felt).Fill();
        cards = Table.Add("Cards").At(0, 74);
        foreach (var card in Cards) cards.AddPicture(card, 110, 161);
        Table.AddText("home.title", Look.Title).Along(Edge.Bottom, 44, 117, margin: 16).Fit = new(SingleLine: true, Shrinks: true);
        Table.AddText("home.table", Look.Body with { Colour = Look.QuietOnFelt }).Along(Edge.Bottom, 24, 94);
        Table.AddButton("home.play").Size(240, 66).At(Corner.Bottom, 0, 14)
            .OnClick(() => events.Enqueue(new RequestTableSelectionSceneAction())).LeadsTo(SceneNames.TableSelection);
        Shortcuts = column.AddLine();
        Shortcuts.Get<Line>()!.SizesAlong = true;
        Shortcuts.Attach<FixedSize>().Height = 132;
        Carousel = column.Add<Carousel<HomePage>>("Carousel");
        Carousel.Object.Attach<FixedSize>();
    }

    /// <summary>The tiles of features, such as an event that runs for some days.</summary>
    public SceneObject Tile { get; }

    /// <summary>The card table, where matches begin. Features may use its corners.</summary>
    public SceneObject Table { get; }

    public SceneObject Shortcuts { get; }
    public Carousel<HomePage> Carousel { get; }

    /// <summary>Gives the carousel its height. Several pages have dots below them.</summary>
    public void FitCarousel(int pages)
    {
        var dots = pages > 1 ? 28 : 0;
        Carousel.Object.Active = pages > 0;
        Carousel.Object.Get<FixedSize>()!.Height = 150 + dots;
        Carousel.List.Fill(0, 0, 0, dots);
    }

    public void FitTable()
    {
        var others = new[] { Tile, Shortcuts, Carousel.Object }.Where(it => it.Active).Sum(it => it.Get<FixedSize>()!.Height!.Value + Gap);
        var room = page.ViewLength - 2 * Gap - others;
        // Where nothing scrolls, a tap counts even if the finger moves a little.
        page.IsDraggable = room < SmallestTable;
        var (table, height) = (Table.Get<FixedSize>()!, Math.Clamp(room, SmallestTable, LargestTable));
        page.Content.Get<Line>()!.Padding = new(20, Gap + Math.Max(0, room - height) / 2);
        if (height == table.Height) return;
        table.Height = height;
        // Several events may leave the table little height.
        cards.Active = height - Words > RoomForCards;
        Deal(Math.Clamp((height - Words) / 248, 0.6f, 1));
    }

    /// <summary>
    /// The cards appear as one and spread out. They fill the table whatever their size, and leave its corners free.
    /// </summary>
    void Deal(float scale)
    {
        cards.Scale = new(scale);
        var gap = 95 / scale - 48;
        for (var i = 0; i < Cards.Length; i++)
        {
            var (card, place) = (cards.Children[i], i - 1.5f);
            card.SlideTo(new(place * gap, -7 * place * place), 0.45f).Ease(Easing.OutBack);
            card.TurnTo(-9 * place, 0.45f).Ease(Easing.OutBack);
        }
    }
}
