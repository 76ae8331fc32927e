namespace GinRummy.Server;

/// <summary>A player's way up a tower.</summary>
sealed class Climb
{
    /// <summary>When the tower that the player is climbing opened, in Unix seconds.</summary>
    public long Start { get; set; }

    public int Wins { get; set; }
    public int Lives { get; set; }

    /// <summary>The floor up to which the player has received the rewards.</summary>
    public int Rewarded { get; set; }

    public bool HasJustLost { get; set; }

    /// <summary>The player is at the top, or has given up. They may start again.</summary>
    public bool IsOver { get; set; }
}

partial class Player
{
    /// <summary>By the towers' ids.</summary>
    public Dictionary<int, Climb> Climbs { get; set; } = [];
}

partial class World
{
    public SpecialEvents SpecialEvents => field ??= new(this);
}

/// <summary>Players who have paid for entry climb a floor with each win, and lose a life with each defeat.</summary>
sealed class SpecialEvents(World world) : Feature
{
    /// <summary>Gives players the rewards that they left in a tower, once the event is gone.</summary>
    public override void CatchUp(Player player)
    {
        if (player.Climbs.Count == 0) return;
        foreach (var (tower, mode) in Towers)
        {
            if (!player.Climbs.TryGetValue(mode.Id, out var climb) || climb.Start == tower.At(world.Now).Start) continue;
            Reward(player, mode, climb);
            player.Climbs.Remove(mode.Id);
        }
    }

    public override bool Use(Player player, Goods good)
    {
        var (tower, mode) = Towers.FirstOrDefault(
            entry => entry.Mode.Fee == good.Name || entry.Mode.Life == good.Name || entry.Mode.Tickets.Contains(good.Name));
        if (mode == null || good.Amount != 1 || !tower.At(world.Now).IsOpen(world.Now)) return false;
        var climb = ClimbOf(player, mode.Id);
        if (good.Name == mode.Life)
        {
            if (climb is not { Lives: 0, IsOver: false }) return false;
            climb.Lives++;
            return true;
        }
        if (climb is { IsOver: false }) return false;
        if (climb != null) Reward(player, mode, climb);
        player.Climbs[mode.Id] = new() { Start = tower.At(world.Now).Start, Lives = mode.Lives };
        return true;
    }

    /// <summary>A match that began while the tower was open counts, even if it has closed since.</summary>
    public override void MatchFinished(FinishedMatch match)
    {
        if (match.Tower is not { } id || ClimbOf(match.Player, id) is not { IsOver: false, Lives: > 0 } climb) return;
        var floors = TowerOf(id).Mode.Floors;
        if (climb.Wins >= floors.Length) return;
        climb.HasJustLost = !match.IsWon;
        if (!match.IsWon) climb.Lives--;
        else if (++climb.Wins == floors.Length) climb.IsOver = !RewardsOf(match.Player, floors[^1]).Any();
    }

    public IEnumerable<(EventSettings Event, EventMode Mode)> Towers =>
        world.Settings.Events.SelectMany(tower => tower.Modes.Select(mode => (tower, mode)));

    public (EventSettings Event, EventMode Mode) TowerOf(int id) => Towers.FirstOrDefault(entry => entry.Mode.Id == id);

    /// <summary>Null if the player hasn't paid for entry since the tower last opened. Earlier climbs don't count.</summary>
    public Climb? ClimbOf(Player player, int tower) =>
        TowerOf(tower).Event?.At(world.Now).Start is { } start && player.Climbs.GetValueOrDefault(tower) is { } climb
            && climb.Start == start ? climb : null;

    /// <summary>The rewards of a floor, without card backs and tabletops that the player already has.</summary>
    public IEnumerable<Goods> RewardsOf(Player player, Dictionary<string, long> floor) =>
        Goods.Of(floor)
            .Where(good => world.Catalogue.Find(good.Name)?.Type is not ("cardBack" or "ingameBg") || player.Has(good.Name) == 0);

