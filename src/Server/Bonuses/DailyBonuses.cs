using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/dailybonus.json.</summary>
    public required DailyBonusSettings DailyBonus { get; init; }
}

/// <param name="FromFirstDay">
/// Whether new players get a bonus on their first day. Otherwise they get the first one on the next day, since their first evening brings
/// them enough.
/// </param>
/// <param name="Subscription">The subscription feature that doubles the bonus.</param>
/// <param name="Days">After the last one, the first comes again.</param>
sealed record DailyBonusSettings(bool FromFirstDay, string Subscription, BonusDay[] Days) : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized() =>
        Settings.CheckLength("The number of dailyBonus.days.cards", Days.Select(day => day.Cards.Length).DefaultIfEmpty().Min());
}

/// <param name="Tier">How grand the day looks in the client, from 0 to 2.</param>
/// <param name="Cards">The amounts on the day's cards. The player gets one of them.</param>
sealed record BonusDay(int Tier, string Item, long[] Cards);

/// <summary>How many days in a row a player has come, and today's bonus.</summary>
sealed class DailyBonus
{
    /// <summary>The day that this is for, counted from 1970. 0: the player is new.</summary>
    public long Date { get; set; }

    /// <summary>Counted from 0.</summary>
    public int Day { get; set; }

    /// <summary>Which of the day's cards the player will find.</summary>
    public int Card { get; set; }

    /// <summary>How many percent more chips the player's division adds.</summary>
    public int League { get; set; }

    /// <summary>What the player got. Null until they take it.</summary>
    public Goods[]? Granted { get; set; }
}

partial class Player
{
    public DailyBonus DailyBonus { get; set; } = new();
}

partial class World
{
    public DailyBonuses DailyBonuses => field ??= new(this);
}

/// <summary>Draws each player's card of the day.</summary>
sealed class DailyBonuses(World world) : Feature
{
    /// <summary>
    /// For how many seconds after midnight yesterday's cards, if none was picked, become today's: the player may be looking at them.
    /// </summary>
    const int Grace = 10 * 60;

    readonly DailyBonusSettings settings = world.Settings.DailyBonus;

    public override void CatchUp(Player player)
    {
        var today = world.Today;
        var before = player.DailyBonus;
        // The settings may have fewer days or cards than when this bonus was drawn.
        before.Day = Math.Min(before.Day, settings.Days.Length - 1);
        before.Card = Math.Min(before.Card, settings.Days[before.Day].Cards.Length - 1);
        // The clock was ahead when the player got it, or is behind now.
        if (before.Date > today + 1) before.Date = today;
        // If the clock was put back over midnight, tomorrow's bonus is already there. It counts for today too.
        if (before.Date == today || before.Date == today + 1) return;
        if (before.Granted == null && before.Date == today - 1 && world.Now - world.BeginOf(today) < Grace)
        {
            before.Date = today;
            return;
        }
        // Players who miss a day start again with the first. After a journey to another time zone, a match shows that they haven't.
        var isNext = before.Date == today - 1 || world.DayOf(player.LastMatch) == today - 1;
        var day = isNext && before.Granted is { Length: > 0 } ? (before.Day + 1) % settings.Days.Length : 0;
        player.DailyBonus = new()
        {
            Date = today,
            Day = day,
            Card = world.Random.Next(settings.Days[day].Cards.Length),
            // The season may end while the player is looking at the cards.
            League = world.Leagues.BonusOf(player),
            Granted = before.Date == 0 && !settings.FromFirstDay ? [] : null,
        };
    }

    /// <summary>What a player's card brings, and what their division and a subscription add to it.</summary>
    public IEnumerable<(string Feature, Goods Goods)> Describe(Player player)
    {
        var day = settings.Days[player.DailyBonus.Day];
        var goods = new Goods(day.Item, day.Cards[player.DailyBonus.Card]);
        yield return ("DEFAULT", goods);
        if (goods.Name == "chips" && player.DailyBonus.League is > 0 and var percent)
            yield return ("LEAGUE", goods with { Amount = goods.Amount * percent / 100 });
        if (world.Subscriptions.Has(player, settings.Subscription)) yield return ("SUBSCRIPTION", goods);
    }
}

partial class Me
{
    public object ConsecutiveActivityBonus
    {
        get
        {
            var (bonus, days) = (visit.Player.DailyBonus, Settings.DailyBonus.Days);
            return new
            {
                Status = bonus.Granted == null ? "collectable" : "not_collectable",
                BonusDayCount = days.Length,
                FeatureRewards = visit.World.DailyBonuses.Describe(visit.Player).Select(part => new
                {
                    BaseValue = part.Goods.Amount,
                    FeatureName = part.Feature,
                    Multiplier = 1,
                    part.Goods.Name,
                    Total = part.Goods.Amount,
                }),
                BonusDayInformation = days.Select((day, i) => new
                {
                    BonusDay = i + 1,
                    IsCurrentBonusDay = i == bonus.Day,
                    RewardTier = day.Tier,
                    RandomRewardList = day.Cards.Select(
                        (amount, card) => new { Tier = TierOf(card, day.Cards.Length), Reward = new Goods(day.Item, amount) }),
                }),
            };
        }
    }

    /// <summary>The last card of a day is gold, and those just before it are silver.</summary>
    static int TierOf(int card, int cards) => card == cards - 1 ? 2 : card >= cards / 2 ? 1 : 0;
}

partial class Mutation
{
    /// <summary>A client that asks again gets the same answer, and the player nothing more.</summary>
    [Asked]
    public object GrantConsecutiveActivityBonus()
    {
        var (player, world) = (visit.Player, visit.World);
        if (player.DailyBonus.Granted == null)
        {
            player.DailyBonus.Granted = [.. world.DailyBonuses.Describe(player).Select(part => part.Goods)];
            world.Inventory.Grant(player, player.DailyBonus.Granted);
        }
        return new
        {
            Status = "granted",
            ShopGoodUpdates = player.DailyBonus.Granted.Select(good => world.Inventory.Describe(player, good)),
        };
    }
}
