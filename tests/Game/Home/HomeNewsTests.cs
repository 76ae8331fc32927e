namespace GinRummy.Game.Tests;

public sealed class HomeNewsTests : IDisposable
{
    static readonly HomeNewsOrder[] Places = [HomeNewsOrder.Referral, HomeNewsOrder.AdvertsConsent, HomeNewsOrder.SeasonEnd];

    readonly List<string> seen = [];
    readonly GameStage game;

    public HomeNewsTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            foreach (var place in Places)
            {
                bindings.Screen<PlainPopup>($"{place}");
                bindings.Instance<IHomeNews>(new News(place, () => game!.Popups));
            }
            bindings.Screen<PlainPopup>("Campaign");
            bindings.Screen<PlainPopup>("Present");
            bindings.Screen<PlainScene>("Elsewhere", SceneKind.HasBars);
            // If a feature has no news, the next one has its turn.
            bindings.Instance<IHomeNews>(new News(HomeNewsOrder.Campaign, null));
        });
        game.Game.Resolve<DeeplinkDispatcher>().Initialize();
        game.App.AddListener<RawDeeplinkAction>((action, _) => seen.Add(action.deeplink));
        game.App.AddListener<CheckSubscriptionExpiredAction>((_, _) => seen.Add("subscription"));
    }

    public void Dispose() => game.Dispose();

    string Open => string.Join(" ", Places.Select(place => $"{place}").Append("Campaign").Append("Present").Where(game.Popups.IsVisible));

    [Fact]
    public void News_is_shown_one_by_one_and_the_link_is_followed_last()
    {
        game.Assume(state => state with { pushDeeplink = "gin://?to=shop" });
        game.Open(SceneNames.Home).Test.Play(1);
        Assert.Equal("AdvertsConsent", Open);
        // What arrives meanwhile has its own turn, too, but only one if it arrives twice.
        var late = new News(HomeNewsOrder.Campaign, () => game.Popups);
        var news = game.Test.Stage.Scenes[SceneNames.Home]!.Find<Context>()!.Container!.Resolve<HomeNews>();
        news.Add(late);
        news.Add(late);
        Close("AdvertsConsent");
        Assert.Equal("Campaign", Open);
        Close("Campaign");
        Assert.Equal("SeasonEnd", Open);

        // A popup opened by another one belongs to the same turn, so the next news waits for it.
        game.Popups.Close("SeasonEnd");
        game.Popups.Show("Present");
        game.Test.Play(2);
        Assert.Equal("Present", Open);
        Close("Present");
        Assert.Equal("Referral", Open);
        Assert.Empty(seen);
        Close("Referral");
        Assert.Equal("", Open);

        game.Popups.Show("Present");
        Close("Present");
        Assert.Equal(["gin://?to=shop"], seen);
        Assert.Null(game.Dispatcher.AppState.pushDeeplink);
    }

    [Fact]
    public void Whoever_goes_on_from_the_news_sees_the_rest_at_home()
    {
        game.Open(SceneNames.Home).Test.Play(1);
        game.Popups.Close("AdvertsConsent");
        game.Scenes.Open("Elsewhere");
        game.Test.Play(2);
        Assert.Equal("", Open);
        game.Scenes.Open(SceneNames.Home);
        game.Test.Play(1);
        foreach (var place in Places.Order()) Close($"{place}");
        Assert.Equal(["subscription"], seen);
    }

    void Close(string popup)
    {
        game.Test.Play(1);
        game.Popups.Close(popup);
        game.Test.Play(1);
    }

    sealed class News(HomeNewsOrder place, Func<IPopupService>? popups) : IHomeNews
    {
        public HomeNewsOrder Place => place;
        public void Show(AppState state) => popups?.Invoke().Show($"{place}");
    }
}
