namespace GinRummy.Game.Tests;

public sealed class SubscriptionTests : IDisposable
{
    readonly GameStage game;
    readonly SubscriptionService service;
    readonly List<StartSubscriptionPurchaseAction> offers = [];

    public SubscriptionTests()
    {
        game = new(bindings =>
        {
            bindings.Single<SubscriptionService>();
            bindings.Map(app => app
                .AddCommand<SubscriptionExpiredAction, SubscriptionExpiredCommand>()
                .AddCommand<CheckSubscriptionExpiredAction, CheckSubscriptionExpiredCommand>());
        });
        service = game.Game.Resolve<SubscriptionService>();
        game.App.AddListener<StartSubscriptionPurchaseAction>((action, _) => offers.Add(action));
        game.Assume(state => state with { currentScene = SceneNames.Home });
    }

    public void Dispose() => game.Dispose();

    object? Text(string id) => game.Game.Resolve<LocalizationService>().GetLocaleData(id);

    void Have(string? id, double seconds) => service.SetSubscriptionData(new()
    {
        availableSubscriptions =
        [
            new() { subscriptionId = "week", subscriptionPurchasable = new() { productId = "vip_week" },
                features = [new("FREE_XP_BOOST"), new("ACTIVITY_BONUS")] },
            new() { subscriptionId = "month", subscriptionPurchasable = new() { productId = "vip_month" },
                features = [new("FREE_XP_BOOST")] },
        ],
        userSubscription = new(id, (long)(game.Test.Time.GetUtcNow().ToUnixTimeSeconds() + seconds)),
    }, new() { features = [new("FREE_XP_BOOST", "month")] });

    [Fact]
    public void A_subscription_ends_on_the_second_and_the_player_is_asked_to_renew_it()
    {
        Have("week", 100);
        game.Test.Play(98);
        Assert.Equal((true, true, "week"), (service.IsActive("FREE_XP_BOOST"), Text("isVipUser"), Text("activeSubscription")));
        Assert.Empty(offers);
        game.Test.Play(3);
        Assert.Equal((false, false, false), (service.IsActive("FREE_XP_BOOST"), Text("isVipUser"), Text("subscription.FREE_XP_BOOST")));
        Assert.Equal(new("week", isRenewal: true), Assert.Single(offers));

        // The next document doesn't have the subscription any more, but the player has yet to be asked about it on this screen.
        Have(null, 0);
        game.Enqueue(new CheckSubscriptionExpiredAction());
        Assert.Equal(2, offers.Count);
        service.ClearExpiredSubscription();
        game.Enqueue(new CheckSubscriptionExpiredAction());
        Assert.Equal(2, offers.Count);
    }

    [Fact]
    public void Players_who_are_searching_for_an_opponent_are_asked_afterwards()
    {
        Have("week", 10);
        game.Assume(state => state with { currentScene = SceneNames.Matchmaking, isSearching = true });
        game.Test.Play(20);
        Assert.Empty(offers);
        game.Enqueue(new CheckSubscriptionExpiredAction());
        Assert.Single(offers);
    }

    [Fact]
    public void A_subscription_renewed_in_time_keeps_running()
    {
        Have("week", 10);
        Have("month", 100);
        game.Test.Play(50);
        Assert.Equal("month", service.Active?.config?.id);
        Assert.Empty(offers);
        // A subscription that ends in this very second no longer counts.
        Have("week", 0);
        Assert.Null(service.Active);
    }

    [Fact]
    public void The_server_decides_which_of_several_subscriptions_with_a_feature_is_offered()
    {
        Have(null, 0);
        Assert.Equal("month", service.GetPreferredPackageContainingFeature("FREE_XP_BOOST")?.id);
        Assert.Equal("week", service.GetPreferredPackageContainingFeature("ACTIVITY_BONUS")?.id);
        Assert.Null(service.GetPreferredPackageContainingFeature("nothing"));
    }
}
