using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>A table as it appears in the list of a variant.</summary>
sealed record TableStake(TableConfigVo table, TableDataDto look, GameVariant mode)
{
    /// <summary>The price of this table and all before it that can be bought. Null if only the player's level opens it.</summary>
    public ShopPurchasableBilling? price { get; init; }

    /// <summary>Whether the player has enough for the price or, where they may sit down, for the entry.</summary>
    public bool canPay { get; init; }

    /// <summary>The number of tickets, each of which pays the entry fee once.</summary>
    public long tickets { get; init; }

    /// <summary>
    /// The chips that a win here adds to the bank of a win streak, if they are shown. Null if wins here don't count for a streak.
    /// </summary>
    public long? streak { get; init; }

    /// <summary>The player is on a streak.</summary>
    public bool isHot { get; init; }

    /// <summary>Whether this is the table where the player most likely wants to play.</summary>
    public bool isChosen { get; init; }

    /// <summary>Whether matches bring packs for the current album.</summary>
    public bool hasPacks { get; init; }

    /// <summary>The player's division and, at a table of the leagues, its badge.</summary>
    public string? division { get; init; }
    public string? badge { get; init; }

    public bool showsPrize { get; init; }
    public bool showsMode { get; init; }

    /// <summary>Whether the table is open. One that has just been opened counts as closed until the player has seen it open.</summary>
    public bool isOpen { get; init; }

    /// <summary>Lets texts say whatever there is to know about this table.</summary>
    public void Describe(LocalizationService texts) => texts.SetLocaleData(
        (TableId, table.id), (MatchVariant, (string?)mode), (TableGameMode, GameMode.Displayed(mode)), (EntryFeeForTable, table.entryFee),
        (PrizeForTable, table.prize), (ShowsTablePrize, showsPrize), (FreeEntryFeeTicketCount, tickets),
        (TableCurrentTrophies, table.currentTrophies), (TableMaxTrophies, table.maxTrophies),
        (TableTrophiesForWin, table.trophiesForWin), (TableTrophiesForLoss, table.trophiesForLoss),
        (TableUnlockLevel, table.unlockLevel), (TableXpMultiplier, table.xpMultiplier), (TableDivision, division),
        (TablePurchasePrice, price?.price ?? 0), (TablePurchaseCurrency, price?.currency),
        (TableAddsToWinStreak, streak > 0), (TableWinStreakGain, streak ?? 0), (IsOnWinStreak, isHot),
        (TablePackModifier, table.collectionSpecialModifier));
}

/// <summary>Finds the tables of a variant, and the one that suits the player.</summary>
sealed class TableStakes(TablesService tables, WinStreakService streak, CollectionsService collections,
    StyleService styles, OnboardingService onboarding, IServerTimeService serverTime)
{
    string? linked;

    /// <summary>Whether the player has been at the tables since the game was started.</summary>
    public bool HaveBeenSeen { get; set; }

    /// <summary>Seconds until the album ends, and with it the packs that matches bring. 0 if it is full: then they bring none.</summary>
    public long SecondsOfAlbum => collections.album is { IsComplete: false } album ? album.endTs - (long)serverTime.Now : 0;

    /// <summary>The tables of a variant, in the server's order.</summary>
    public List<TableStake> Of(AppState state, GameVariant mode)
    {
        ShopPurchasableBilling? sum = null;
        return
        [
            .. from table in tables.tableList ?? []
               where table.IsOffered(mode, serverTime.Now)
               let price = table.GetPrice()
               let total = price == null ? null : sum = new(sum?.currency ?? price.currency, (sum?.price ?? 0) + price.price)
               select new TableStake(table, table.GetLook(mode)!, mode)
               {
                   price = total,
                   canPay = table.IsPlayable()
                       ? tables.CanPay(state, table) : total != null && state.BalanceOf(total.currency) >= total.price,
                   tickets = tables.GetFreeEntryFeeTicket(table)?.amount ?? 0,
                   streak = streak.IsWinStreakTable(table.id) ? streak.GetShownChipsAt(table.id) : null,
                   isHot = streak.IsWinStreakFlameVisible(),
                   isOpen = !table.IsLocked(),
                   isChosen = table.id == tables.selectedTableId,
                   hasPacks = table.possibleCollectionPacks.Count > 0 && SecondsOfAlbum > 0,
                   division = state.league?.divisionId,
                   badge = table.leagueEventTable ? styles.GetLeagueTableBadge(state.league?.divisionId) : null,
                   showsPrize = state.featureFlags?.Contains("ShowTableSelectionPrize") == true,
                   showsMode = state.featureFlags?.Contains("TABLE_GAME_MODE_INDICATOR_DISABLED") == false,
               },
        ];
    }

    public bool Has(GameVariant mode) => tables.tableList?.Any(table => table.GetLook(mode) != null) == true;

    /// <summary>The variant whose tables the player sees first: the one that they chose last.</summary>
    public GameVariant FindMode(AppState state) => Has(state.selectedGameMode) ? state.selectedGameMode : First;

    GameVariant First => new(tables.tableList?.SelectMany(table => table.clientConfigsPerVariant).FirstOrDefault()?.variant);

    /// <summary>
    /// Selects the most expensive open table that the player can afford, until they have been at the tables, and again once that of the
    /// leagues has closed. Otherwise the choice is theirs. Players who haven't been shown the tables yet start at the one to which a link
    /// leads them, or at the first.
    /// </summary>
    /// <param name="wanted">The table to which a link leads them.</param>
    public void ChooseForPlayer(AppState state, string? wanted = null)
    {
        var chosen = tables.Find(tables.UsualTableId);
        if (onboarding.IsDue(OnboardingFlag.TableStakes))
        {
            if (onboarding.IsRepeated(OnboardingFlag.TableStakes)) return;
            var mode = FindMode(state);
            var first = tables.Find(wanted) is { } table && table.IsPlayable() && table.IsOffered(mode, serverTime.Now)
                ? table : tables.FindFirst(mode);
            tables.Select((first ?? chosen)?.id);
            return;
        }
        if (chosen?.HasClosed(serverTime.Now) != false) chosen = null;
        if (chosen != null && tables.IsTableChosen || tables.HasTablesToUnlock()) return;
        var open = Array.FindAll(tables.tableList ?? [], table => table is { leagueEventTable: false } && !table.IsLocked());
        if (open.Length == 0)
        {
            Log.Warn("Table list is empty!");
            return;
        }
        var best = chosen is { leagueEventTable: false } && !chosen.IsLocked() ? chosen : open[0];
        foreach (var other in open)
            if (other.entryFee > best.entryFee && other.entryFee <= state.softCurrencyBalance) best = other;
        if (HaveBeenSeen) tables.Select(best.id);
        else tables.Offer(best.id);
    }

    /// <summary>A link or a ticket leads the player to a table. If it is open, it is selected.</summary>
    public void Link(string? id)
    {
        linked = id;
        if (id != null && tables.Find(id) == null) Log.Warn($"Could not find table id: {id} in tableList!");
        if (tables.Find(id)?.IsPlayable() == true) tables.Select(id);
    }

    /// <summary>The linked table, for the screen that shows it. Nobody is led there twice.</summary>
    public string? TakeLinked()
    {
        var id = linked;
        linked = null;
        return id;
    }

    /// <summary>The table to show first, unless a link leads to another: that of a running event, or the selected one.</summary>
    public string? FindDefault(GameVariant mode) =>
        Array.Find(tables.tableList ?? [], table => table.leagueEventTable && table.IsOffered(mode, serverTime.Now))?.id
            ?? tables.selectedTableId;
}
