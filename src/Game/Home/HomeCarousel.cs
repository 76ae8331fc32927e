namespace GinRummy.Game;

/// <summary>One feature's pages in the carousel, such as the shop's offers.</summary>
interface IHomePages
{
    HomePagesOrder Place { get; }

    IEnumerable<HomePage> Find(AppState state);
}

/// <summary>The order of the features' pages.</summary>
enum HomePagesOrder { Offers, Invitation }

/// <param name="Button">The text of the button, such as a price.</param>
sealed record HomePage(string Picture, string Title, string Note, string Button, Action Clicked)
{
    /// <summary>The text on a ribbon, such as "Best value" on an offer.</summary>
    public string Praise { get; init; } = "";

    /// <summary>When the offer on the page ends, in Unix seconds; 0 if it doesn't.</summary>
    public long EndTs { get; init; }

    /// <summary>The text that counts down to it, if it isn't the usual one.</summary>
    public string EndText { get; init; } = "";

    /// <summary>What the page is built on, if not just the panel.</summary>
    public string? Template { get; init; }

    public ButtonKind Kind { get; init; } = ButtonKind.Gold;
}

sealed class HomeCarousel
{
    const float SecondsForEach = 6, Gap = 16;

    readonly HomeView view;
    readonly IEnumerable<IHomePages> features;
    List<HomePage> pages = [];

    public HomeCarousel(HomeView view, IEnumerable<IHomePages> features, IAssetManager assets, IEventStreamDispatcher events)
    {
        (this.view, this.features) = (view, features.OrderBy(feature => feature.Place));
        view.Carousel.Make = page => new PageRow(page.Kind, assets, events);
        view.Carousel.List.Gap = Gap;
        view.Carousel.rotationTime = SecondsForEach;
    }

    /// <summary>Asks the features for their pages. If none has changed, the carousel stays where it is.</summary>
    public void Update(AppState state)
    {
        var found = features.SelectMany(feature => feature.Find(state)).ToList();
        view.FitCarousel(found.Count);
        if (found.SequenceEqual(pages)) return;
        // After a purchase, the player would otherwise look at whatever took the offer's place.
        if (found.Count < pages.Count) view.Carousel.List.JumpTo(0);
        pages = found;
        view.Carousel.SetItems(pages);
        if (pages.Count > 1) view.Carousel.StartAutoRotation();
        else view.Carousel.StopRotation();
    }

    sealed class PageRow(ButtonKind kind, IAssetManager assets, IEventStreamDispatcher events) : Row<HomePage>
    {
        Image picture = null!;
        Label title = null!, note = null!, praise = null!;
        Countdown end = null!;
        TemplatePlace template = null!;
        Button button = null!;

        protected override void Created()
        {
            var panel = Object.Add<Image>("Panel").Show(Look.Offer).Fill().Object;
            template = panel.Add("Own page").Fill().Attach(new TemplatePlace(assets));
            picture = panel.Add<Image>("Picture").Size(124, 124).At(Corner.Left, 20);
            title = panel.AddText("", Look.Heading, Corner.Left).Fill(164, 20, 20, 100);
            note = panel.AddText("", Look.Note, Corner.Left).Fill(164, 52, 20, 76);
            title.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
            button = panel.AddButton("", kind).Size(140, 52).At(Corner.BottomLeft, 164, 16)
                .OnClick(() => events.Enqueue(Item.Clicked));
            end = panel.AddCountdown().At(Corner.BottomRight, -16, 26);
            end.Finished.AddListener(() => button.Interactable = false);
            praise = panel.AddRibbon("");
            praise.Object.Parent!.At(Corner.TopLeft, 0, -14);
        }

        public override bool Accepts(HomePage page) => page.Kind == kind;

        protected override void Show(HomePage page)
        {
            template.Show(page.Template);
            picture.Show(page.Picture);
            title.SetText(page.Title);
            note.SetText(page.Note);
            button.SetText(page.Button).Interactable = true;
            praise.SetText(page.Praise).Object.Parent!.Active = page.Praise != "";
            end.Key = page.EndText;
            end.Show(page.EndTs);
        }
    }
}