    /// <summary>Gives the rewards for all floors climbed since the last time.</summary>
    public GoodsUpdate[] Reward(Player player, EventMode mode, Climb climb)
    {
        // The tower may have lost floors since.
        climb.Wins = Math.Min(climb.Wins, mode.Floors.Length);
        climb.Rewarded = Math.Min(climb.Rewarded, climb.Wins);
        var rewards = mode.Floors[climb.Rewarded..climb.Wins].SelectMany(floor => RewardsOf(player, floor))
            .GroupBy(good => good.Name, good => good.Amount);
        climb.Rewarded = climb.Wins;
        climb.IsOver |= climb.Wins == mode.Floors.Length;
        return world.Inventory.Grant(player, [.. rewards.Select(good => new Goods(good.Key, good.Sum()))]);
    }

    /// <summary>The lobby's answer to a player who may not play in a tower now; null if they may.</summary>
    public string? WhyNotIn(Player player, int tower, string? variant)
    {
        var settings = TowerOf(tower).Event;
        if (settings == null || settings.Variant != variant) return "SEWS_GENERIC";
        if (!settings.At(world.Now).IsOpen(world.Now)) return "SEWS_NO_RUNNING_EVENT";
        var mayClimb = ClimbOf(player, tower) is { IsOver: false, Lives: > 0 } climb && climb.Wins < TowerOf(tower).Mode.Floors.Length;
        return mayClimb ? null : "SEWS_NOT_JOINED";
    }
}

partial class Me
{
    public object SpecialEventsWinStreak => new
    {
        Events =
            from tower in Settings.IsOpen("events", visit.Player) ? Settings.Events : []
            let dates = tower.At(visit.World.Now)
            orderby dates.Start
            select new
            {
                EventName = tower.Name,
                GameVariant = tower.Variant,
                TeasingDate = dates.Teasing,
                StartDate = dates.Start,
                EndDate = dates.End,
                ExpireDate = dates.Expire,
                StreakModes = tower.Modes.Select(mode => new
                {
                    ModeName = mode.Name,
                    ModeId = mode.Id,
                    GraphicStyle = mode.Style,
                    Attempts = mode.Lives,
                    MaxAmountOfLevels = mode.Floors.Length,
                    EntryFeePurchasable = Product(mode.Fee),
                    FreeEntryFeeTicketNames = mode.Tickets,
                    RewardsForLevel = mode.Floors.Select((goods, floor) => new
                    {
                        Level = floor + 1,
                        Rewards = visit.World.SpecialEvents.RewardsOf(visit.Player, goods)
                    }).Where(floor => floor.Rewards.Any()),
                    HighlightFinalReward = mode.IsMain,
                    IsDefaultMode = mode.IsMain,
                    UserEntry = visit.World.SpecialEvents.ClimbOf(visit.Player, mode.Id) is not { } climb ? null : new
                    {
                        Progress = climb.Wins,
                        RemainingAttempts = climb.Lives,
                        LastRewardedTier = climb.Rewarded,
                        LastGameLost = climb.HasJustLost,
                        RestartPossible = climb.IsOver,
                        PurchasableForNewAttempt = Product(mode.Life),
                    },
                }),
            },
    };

    object Product(string id) => Purchasable(Settings.Shop.Products.First(product => product.Id == id));
}

partial class Mutation
{
    /// <returns>Without goods if there is nothing to give.</returns>
    [Asked]
    public object SpecialEventsWinStreakClaimReward(int modeId)
    {
        var goods = visit.World.SpecialEvents.ClimbOf(visit.Player, modeId) is { } climb
            ? visit.World.SpecialEvents.Reward(visit.Player, visit.World.SpecialEvents.TowerOf(modeId).Mode, climb) : [];
        return new { Status = goods.Length > 0 ? "granted" : "nothing", GoodsUpdates = goods.Length > 0 ? goods : null };
    }

    /// <summary>The player doesn't want another life.</summary>
    [Asked]
    public bool SpecialEventsWinStreakBuyAttemptCancelled(int modeId)
    {
        if (visit.World.SpecialEvents.ClimbOf(visit.Player, modeId) is not { Lives: 0 } climb) return false;
        visit.World.SpecialEvents.Reward(visit.Player, visit.World.SpecialEvents.TowerOf(modeId).Mode, climb);
        return climb.IsOver = true;
    }
}
