namespace GinRummy.Game;

/// <summary>Pages of the carousel that one feature brings, such as the shop its offers.</summary>
interface IHomePages
{
    IEnumerable<HomePage> Find(AppState state);
}

/// <param name="Button">What its button says, such as a price.</param>
sealed record HomePage(string Picture, string Title, string Note, string Button, Action Clicked);

sealed class HomeCarousel
{
    const float SecondsForEach = 6;

    readonly HomeSceneView view;
    readonly IEnumerable<IHomePages> features;

    public HomeCarousel(HomeSceneView view, IEnumerable<IHomePages> features, IEventStreamDispatcher events)
    {
        (this.view, this.features) = (view, features);
        view.Carousel.Make = _ => new PageRow(events);
        view.Carousel.rotationTime = SecondsForEach;
    }

    public void Update(AppState state)
    {
        var pages = features.SelectMany(feature => feature.Find(state)).ToList();
        view.Carousel.Hidden(pages.Count == 0);
        view.Carousel.SetItems(pages);
        if (pages.Count > 1) view.Carousel.StartAutoRotation();
        else view.Carousel.StopRotation();
    }

    sealed class PageRow(IEventStreamDispatcher events) : Row<HomePage>
    {
        Image picture = null!;
        Label title = null!, note = null!;
        Button button = null!;

        protected override void Created()
        {
            var panel = Object.Add<Image>("Panel").Show(Look.Offer).Fill().Object;
            picture = panel.Add<Image>("Picture").Size(108, 108).At(Corner.Left, 28);
            title = panel.AddText("", Look.Heading, Corner.Left).Fill(164, 20, 20, 100);
            note = panel.AddText("", Look.Note, Corner.Left).Fill(164, 52, 20, 76);
            title.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
            button = panel.AddButton("", ButtonKind.Gold).Size(130, 48).At(Corner.BottomLeft, 164, 16).OnClick(() => events.Enqueue(Item.Clicked));
        }

        protected override void Show(HomePage page)
        {
            picture.Show(page.Picture);
            title.SetText(page.Title);
            note.SetText(page.Note);
            button.SetText(page.Button);
        }
    }
}
