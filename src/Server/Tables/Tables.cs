namespace GinRummy.Server;

partial class Player
{
    /// <summary>How many trophies the player has won at each table.</summary>
    public Dictionary<string, long> Trophies { get; set; } = [];
}

partial class Me
{
    public object TablesSelection => new
    {
        RematchWaitTimeout = Settings.RematchSeconds,
        Settings.Variants,
        UserDefaults = new { Variant = Settings.Variants[0], TableId = Settings.DefaultTable },
        Tables = Settings.Tables.Select(table => new
        {
            table.Id,
            EntryFee = new { Chips = table.Entry },
            Winnings = new { Chips = table.Prize },
            LockState = visit.Player.Level >= table.Level ? "UNLOCKED" : "LOCKED",
            Trophies = new
            {
                ForWin = table.Trophies,
                ForLoss = table.Trophies / 2,
                Max = table.MaxTrophies,
                Curr = visit.Player.Trophies.GetValueOrDefault(table.Id),
            },
            XpMultiplier = table.Experience,
            XpTableUnlockShopPurchasable = (object?)null,
            FreeEntryFeeItemName = (string?)null,
            LeagueEventTable = false,
            ExpireTs = 0,
            PossibleCollectionPacks = Array.Empty<string>(),
            CollectionSpecialModifier = (string?)null,
            ClientConfigsPerVariant = Settings.Variants.Select(variant => new
            {
                Variant = variant,
                ClientConfig = new
                {
                    TableSelectionPrefab = "TableTile",
                    FrameSprite = $"TableFrame{table.Look}.png",
                    DefaultTableStakeImage = $"TableStake{table.Look}.png",
                    MaxTrophiesChipsImage = $"TableStake{table.Look}Max.png",
                    GamePlayTier = table.Look - 1,
                },
            }),
        }),
    };
}
