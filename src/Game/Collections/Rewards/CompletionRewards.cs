namespace GinRummy.Game;

/// <summary>Hands out the rewards for full collections and a full album, page by page.</summary>
sealed class CompletionRewardsPopup : PopupScreen<CompletionRewardsView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowCompletionRewardsCommand>()
        .AddCommand<BackButtonAction, StayCommand>();

    protected override void Install(Bindings bindings) => bindings.AddBottomBar("collections");
}

/// <summary>What a pack or a joker has completed. The popup shows it before the player goes on.</summary>
sealed class CompletionRewards(CollectionsService collections, IPopupService popups, IEventStreamDispatcher events)
{
    TaskCompletionSource shown = new();

    public IReadOnlyList<CompletionPage> pages { get; private set; } = [];

    /// <summary>Ends when the player has collected everything, or at once if there is nothing.</summary>
    public async Task Show(FinishedInfo? finished)
    {
        pages = PagesOf(finished);
        if (pages.Count == 0) return;
        shown = new();
        popups.ShowSurely(PopupNames.CollectionsReward);
        // Another screen may close the popup before the player has collected everything.
        await Task.WhenAny(shown.Task, popups.AllClosed.Next());
        events.Enqueue(new CollectionsDataOutdatedAction());
    }

    public void End() => shown.TrySetResult();

    public List<CompletionPage> PagesOf(FinishedInfo? finished)
    {
        var pages = new List<CompletionPage>();
        if (finished == null || collections.album is not { } album) return pages;
        foreach (var info in finished.collectionInAlbumFinishedInfoList)
            if (album.Find(info.collectionInAlbumId) is { } collection)
                pages.Add(new(collection.name, collection.image, [.. info.rewards ?? []]) { isCollection = true });
        // The extra reward for the player's very first collection is shown on its page, and amounts of the same item are added up.
        if (pages is [var first, ..])
            pages[0] = first with
            {
                goods = [.. from good in first.goods.Concat(finished.allTimeFirstCollectionFinishedRewards)
                            group good by good.item.name into same
                            select same.Last() with { changeAmount = same.Sum(good => good.changeAmount) }],
            };
        if (finished.albumFinishedInfo is { finishedDueToPackOpening: true, rewards: { Count: > 0 } prize })
            pages.Add(new(album.name, album.image, prize));
        return pages;
    }
}

sealed record CompletionPage(string name, string image, List<GoodsUpdate> goods) { public bool isCollection; }

/// <summary>Shows the rewards. If that fails, the player simply goes on, since the server has already given them everything.</summary>
sealed class ShowCompletionRewardsCommand(CompletionRewardsView view, CompletionRewards rewards, Popup popup, IEventStreamDispatcher events)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => Show().Forget();

    async Task Show()
    {
        try { await view.Show(rewards.pages); }
        catch (Exception error)
        {
            events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.ShowCompletionRewardsFailed, error.Message));
        }
        finally
        {
            popup.Close();
            rewards.End();
        }
    }
}

/// <summary>The back key does nothing here: the player goes on by collecting their rewards.</summary>
sealed class StayCommand : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action) { }
}

sealed class CompletionRewardsView
{
    readonly SceneObject canvas, page;
    readonly Rays rays;
    readonly Earnings earnings;
    readonly CollectionsStyleService styles;
    readonly RewardPictures pictures;
    readonly LocalizationService texts;

    public CompletionRewardsView(SceneObject canvas, CollectionsStyleService styles, RewardPictures pictures, LocalizationService texts)
    {
        (this.canvas, this.styles, this.pictures, this.texts) = (canvas, styles, pictures, texts);
        canvas.Attach<BannerPause>();
        canvas.AddVeil(new(6, 11, 26, 222));
        rays = canvas.Add<Rays>("Rays").At(0, 200);
        canvas.AddConfetti(Corner.Center, 0, 260);
        page = canvas.Add("Page").Fill();
        earnings = Earnings.Over(canvas);
    }

    public async Task Show(IReadOnlyList<CompletionPage> pages)
    {
        earnings.Hold(pages.SelectMany(page => page.goods));
        canvas.Scene.RestBottomBar();
        foreach (var one in pages) await Show(one);
    }

    async Task Show(CompletionPage content)
    {
        // Since the page before this one, a link may have led elsewhere.
        if (canvas.IsLeft) return;
        page.DestroyChildren();
        texts.Describe(content);
        var names = content.goods.ConvertAll(good => texts.NamePrize(good, "collections.collectionCompletion.rewards"));
        var light = page.Add<Image>("Light").Show(Look.Light).Size(200, 200).At(0, 200);
        light.Object.Add<Image>("Picture").Size(156, 156).Show(content.image);
        page.AddText(texts.Say("collections.collectionCompletion.header"), Look.Title).Size(480, 84).At(0, 34).Fit = new(Shrinks: true);
        page.AddText(texts.Say("collections.collectionCompletion.body"), Look.Body with { Colour = Look.Quiet }).Size(420, 50).At(0, -38);
        var width = Math.Min(136, 490f / content.goods.Count);
        var prizes = content.goods.Select((good, index) => page.AddPrize(pictures.Of(good.item.name), names[index])
            .Size(width - 8, 136).At((index - (content.goods.Count - 1) / 2f) * width, -150).Appear(index)).ToArray();
        var collect = page.AddButton("collections.collect").Size(260, 66).At(Corner.Bottom, 0, BottomNavigationView.Height + 24);
        rays.FadeIn();
        light.Object.Scale = new(0.3f);
        _ = light.ScaleTo(1, 0.35f).Ease(Easing.OutBack);
        canvas.PlaySound(content.isCollection ? "reward" : "win");
        canvas.Throw(content.isCollection ? 8 : 24);
        await collect.Clicked.Next();
        collect.Interactable = false;
        await Task.WhenAll(content.goods.Zip(prizes, (good, prize) => earnings.Collect(prize, good, pictures.Of, styles.FlightOf)));
        await canvas.Stage.Delay(0.25f);
    }
}
