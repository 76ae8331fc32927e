namespace GinRummy.Server;

partial record Settings
{
    public required Suitcase[] Suitcases { get; init; }

    /// <summary>From which levels on boxes hold more chips, and how many percent more.</summary>
    public required Dictionary<int, int> RicherBoxes { get; init; }

    /// <summary>What a new player's first box holds.</summary>
    public required Dictionary<string, long> WelcomeBox { get; init; }

    /// <summary>
    /// How many chips players get for something that they already have, as a fraction of the fewest chips that its box can hold.
    /// </summary>
    public required double DuplicateWorth { get; init; }
}

/// <summary>What a kind of box holds. Each pair is the smallest and the largest amount.</summary>
/// <param name="Name">What the names of all boxes of this kind begin with.</param>
/// <param name="Cards">Card backs and frames.</param>
sealed record Suitcase(string Name, int[] Chips, int[] Gems, int[] Cards, int[] Boosters)
{
    /// <param name="bonus">How many percent more chips it holds.</param>
    public Suitcase With(long bonus) => this with { Chips = [.. Chips.Select(chips => (int)(chips * (100 + bonus) / 100))] };
}

partial class World
{
    public Boxes Boxes => field ??= new(this);
}

/// <summary>Fills boxes when they are opened.</summary>
sealed class Boxes(World world)
{
    const string WelcomeBox = "box_init";

    /// <summary>The kinds of things that are collected.</summary>
    static readonly string[] Treasures = ["cardback", "frame", "avatar_regular"];

    /// <summary>Opens one of the player's boxes: gives them its random contents, and takes the box.</summary>
    public GoodsUpdate[] Open(Player player, string box)
    {
        // The client counts its boxes down by itself.
        world.Inventory.Set(player, box, player.Has(box) - 1, silently: true);
        return Unpack(player, box);
    }

    /// <summary>Gives a player what such a box holds, without taking one from them.</summary>
    public GoodsUpdate[] Unpack(Player player, string box)
    {
        if (box == WelcomeBox) return world.Inventory.Grant(player, Goods.Of(world.Settings.WelcomeBox));

        var content = ContentOf(SuitcaseOf(box), player);
        var boosters = world.Catalogue.Boosters.Select(item => item.Name).ToArray();
        var found =
            Enumerable.Range(0, Draw(content.Boosters)).Select(_ => boosters[world.Random.Next(boosters.Length)]).CountBy(name => name);
        Goods[] goods = [new("chips", Draw(content.Chips)), new("gems", Draw(content.Gems)),
            .. found.Select(item => new Goods(item.Key, item.Value))];
        var cards = world.Catalogue.Types.SelectMany(world.Catalogue.Of).Where(IsTreasure).Select(item => item.Name).ToArray();
        world.Random.Shuffle(cards);
        return [.. world.Inventory.Grant(player, goods.Where(good => good.Amount > 0)),
            .. cards.Take(Draw(content.Cards)).SelectMany(card => GrantCard(player, card, content))];

        int Draw(int[] range) => world.Random.Next(range[0], range[1] + 1);
    }

    /// <param name="bonus">How many percent more chips a division adds; null for the player's own division.</param>
    public Suitcase ContentOf(Suitcase kind, Player player, long? bonus = null) =>
        kind.With(BonusOf(player)).With(bonus ?? world.Leagues.BonusOf(player));

    /// <summary>How many percent more chips a player's boxes hold because of their level.</summary>
    public int BonusOf(Player player) =>
        world.Settings.RicherBoxes.Where(step => step.Key <= player.Level).Select(step => step.Value).DefaultIfEmpty().Max();

    /// <summary>
    /// Whether boxes can hold it. They never hold what everybody has from the start, or what can only be won in towers or by staying in the
    /// highest division.
    /// </summary>
    public bool IsTreasure(Item item) =>
        Treasures.Contains(item.ClientConfig.GetValueOrDefault("category"))
        && !world.Settings.Guest.Items.ContainsKey(item.Name) && item.Name != world.Settings.Leagues.Loyalty.Reward
        && !world.SpecialEvents.Towers.Any(tower => Array.Exists(tower.Mode.Floors, floor => floor.ContainsKey(item.Name)));

    /// <summary>The kind of a box. The first one stands in for kinds that the settings have forgotten.</summary>
    Suitcase SuitcaseOf(string box) =>
        Array.Find(world.Settings.Suitcases, suitcase => box.StartsWith(suitcase.Name, StringComparison.Ordinal))
            ?? world.Settings.Suitcases[0];

    /// <summary>
    /// Grants a card back that is part of a reward. If that has a box, too, its kind decides how many chips a duplicate is worth.
    /// </summary>
    public GoodsUpdate[] GrantCard(Player player, string card, IEnumerable<Goods> reward) => GrantCard(player, card, SuitcaseIn(reward));

    /// <summary>What a player is told about a reward before they get it: in place of a duplicate it lists the chips.</summary>
    public Goods[] Announce(Player player, Goods[] reward) =>
        [.. reward.Select(good => world.Inventory.HasForGood(player, good.Name) ? new("chips", WorthOf(SuitcaseIn(reward))) : good)];

    Suitcase SuitcaseIn(IEnumerable<Goods> reward) => SuitcaseOf(reward.FirstOrDefault(good => IsBox(good.Name))?.Name ?? "");

    long WorthOf(Suitcase suitcase) => (long)(suitcase.Chips[0] * world.Settings.DuplicateWorth);

    public bool IsBox(string name) => world.Catalogue.Find(name)?.Type == "box";

    GoodsUpdate[] GrantCard(Player player, string card, Suitcase suitcase)
    {
        if (player.Has(card) == 0) return world.Inventory.Grant(player, new Goods(card, 1));
        player.WonAgain[card] = player.WonAgain.GetValueOrDefault(card) + 1;
        return [.. world.Inventory.Grant(player, new Goods("chips", WorthOf(suitcase)))
            .Select(update => update with { BookingReason = new("duplicate", card) })];
    }
}

partial class Me
{
    /// <inheritdoc cref="Boxes.ContentOf"/>
    [Asked]
    public object BoxInfo(long? bonus) =>
        from kind in Settings.Suitcases
        let suitcase = visit.World.Boxes.ContentOf(kind, visit.Player, bonus == null ? null : Math.Clamp(bonus.Value, 0, 1000))
        select new
        {
            BaseName = suitcase.Name,
            ChipsMin = suitcase.Chips[0],
            ChipsMax = suitcase.Chips[1],
            GemsMin = suitcase.Gems[0],
            GemsMax = suitcase.Gems[1],
            CardsMin = suitcase.Cards[0],
            CardsMax = suitcase.Cards[1],
            BoostersMin = suitcase.Boosters[0],
            BoostersMax = suitcase.Boosters[1],
        };
}

partial class Mutation
{
    /// <param name="openedFromInbox">Makes no difference to the contents.</param>
    [Asked]
    public object OpenSuitcase(string? name, bool openedFromInbox) =>
        visit.World.Catalogue.Find(name) is { Type: "box" } box && visit.Player.Has(box.Name) > 0
            ? new { State = "accepted", GoodsUpdates = visit.World.Boxes.Open(visit.Player, box.Name) }
            : new { State = "rejected", GoodsUpdates = Array.Empty<GoodsUpdate>() };
}
