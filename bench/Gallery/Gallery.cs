using SkiaSharp;

namespace GinRummy.Gallery;

/// <summary>Every kind of widget, text and motion on a few pages, each made when it is opened.</summary>
sealed class Gallery
{
    static readonly (string Name, int Suit, Action<SceneObject> Build)[] Pages =
    [
        ("Cards", 0, CardsPage.Build), ("Texts", 1, TextsPage.Build), ("Widgets", 2, WidgetsPage.Build), ("Motion", 3, MotionPage.Build),
        ("Lists", 0, ListPage.Build), ("Kit", 1, KitPage.Build), ("Pictures", 2, PicturesPage.Build),
    ];

    readonly Image backdrop;
    readonly List<(Image Light, Label Name)> tabs = [];
    SceneObject? page;

    public Gallery(Stage stage, string? first = null)
    {
        Stage = stage;
        stage.Pictures.Numbered = TextSprites.Pictures;
        var canvas = stage.Ground.Canvas;
        backdrop = canvas.AddBackdrop(Look.Night);
        var bar = canvas.Add<Image>("Bar").Show(Look.Bar).Along(Edge.Bottom, 110, margin: -600).Object;
        for (var i = 0; i < Pages.Length; i++) AddTab(bar, i);
        Open(Math.Max(0, Array.FindIndex(Pages, page => page.Name == first)));
    }

    public Stage Stage { get; }

    void AddTab(SceneObject bar, int index)
    {
        var tab = bar.Add<Button>(Pages[index].Name).OnClick(() =>
        {
            bar.PlaySound("tap");
            Open(index);
        }).Size(74, 86).At((index - (Pages.Length - 1) / 2f) * 76, 4);
        var light = tab.Object.Add<Image>("Light").Show(Look.Panel).Fill();
        tab.Object.Add<Image>("Suit").Show(CardPictures.Suits[Pages[index].Suit]).Size(30, 30).At(0, 12);
        tabs.Add((light, tab.Object.Add<Label>("Name").Write(Pages[index].Name, Look.Note).Size(86, 20).At(0, -22)));
    }

    public void Open(int index)
    {
        page?.Destroy();
        page = Stage.Ground.Canvas.Add("Page").Fill(0, 0, 0, 110);
        page.SiblingIndex = 1;
        backdrop.Show(index == 0 ? Look.Felt : Look.Night);
        for (var i = 0; i < tabs.Count; i++)
        {
            tabs[i].Light.Enabled = i == index;
            tabs[i].Name.Colour = i == index ? SKColors.White : null;
        }
        Pages[index].Build(page);
    }
}
