namespace GinRummy.Game.Tests;

public sealed class ActiveEffectTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public ActiveEffectTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            bindings.Single<OnboardingService>();
            BoostersInstaller.Install(bindings);
            EffectsInstaller.Install(bindings);
            bindings.Screen<BoosterRoom>("Boosters");
        });
        game.Assume(state =>
        {
            state.SetInventory(new()
            {
                inventoryCategories = [new() { category = "boosters", items =
                [
                    new() { name = "xp_boost", type = "xpBoost", amount = 1 }, new() { name = "xp_gift", type = "xpBoost" },
                    new() { name = "trophy_boost", type = "trophyBoost", amount = 1 },
                ] }]
            });
            state.booster = new(true, 0, false);
            state.featureItems = [new() { automatchParameter = "boost", items = ["xp_boost", "xp_gift", "trophy_boost"] }];
            return state;
        });
        game.Game.Resolve<InventoryService>().Initialize(game.Dispatcher.AppState.inventory!, null);
    }

    public void Dispose() => game.Dispose();

    ActiveEffectService Effects => game.Game.Resolve<ActiveEffectService>();
    long Now => game.Test.Time.GetUtcNow().ToUnixTimeSeconds();

    void Begin(long expireTs, long? nextClaimingTs = null, string configuration =
        """{"id": "hour", "actions": ["collect", "xp_boost"], "item": "xp_boost", "weight": 3}""") => Effects.SetData(
        [new() { effectType = "free", expireTs = expireTs, effectData = new() { bonusId = "hour", nextClaimingTs = nextClaimingTs } }],
        Json.Read<ActiveEffectsConfigDTO>($$"""{"effects": [{{configuration}}]}"""));

    /// <param name="item">What the lobby hears of, if anything.</param>
    [Theory]
    [InlineData("xp_boost"), InlineData("xp_gift"), InlineData("")]
    public void A_booster_is_free_while_its_effect_lasts_and_deselected_afterwards_and_others_stay_chosen(string item)
    {
        game.Open("Boosters");
        foreach (var own in new[] { "trophy_boost", "xp_boost" })
            game.Enqueue(new ActivateBoosterAction(game.Game.Resolve<InventoryService>().GetItem(own)!));
        Begin(Now + 30, configuration: $$"""{"id": "hour", "actions": ["xp_boost"], "item": "{{item}}"}""");
        game.Test.Play(20);
        var booster = game.Game.Resolve<BoosterShelf>().Of(game.Dispatcher.AppState)[0];
        Assert.Equal((true, true, Now + 10), (booster.isFree, booster.isActive, booster.freeUntil));
        Assert.Equal($"trophy_boost {item}".Trim(), Chosen());
        game.Test.Play(12);
        booster = game.Game.Resolve<BoosterShelf>().Of(game.Dispatcher.AppState)[0];
        Assert.Equal((false, false, 0L), (booster.isFree, booster.isActive, booster.freeUntil));
        Assert.Equal("trophy_boost", Chosen());
        Assert.Empty(Effects.All);

        string Chosen() => string.Join(' ', game.Dispatcher.AppState.activeBoosters!.Select(booster => booster.item.name));
    }

    [Fact]
    public void The_effect_of_an_item_counts_as_soon_as_it_is_used_whatever_the_item_is_called()
    {
        Begin(Now - 1);
        game.Enqueue(new InventoryItemConsumedAction("xp_gift"));
        game.Test.Frame();
        backend.Answer("activeEffects",
            $$$"""{"data": {"me": {"activeEffects": [{"expireTs": {{{Now + 30}}}, "effectData": {"bonusId": "hour"} }]} } }""");
        game.Test.Frame();
        Assert.True(game.Game.Resolve<BoosterShelf>().Of(game.Dispatcher.AppState)[0].isFree);
    }

    [Fact]
    public void Free_boosters_of_a_subscription_do_not_count_in_towers_but_those_of_an_effect_do()
    {
        game.Game.Resolve<SubscriptionService>().SetSubscriptionData(new()
        {
            availableSubscriptions = [new() { subscriptionId = "week", features = [new(SubscriptionFeature.FreeXPBoost)] }],
            userSubscription = new("week", Now + 1000),
        }, null);
        game.Open("Boosters");
        Assert.True(IsUsed(isTower: false));
        Assert.False(IsUsed(isTower: true));
        Begin(Now + 30);
        Assert.True(IsUsed(isTower: true));

        bool IsUsed(bool isTower)
        {
            game.Assume(state => state with { match = new() { tower = isTower ? 1 : null } });
            game.Enqueue(new SceneReadyAction());
            return game.Dispatcher.AppState.HasActiveBooster("xp_boost");
        }
    }

    [Theory]
    [InlineData(1_700_000_000_999, "nextClaimingTs", 1_700_000_000L), InlineData(1_700_000_000L, "nextClaimingTs", 1_700_000_000L)]
    [InlineData(null, "nextClaimingTs", null), InlineData(1_700_000_000_999, "expireTs", 5L), InlineData(null, "", 5L)]
    public void Times_are_understood_in_seconds_and_in_milliseconds(long? next, string displayed, long? expected)
    {
        Begin(5, next, $$"""{"id": "hour", "displayedTime": "{{displayed}}" }""");
        Assert.Equal(expected, Effects.All[0].DisplayTs);
    }

    [Fact]
    public void Home_shows_presents_and_the_effects_that_have_a_picture()
    {
        game.Open(SceneNames.Home);
        Begin(Now + 60);
        Assert.NotNull(Find());
        Begin(Now + 60, configuration: """{"id": "hour", "actions": "xp_boost"}""");
        Assert.Null(Find());
        game.Reword("home.shortcuts.hour.countdown", "Soon over");
        Begin(Now + 60, configuration: """{"id": "hour", "actions": "xp_boost", "prefabUrl": "BoosterXpIcon.png"}""");
        Assert.Equal("Soon over", Find()!.All<Countdown>().Single().Object.All<Label>().Single().Text);
        // A tap explains it if there is a text about it.
        game.Test.Tap("hour").Play(0.5);
        Assert.Null(game.Test.Stage.Scenes.Named("Flyout"));
        game.Reword("effects.hour", "Double XP");
        game.Test.Tap("hour").Play(0.5);
        Assert.NotNull(game.Test.Stage.Scenes.Named("Flyout"));

        SceneObject? Find()
        {
            game.Test.Play(0.1);
            return game.Test.Stage.Scenes[SceneNames.Home]!.Canvas.Named("Effects")!.Named("hour");
        }
    }

    [Fact]
    public void A_present_is_collected_once_and_the_last_one_leaves_nothing_to_wait_for()
    {
        var (bonuses, heard) = (game.Game.Resolve<LimitedConsecutiveBonusService>(), new List<string>());
        game.App.AddListener<ClaimedLimitedConsecutiveBonusAction>((action, _) => heard.Add($"{action.bonus.grantedItem!.changeAmount}"));
        game.App.AddListener<FailedLimitedConsecutiveBonusClaimAction>((_, _) => heard.Add("failed"));
        Begin(Now + 1000, Now * 1000, """{"id": "hour", "displayedTime": "nextClaimingTs", "actions": "collect"}""");
        Claim("""{"bonusId": "hour", "grantedItem": {"changeAmount": 0, "item": {"name": "gems"}}}""");
        Assert.True(Effects.IsEffectActive(Effects.All[0]));
        Claim(
            $$"""{"bonusId": "hour", "grantedItem": {"changeAmount": 20, "item": {"name": "gems"} }, "nextBonus": {"bonusId": "hour", "nextClaimingTs": {{(Now + 60) * 1000}} } }""");
        Assert.Equal(Now + 60, Effects.All[0].DisplayTs);
        Claim("""{"bonusId": "hour", "grantedItem": {"changeAmount": 30, "item": {"name": "gems"}}, "nextBonus": null}""");
        Assert.False(Effects.IsEffectActive(Effects.All[0]));
        Assert.Equal(["failed", "20", "30"], heard);
        Assert.Equal(3, backend.Requests.Count(request => request.Contains("claim")));

        void Claim(string answer)
        {
            for (var i = 0; i < 2; i++) bonuses.Claim("hour").Forget();
            backend.Answer("claimLimitedConsecutiveBonus", $$"""{"data": {"claimLimitedConsecutiveBonus": {{answer}} } }""");
            game.Test.Frame();
        }
    }

    sealed class BoosterRoom : SceneScreen<BoosterRoom.View>
    {
        protected override void Map(DispatcherConfig config) =>
            config.AddReducer<SceneReadyAction, BoosterReducer>().MapBoosters<Nothing>();

        internal sealed class View;

        sealed class Nothing : ICommand<Action>
        {
            public void Execute(AppState state, Action action) { }
        }
    }
}
