using System.Text.Json;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/inventory.json.</summary>
    public required Dictionary<string, Effect> Effects { get; init; }
}

/// <summary>Something that a player benefits from for a while.</summary>
/// <param name="Boosters">Boosters that cost nothing while the effect lasts.</param>
sealed record Effect(double Hours, string[]? Boosters = null);

/// <param name="Until">When the effect ends, in Unix seconds.</param>
/// <param name="NextPresent">When the player may take the next present, in Unix seconds.</param>
sealed record RunningEffect(long Until, long NextPresent = 0, int PresentsLeft = 0);

partial class Player
{
    /// <summary>By the name of what was used or bought. Some may be over.</summary>
    public Dictionary<string, RunningEffect> Effects { get; set; } = [];
}

partial class World
{
    public Effects Effects => field ??= new(this);
}

/// <summary>Items that have an effect for a while as soon as they are used.</summary>
sealed class Effects(World world) : Feature
{
    /// <summary>For how many more seconds a free booster stays free, since the lobby hears of the player's choice a little later.</summary>
    const int Delay = 120;

    public static readonly TimeSpan BetweenPresents = TimeSpan.FromHours(20);

    Dictionary<string, Goods[]>? presents;

    public override void CatchUp(Player player)
    {
        foreach (var (name, effect) in player.Effects.ToArray())
            player.Effects[name] = effect with
            {
                NextPresent = world.AtMost(effect.NextPresent, BetweenPresents),
                // Presents were paid for. They wait until the player comes for them, and a game that is running hears of it in time.
                Until = effect.PresentsLeft > 0 && effect.Until <= world.In(LengthOf(name) / 2) ? world.In(LengthOf(name)) : effect.Until,
            };
    }

    TimeSpan LengthOf(string effect) => TimeSpan.FromHours(world.Settings.Effects.GetValueOrDefault(effect)?.Hours ?? 0);

    /// <summary>The time that is left from an earlier use is added.</summary>
    public override bool Use(Player player, Goods good)
    {
        if (!world.Settings.Effects.ContainsKey(good.Name)) return false;
        var before = player.Effects.GetValueOrDefault(good.Name);
        if (before == null || before.Until <= world.Now) before = new(world.Now, world.Now);
        player.Effects[good.Name] = before with
        {
            Until = before.Until + (long)(LengthOf(good.Name) * good.Amount).TotalSeconds,
            PresentsLeft = before.PresentsLeft + PresentsOf(good.Name).Length * (int)good.Amount,
        };
        return true;
    }

    /// <summary>Whether a booster costs the player nothing.</summary>
    public bool IsFree(Player player, string booster) =>
        BoostersOf(player, Delay).Contains(booster)
        || world.Catalogue.Find(booster)?.ClientConfig.GetValueOrDefault("vipFeature") is { } feature
            && world.Subscriptions.Has(player, feature, Delay);

    /// <summary>The boosters that cost nothing because of an effect that is running.</summary>
    /// <param name="late">For how many seconds an effect still counts after its end.</param>
    public IEnumerable<string> BoostersOf(Player player, int late = 0) =>
        player.Effects.Where(effect => effect.Value.Until > world.Now - late)
            .SelectMany(effect => world.Settings.Effects.GetValueOrDefault(effect.Key)?.Boosters ?? []);

    /// <summary>The presents that an effect brings, day by day, as listed in the client's configuration.</summary>
    public Goods[] PresentsOf(string effect) => (presents ??= ReadPresents()).GetValueOrDefault(effect, []);

    /// <summary>Null if there is none left.</summary>
    public Goods? NextPresentOf(string effect, RunningEffect running) =>
        running.PresentsLeft > 0 && PresentsOf(effect) is { Length: > 0 } all
            ? all[(all.Length - running.PresentsLeft % all.Length) % all.Length] : null;

    Dictionary<string, Goods[]> ReadPresents() =>
        world.Configuration["limited_consecutive_bonus_config"]?["bonusList"].Deserialize<DailyPresents[]>(Json.Options)
        ?.ToDictionary(bonus => bonus.ItemNameToEnableFeature, bonus => bonus.CollectableItemsPerDay) ?? [];

    sealed record DailyPresents(string ItemNameToEnableFeature, Goods[] CollectableItemsPerDay);
}

partial class Me
{
    public IEnumerable<object> ActiveEffects =>
        from entry in visit.Player.Effects
        let present = visit.World.Effects.NextPresentOf(entry.Key, entry.Value)
        where entry.Value.Until > visit.World.Now && (present != null || visit.World.Effects.PresentsOf(entry.Key).Length == 0)
        select new
        {
            EffectType = present == null ? "boosters" : "presents",
            ExpireTs = entry.Value.Until,
            EffectData = new { BonusId = entry.Key, NextClaimingTs = entry.Value.NextPresent * 1000, Item = present },
        };
}

partial class Mutation
{
    /// <returns>Nothing if there is no present, or not yet.</returns>
    [Asked]
    public object? ClaimLimitedConsecutiveBonus(string? bonusId)
    {
        var (player, world) = (visit.Player, visit.World);
        if (bonusId == null || !player.Effects.TryGetValue(bonusId, out var effect) || effect.Until <= world.Now
            || effect.NextPresent > world.Now) return null;
        if (world.Effects.NextPresentOf(bonusId, effect) is not { } present) return null;
        effect = player.Effects[bonusId] =
            effect with { NextPresent = world.In(Server.Effects.BetweenPresents), PresentsLeft = effect.PresentsLeft - 1 };
        var next = world.Effects.NextPresentOf(bonusId, effect);
        return new
        {
            BonusId = bonusId,
            GrantedItem = world.Inventory.Grant(player, present)[0],
            NextBonus = next == null ? null : new { BonusId = bonusId, Item = next, NextClaimingTs = effect.NextPresent * 1000 },
        };
    }
}
