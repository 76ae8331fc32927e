namespace GinRummy.Server;

partial class Player
{
    /// <summary>How many trophies the player has won at each table.</summary>
    public Dictionary<string, long> Trophies { get; set; } = [];

    /// <summary>Where and by which rules the player played last.</summary>
    public string? LastTable { get; set; }
    public string? LastVariant { get; set; }

    /// <summary>Tables that were bought before the player's level opened them.</summary>
    public HashSet<string> BoughtTables { get; set; } = [];

    public bool MaySitAt(Stake table) => Level >= table.Level || BoughtTables.Contains(table.Id);
}

partial class World
{
    public Tables Tables => field ??= new(this);
}

/// <summary>Knows at which tables a player may sit down, and what they pay there.</summary>
sealed class Tables(World world) : Feature
{
    /// <summary>What the names of the goods that open a table begin with in shop.json. The table's id follows.</summary>
    public const string Goods = "table_";

    /// <summary>The item that opens all tables.</summary>
    public const string Key = "tableunlock_100";

    /// <summary>Whether the leagues' table was open a minute ago.</summary>
    bool wasOpen;

    /// <summary>Clients know the leagues' table only if it was open when they asked, so they have to ask again when it opens.</summary>
    public override void CatchUp()
    {
        var isOpen = world.Settings.Leagues.Table?.EndAt(world.Now) != null;
        if (isOpen && !wasOpen) world.Pushes.Announce("table_opened");
        // If the transaction fails, nobody has heard it.
        world.AfterSave(() => wasOpen = isOpen);
    }

    /// <summary>Opens the tables that were bought. The client shows them opening when it finds the message.</summary>
    public override bool Use(Player player, Goods good)
    {
        var tables = world.Settings.Tables.Where(table => good.Name == Goods + table.Id || good.Name == Key).ToArray();
        foreach (var table in tables.Where(table => !player.MaySitAt(table)))
        {
            player.BoughtTables.Add(table.Id);
            Announce(player, table.Id);
        }
        return tables.Length > 0;
    }

    public override void MatchFinished(FinishedMatch match)
    {
        // The leagues' table isn't remembered: it may be closed when the player comes back.
        if (match.Table != null && match.Table != world.Settings.Leagues.Table?.Stake)
            (match.Player.LastTable, match.Player.LastVariant) = (match.Table.Id, match.Variant);
    }

    public Stake? Find(string? id) =>
        world.Settings.Tables.Append(world.Settings.Leagues.Table?.Stake).FirstOrDefault(table => table?.Id == id);

    /// <summary>Whether the player may sit down there now.</summary>
    public bool IsOpen(Player player, Stake table) =>
        player.MaySitAt(table)
            && (world.Settings.Leagues.Table is not { } league || table != league.Stake || league.EndAt(world.Now) != null);

    /// <summary>The item that pays a table's fee once; null for most tables.</summary>
    public string? TicketOf(Stake table) => world.Catalogue.Find("ticket_" + table.Id)?.Name;

    /// <summary>What the player pays to sit down: the ticket that they present, or chips. Null if they have neither.</summary>
    public Goods? FeeOf(Player player, Stake table, string? ticket)
    {
        if (ticket != null && ticket == TicketOf(table) && player.Has(ticket) > 0) return new(ticket, 1);
        return player.Has("chips") < table.Entry ? null : new("chips", table.Entry);
    }

    public void Announce(Player player, string table) =>
        player.Inbox.Add(new("xp:reward:table", $"xp:reward:table:{table}", world.Now, [new("tableId", table)]));
}

partial class Me
{
    /// <summary>When the leagues' table closes, in Unix seconds. Null: it is closed, or not open to this player yet.</summary>
    long? LeagueTableEnd => Settings.Leagues.Table is { } table && visit.Player.MaySitAt(table.Stake) ? table.EndAt(visit.World.Now) : null;

    /// <summary>The rules of a new player's first match, with which they begin at the tables, too.</summary>
    string? FirstVariant => (string?)visit.World.Configuration["onboarding_config"]?["tableStakeOnboarding"]?["gameMode"];

    public object TablesSelection => new
    {
        RematchWaitTimeout = Settings.RematchSeconds,
        Settings.Variants,
        UserDefaults = new
        {
            Variant = new[] { visit.Player.LastVariant, FirstVariant }.FirstOrDefault(Settings.Variants.Contains) ?? Settings.Variants[0],
            TableId = visit.Player.LastTable ?? Settings.DefaultTable
        },
        Tables = (LeagueTableEnd == null ? Settings.Tables : [.. Settings.Tables, Settings.Leagues.Table!.Stake]).Select(table => new
        {
            table.Id,
            EntryFee = new { Chips = table.Entry },
            Winnings = new { Chips = table.Prize },
            LockState = visit.Player.MaySitAt(table) ? "UNLOCKED" : "LOCKED",
            Trophies = new
            {
                ForWin = table.Trophies,
                ForLoss = table.Trophies / 2,
                Max = table.MaxTrophies,
                Curr = visit.Player.Trophies.GetValueOrDefault(table.Id),
            },
            XpMultiplier = table.Experience,
            XpTableUnlockShopPurchasable = !visit.Player.MaySitAt(table)
                && Settings.Shop.Products.FirstOrDefault(product => product.Goods.ContainsKey(Server.Tables.Goods + table.Id))
                    is { } product ? Purchasable(product) : null,
            FreeEntryFeeItemName = visit.World.Tables.TicketOf(table),
            LeagueEventTable = table == Settings.Leagues.Table?.Stake,
            ExpireTs = table == Settings.Leagues.Table?.Stake ? LeagueTableEnd : 0,
            PossibleCollectionPacks =
                visit.World.Albums.Of(visit.Player) is { IsFull: false } album && visit.World.Now < album.Progress.CollectUntil
                    ? visit.World.Albums.PacksAt(table.Id, visit.Player) : [],
            CollectionSpecialModifier = visit.World.Albums.Of(visit.Player) != null && visit.World.Albums.IsLucky(table.Id, visit.Player)
                ? "lucky" : null,
            ClientConfigsPerVariant = Settings.Variants.Select(variant => new
            {
                Variant = variant,
                ClientConfig = new
                {
                    FrameSprite = $"TableFrame{table.Look}.png",
                    DefaultTableStakeImage = $"TableStake{table.Look}.png",
                    MaxTrophiesChipsImage = $"TableStake{table.Look}Max.png",
                    GamePlayTier = table.Room,
                    RewardedVideoTrigger = Settings.Adverts.AreOn && Settings.Bonuses.ContainsKey("rvTable_" + table.Id)
                        ? "rvTable_" + table.Id : null,
                },
            }),
        }),
    };
}
