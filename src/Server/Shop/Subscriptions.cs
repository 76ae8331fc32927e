namespace GinRummy.Server;

/// <param name="Features">What the player has as long as it runs, such as "FREE_XP_BOOST".</param>
sealed record Subscription(double Days, string[] Features);

partial class Player
{
    /// <summary>The subscription bought last. It may be over.</summary>
    public string? Subscription { get; set; }

    /// <summary>In Unix seconds.</summary>
    public long SubscribedUntil { get; set; }
}

partial class World
{
    public Subscriptions Subscriptions => field ??= new(this);
}

/// <summary>What players have for as long as they subscribe.</summary>
sealed class Subscriptions(World world)
{
    /// <summary>Whether the player has something by subscription now.</summary>
    /// <param name="late">For how many seconds it still counts after its end.</param>
    public bool Has(Player player, string feature, int late = 0) =>
        player.SubscribedUntil > world.Now - late && player.Subscription is { } name
        && world.Settings.Shop.Subscriptions.TryGetValue(name, out var subscription) && subscription.Features.Contains(feature);

    /// <summary>Begins a subscription, or extends the current one. False: the goods aren't a subscription.</summary>
    public bool Begin(Player player, Goods good)
    {
        if (!world.Settings.Shop.Subscriptions.TryGetValue(good.Name, out var subscription)) return false;
        player.Subscription = good.Name;
        player.SubscribedUntil = Math.Max(world.Now, player.SubscribedUntil)
            + (long)TimeSpan.FromDays(subscription.Days * good.Amount).TotalSeconds;
        return true;
    }
}

partial class Me
{
    public object SubscriptionsInfo
    {
        get
        {
            var (player, isRunning) = (visit.Player, visit.Player.SubscribedUntil > visit.World.Now);
            return new
            {
                AvailableSubscriptions = Settings.Shop.Subscriptions.Select(subscription => new
                {
                    SubscriptionId = subscription.Key,
                    DurationInDays = (int)Math.Ceiling(subscription.Value.Days),
                    IsPurchasable = !isRunning,
                    SubscriptionPurchasable = new { ProductId = ProductOf(subscription.Key) },
                    Features = subscription.Value.Features.Select(name => new { Name = name }),
                }),
                UserSubscription = new { SubscriptionId = isRunning ? player.Subscription : null, ExpireTsInSec = player.SubscribedUntil },
            };

            string ProductOf(string subscription) =>
                Settings.Shop.Products.First(product => product.Goods.ContainsKey(subscription)).Id;
        }
    }
}
