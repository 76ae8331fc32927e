namespace GinRummy.Game.Tests;

public sealed class AdvertTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly Network network = new();
    readonly Tracked tracked = new();
    readonly GameStage game;
    readonly List<AppError> errors = [];

    public AdvertTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            AudioInstaller.Install(bindings);
            ErrorInstaller.Install(bindings);
            BoostersInstaller.Install(bindings);
            BonusesInstaller.Install(bindings);
            AdvertisingInstaller.Install(bindings);
            bindings.Single<OnboardingService>();
            bindings.Instance<IGraphQlService>(backend);
            bindings.Instance<ITrackingService>(tracked);
            bindings.Instance<IAdvertisingProvider>(network);
            bindings.Screen<PlainScene>(SceneNames.Boot);
            bindings.Screen<PlainScene>(SceneNames.Matchmaking);
        });
        game.App.AddListener<ShowGenericErrorAction>((action, _) => errors.Add(action.error));
        game.Assume(state => state with { online = true });
        game.Game.Resolve<OnboardingService>().SetData(null, ["FtueFinished"]);
        game.Enqueue(new UserDataTakenAction());
        game.Game.Resolve<AdvertisingService>().SetData(new()
        {
            personalized = "TRUE",
            interstitials = new()
            {
                cooldownUntilTs = Now + 100,
                config = new()
                {
                    applovinAdUnitIds = [new("ANDROID", "between")],
                    scenesTransitions = [new(SceneNames.Boot, SceneNames.Matchmaking)]
                }
            },
            video = new()
            {
                config = new()
                {
                    adUnitTypes =
                    [
                        new()
                        {
                            applovinAdUnitIds = [new("android", "rewarded")],
                            handledBonusTypes = ["chipsForVideo", "xpBoostForVideo", "rvTable_1"],
                        },
                    ]
                }
            },
        });
        game.Game.Resolve<ActivityBonusService>()
            .SetBonusData([Bonus("chipsForVideo"), Bonus("rvTable_1"), Bonus("xpBoostForVideo", 1000), Bonus("trophyBoostForVideo")]);
        game.Open(SceneNames.Boot);
    }

    public void Dispose() => game.Dispose();

    long Now => game.Test.Time.GetUtcNow().ToUnixTimeSeconds();
    bool IsClear => !game.Popups.IsAnyVisible;

    ActivityBonus Bonus(string type, long wait = 0) => new() { type = type, interactable = true, nextClaimingTs = Now + wait };

    /// <summary>There is such a booster, but the player has none.</summary>
    void Know(string booster, string type) => game.Game.Resolve<InventoryService>().Initialize(UserInventory.From(new()
    {
        inventoryCategories = [new() { category = type, items = [new() { name = booster, type = type }] }]
    }), null);

    static SoftCurrencyShopItem Sell(string booster) =>
        new() { externalId = booster, shopGoods = [new() { itemName = booster, amount = 1 }], price = 5, billingCurrency = "gems" };

    void Start(string type)
    {
        game.Enqueue(new StartRewardedVideoAction(type, "here"));
        game.Test.Play(1);
    }

    void ConfirmError()
    {
        game.Test.Stage.Scenes[PopupNames.ErrorMessage]!.Canvas.All<Button>().Last(button => button.Object.IsActive).Click();
        game.Test.Play(1);
        Assert.True(IsClear);
    }

    void Grant(string goods) => backend.Answer("claimActivityBonusOfType",
        $$$"""{"data": {"claimActivityBonusOfType": {"nextClaimingTsInSec": {{{Now + 60}}}, "goodsUpdates": [{{{goods}}}]} } }""");

    [Fact]
    public void Only_a_video_watched_to_the_end_brings_its_bonus_and_only_once()
    {
        Start("chipsForVideo");
        network.Showing!.SetResult(false);
        game.Test.Play(1);
        Assert.True(IsClear);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("claimActivityBonusOfType"));

        Start("chipsForVideo");
        network.Showing!.SetResult(true);
        game.Test.Play(1);
        Assert.False(IsClear);
        Assert.Contains("\"source\":\"here\"", Assert.Single(backend.Requests, request => request.Contains("claimActivityBonusOfType")));
        Grant("""{"changeAmount": 250, "item": {"name": "chips"}}""");
        game.Test.Play(1);
        Assert.True(IsClear);

        // The next video isn't due yet.
        Start("chipsForVideo");
        Assert.Equal([AppError.RewardedVideoOnCooldown], errors);
        ConfirmError();
        Assert.Equal(["Video_Ad_Started", "Abort_Video_Ad", "Video_Ad_Started", "Video_Ad_Finished"],
            tracked.Events.Select(entry => entry.Name)
                .Where(name => name is "Video_Ad_Started" or "Video_Ad_Finished" or "Abort_Video_Ad"));
        // Videos are reported when somebody waits for them, and adverts between two scenes also when they are loaded in advance.
        game.Game.Resolve<RewardedVideoService>().SetData(
            [new() { applovinAdUnitIds = [new("android", "early video")], isPreloadingEnabled = true }]);
        game.Test.Play(1);
        Assert.Equal(2, tracked.Events.Count(entry => entry.Name == "Video_Ad_Loaded"));
        game.Game.Resolve<InterstitialService>().SetData(new()
        {
            config = new() { applovinAdUnitIds = [new("android", "early")], trigger = ["Play"], isPreloadingEnabled = true },
        });
        game.Test.Play(1);
        Assert.Single(tracked.Events, entry => entry.Name == "Interstitial_Loaded");
    }

    [Fact]
    public void A_video_brings_its_bonus_even_if_a_link_has_led_the_player_elsewhere_meanwhile()
    {
        Start("chipsForVideo");
        game.Open(SceneNames.Matchmaking);
        network.Showing!.SetResult(true);
        game.Test.Play(1);
        Assert.Single(backend.Requests, request => request.Contains("claimActivityBonusOfType"));
    }

    [Theory]
    [InlineData("chipsForVideo", false, "RewardedVideoLoadingFailed")]
    [InlineData("chipsForVideo", true, "RewardedVideoDisplayFailed")]
    [InlineData("trophyBoostForVideo", true, "RewardedVideoOnCooldown")]
    [InlineData("xpBoostForVideo", true, "RewardedVideoOnCooldown")]
    [InlineData("", true, "RewardedVideoOnCooldown")]
    public void A_video_that_never_arrives_leaves_no_popup_that_cannot_be_closed(string type, bool answers, string error)
    {
        network.Answers = answers;
        Start(type);
        network.Showing?.SetException(new AdvertException("no"));
        game.Test.Play(8);
        Assert.Equal(error, Assert.Single(errors).Name);
        ConfirmError();
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public void The_outcome_of_another_present_does_not_end_a_video(bool isGranted)
    {
        game.Enqueue(new ClaimActivityBonusAction("common"));
        Start("chipsForVideo");
        if (isGranted) Grant("""{"changeAmount": 250, "item": {"name": "chips"}}""");
        else backend.Fail("claimActivityBonusOfType", status: 400);
        game.Test.Play(1);
        Assert.False(IsClear);
        network.Showing!.SetResult(true);
        game.Test.Play(1);
        Assert.Contains("chipsForVideo", backend.Requests[^1]);
        Grant("""{"changeAmount": 250, "item": {"name": "chips"}}""");
        game.Test.Play(1);
        Assert.True(IsClear);
    }

    [Fact]
    public void A_booster_can_still_be_bought_when_its_video_fails()
    {
        Know("xp_boost", "xpBoost");
        game.Game.Resolve<ActivityBonusService>().SetBonusData([Bonus("xpBoostForVideo")]);
        game.Enqueue(new BoosterForRewardedVideoPopupRequestedAction(Sell("xp_boost")));
        game.Test.Play(1).Tap("boosterForRV.popup.watch").Play(1);
        network.Showing!.SetException(new AdvertException("no"));
        game.Test.Play(1);
        game.Test.Stage.Scenes[PopupNames.ErrorMessage]!.Canvas.All<Button>().Last(button => button.Object.IsActive).Click();
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.BoosterForRewardedVideo));
        game.Test.Tap("boosterForRV.popup.watch").Play(1);
        network.Showing!.SetResult(true);
        game.Test.Play(1);
        Grant("""{"changeAmount": 1, "item": {"name": "xp_boost", "amount": 1}}""");
        game.Test.Play(1);
        Assert.True(IsClear);
        Assert.Equal(1, game.Game.Resolve<InventoryService>().GetBalance("xp_boost"));
    }

    [Fact]
    public void A_new_text_can_say_what_a_video_brings_and_what_gems_buy_instead()
    {
        game.Reword("boosterForRV.popup.description.format",
            "{boosterForRV.popup.freeBooster.amount.value} for a video, {boosterForRV.popup.purchaseBooster.amount.value} for "
            + "{boosterForRV.popup.purchaseBooster.price.value} {boosterForRV.popup.purchaseBooster.price.currency}");
        Know("xp_boost", "xpBoost");
        game.Game.Resolve<ActivityBonusService>()
            .SetBonusData([new() { type = "xpBoostForVideo", interactable = true, rewards = [new("xp_boost", 2)] }]);
        game.Enqueue(new BoosterForRewardedVideoPopupRequestedAction(Sell("xp_boost")));
        game.Test.Play(1);
        Assert.Contains("2 for a video, 1 for 5 gems",
            game.Test.Stage.Scenes[PopupNames.BoosterForRewardedVideo]!.Canvas.All<Label>().Select(label => label.Text));
    }

    /// <param name="seconds">Until its time.</param>
    [Theory]
    [InlineData(5, true), InlineData(5, false), InlineData(-5, false)]
    public void A_free_booster_can_be_had_at_its_time_and_ends_nobodys_game_if_the_server_keeps_it_back(int seconds, bool isGiven)
    {
        Know("xp_boost", "xpBoost");
        game.Game.Resolve<ActivityBonusService>()
            .SetBonusData([new() { type = "xpBoostForVideo", interactable = isGiven, nextClaimingTs = Now + seconds }]);
        game.Enqueue(new BoosterForRewardedVideoPopupRequestedAction(Sell("xp_boost")));
        game.Test.Play(8);
        Assert.Equal(isGiven, game.Test.Find("boosterForRV.popup.watch").Get<Button>()!.Interactable);
        Assert.Equal(!isGiven, game.Test.Stage.Scenes[PopupNames.BoosterForRewardedVideo]!.Canvas.All<Label>()
            .Any(label => label.IsRunning && label.Text == "boosterForRV.popup.none"));
        game.Test.Tap("Close").Play(1);
        Assert.True(IsClear);
    }

    [Fact]
    public void No_second_video_is_shown_while_the_bonus_for_the_first_is_on_its_way()
    {
        Start("chipsForVideo");
        network.Showing!.SetResult(true);
        game.Test.Play(17);
        Assert.True(IsClear);
        Start("chipsForVideo");
        Assert.Equal([AppError.RewardedVideoOnCooldown], errors);
    }

    [Fact]
    public void A_late_bonus_closes_no_popup_about_another_booster()
    {
        Know("trophy_boost", "trophyBoost");
        game.Game.Resolve<ActivityBonusService>().SetBonusData([Bonus("xpBoostForVideo")]);
        Start("xpBoostForVideo");
        network.Showing!.SetResult(true);
        game.Test.Play(17);
        game.Enqueue(new BoosterForRewardedVideoPopupRequestedAction(Sell("trophy_boost")));
        game.Test.Play(1);
        Grant("""{"changeAmount": 1, "item": {"name": "xp_boost", "amount": 1}}""");
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.BoosterForRewardedVideo));
    }

    [Fact]
    public void A_booster_that_is_bought_late_is_not_sold_a_second_time()
    {
        game.Assume(state => state with { hardCurrencyBalance = 10 });
        var booster = Sell("xp_boost");
        game.Enqueue(new BoosterForRewardedVideoPopupRequestedAction(booster));
        game.Test.Play(1);
        game.Enqueue(new BuyBoosterAction(booster));
        game.Test.Play(17);
        backend.Answer("v4/purchase", """[{"state": "accepted", "goodsUpdates": []}]""");
        game.Test.Play(6);
        Assert.True(IsClear);
    }

    [Theory]
    [InlineData("ads.consent.accept", "true"), InlineData("ads.consent.decline", "false")]
    public void Adverts_are_personal_only_for_players_who_want_that(string answer, string isAccepted)
    {
        game.Game.Resolve<AdvertisingService>().SetData(new() { personalized = "PENDING" });
        game.Enqueue(new AdsConsentFlowStartDeeplinkAction(null));
        game.Test.Play(1).Tap(answer).Play(0.5);
        Assert.True(IsClear);
        Assert.Contains($"\"accepted\":{isAccepted}", backend.Requests[^1]);
        // A match can end before the server has heard that.
        game.Game.Resolve<AdvertisingService>().SetData(new() { personalized = "PENDING" });
        game.Enqueue(new AdsConsentFlowStartDeeplinkAction(null));
        game.Test.Play(1);
        Assert.True(IsClear);
    }

    [Fact]
    public void Nobody_is_kept_from_a_table_by_a_video_that_fails()
    {
        network.Answers = false;
        Start("rvTable_1");
        game.Test.Play(8);
        Grant("""{"changeAmount": 100, "item": {"name": "chips"}}""");
        game.Test.Play(2);
        Assert.Equal((SceneNames.Matchmaking, true), (game.Scenes.currentSceneName, game.Dispatcher.AppState.match.skipsBoosters));
        Assert.Empty(errors);
    }

    [Fact]
    public void Adverts_between_scenes_follow_the_server_and_nobody_waits_for_a_silent_network()
    {
        // The game was started too recently for an advert.
        game.Open(SceneNames.Matchmaking);
        Assert.Null(network.Showing);

        game.Open(SceneNames.Boot).Test.Play(100);
        game.Scenes.Open(SceneNames.Matchmaking);
        game.Test.Play(2);
        Assert.Equal(SceneNames.Boot, game.Dispatcher.AppState.currentScene);
        network.Showing!.SetResult(true);
        game.Test.Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Dispatcher.AppState.currentScene);
        backend.Answer("adsUpdateDisplayed", """
            {"data": {"adsUpdateDisplayed": {"personalized": "TRUE", "interstitials": {"cooldownUntilTs": 0, "config":
            {"applovinAdUnitIds": [{"platform": "android", "adUnitId": "between"}], "scenesTransitions": [{"from": "Boot_Beta", "to": "Matching_4"}]}}}}}
            """);

        network.Answers = false;
        game.Open(SceneNames.Boot);
        game.Scenes.Open(SceneNames.Matchmaking);
        game.Test.Play(8);
        Assert.Equal(SceneNames.Matchmaking, game.Dispatcher.AppState.currentScene);
    }

    sealed class Network : IAdvertisingProvider
    {
        public bool Answers { get; set; } = true;
        public TaskCompletionSource<bool>? Showing { get; private set; }

        public void SetUserConsent(bool hasUserConsent) { }
        public Task<AdInfo> Load(string adUnitId) =>
            Answers ? Task.FromResult(new AdInfo("", "", adUnitId)) : new TaskCompletionSource<AdInfo>().Task;
        public Task<bool> Show(string adUnitId, System.Action clicked) => (Showing = new()).Task;
    }
}
