namespace GinRummy.Server;

partial class Player
{
    /// <summary>How many trophies the player has won at each table.</summary>
    public Dictionary<string, long> Trophies { get; set; } = [];

    /// <summary>Where and by which rules the player played last.</summary>
    public string? LastTable { get; set; }
    public string? LastVariant { get; set; }
}

sealed class Tables : Feature
{
    public override void MatchFinished(FinishedMatch match)
    {
        if (match.Table != null) (match.Player.LastTable, match.Player.LastVariant) = (match.Table.Id, match.Variant);
    }
}

partial class Me
{
    public object TablesSelection => new
    {
        RematchWaitTimeout = Settings.RematchSeconds,
        Settings.Variants,
        UserDefaults = new { Variant = visit.Player.LastVariant ?? Settings.Variants[0], TableId = visit.Player.LastTable ?? Settings.DefaultTable },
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
                    FrameSprite = $"TableFrame{table.Look}.png",
                    DefaultTableStakeImage = $"TableStake{table.Look}.png",
                    MaxTrophiesChipsImage = $"TableStake{table.Look}Max.png",
                    GamePlayTier = table.Look - 1,
                },
            }),
        }),
    };
}
