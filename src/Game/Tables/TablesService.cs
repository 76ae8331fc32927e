namespace GinRummy.Game;

enum TableLockState { Locked, Unlocked }

/// <summary>A table, its stakes, and how far the player has got there.</summary>
sealed class TableConfigVo
{
    public string id = "";
    public TableLockState lockState;

    /// <summary>In chips.</summary>
    public long entryFee, prize;

    public long trophiesForWin, trophiesForLoss, currentTrophies, maxTrophies;
    public long xpMultiplier;

    /// <summary>The level that opens the table.</summary>
    public int unlockLevel;

    /// <summary>The id of the message that the table has opened, until the player has seen it open.</summary>
    public string? unlockId;

    public ShopPurchasable? shopPurchasable;

    public string? freeEntryFeeItemName;
    public List<string> possibleCollectionPacks = [];
    public string? collectionSpecialModifier;
    public ClientTableVariantConfig[] clientConfigsPerVariant = [];
    public bool leagueEventTable;
    public long expireTs;

    public bool IsLocked() => lockState == TableLockState.Locked;
    public bool ShouldBeUnlocked() => unlockId != null;

    /// <summary>Whether one can play there. A table that has just been opened counts, although the player hasn't seen it open yet.</summary>
    public bool IsPlayable() => !IsLocked() || ShouldBeUnlocked();

    /// <summary>How luxurious its room is; 0 if the variant isn't played at this table.</summary>
    public int GetTier(GameVariant variant) => GetLook(variant)?.gamePlayTier ?? 0;

    /// <summary>How the table looks in a variant; null if the variant isn't played there.</summary>
    public TableDataDto? GetLook(GameVariant variant) =>
        Array.Find(clientConfigsPerVariant, config => new GameVariant(config.variant) == variant)?.clientConfig;

    /// <summary>Whether it is currently listed among the tables of a variant.</summary>
    public bool IsOffered(GameVariant variant, double now) =>
        GetLook(variant) is { hidden: false } && (!leagueEventTable || IsActiveLeagueTable(now));

    /// <summary>The price of opening the table before its level is reached; null if it can't be bought or is already open.</summary>
    public ShopPurchasableBilling? GetPrice() => IsLocked() && shopPurchasable?.billing is { price: > 0 } price ? price : null;

    public bool HasMaxTrophiesReached() => currentTrophies >= maxTrophies;

    /// <summary>The player has won all trophies here, and the server wants them to know it.</summary>
    public bool TellsMaxTrophies(GameVariant variant) => HasMaxTrophiesReached() && GetLook(variant)?.hideMaxTrophyInfo != true;
    public bool IsActiveLeagueTable(double now) => leagueEventTable && now < expireTs;

    /// <summary>It was the table of the leagues, which is open for a day only.</summary>
    public bool HasClosed(double now) => leagueEventTable && now >= expireTs;
}

/// <summary>The tables that the player can choose from, and the selected one.</summary>
sealed class TablesService(IServerTimeService serverTime, InventoryService inventory)
{
    /// <summary>The type of the messages that announce a newly opened table.</summary>
    public const string OpeningMessage = "xp:reward:table";

    /// <summary>The ids of announcements that the player has already seen. An answer that is still on its way may repeat them.</summary>
    readonly HashSet<string> seen = [];

    public string? selectedTableId { get; private set; }

    /// <summary>The table that was selected before the game offered another one for now.</summary>
    public string? UsualTableId { get; private set; }

    /// <summary>Whether the selected table suits the player. Until then it is just the one that the server has named.</summary>
    public bool IsTableChosen { get; private set; }

    /// <summary>Null until the player's document has arrived.</summary>
    public TableConfigVo[]? tableList { get; private set; }

    public TableConfigVo? Find(string? id) => Array.Find(tableList ?? [], table => table.id == id);

    public void Select(string? id, bool isChosen = true) => (selectedTableId, UsualTableId, IsTableChosen) = (id, id, isChosen);

    /// <summary>Selects a table for now. The player may yet get or spend chips.</summary>
    public void Offer(string id) => selectedTableId = id;

    /// <summary>How luxurious the room of a match is. With a friend, it is that of the table that the player has chosen last.</summary>
    public int GetTier(MatchChoice match) => (match.isChallenge ? Find(selectedTableId) : match.table)?.GetTier(match.variant) ?? 0;

    /// <param name="unlocks">The levels at which tables open.</param>
    /// <param name="inbox">Contains the announcements of newly opened tables, which stay closed until the player sees them open.</param>
    public void SetTablesData(List<TableConfig> tables, List<UnlockTable> unlocks, List<Message> inbox)
    {
        seen.IntersectWith(inbox.Select(message => message.messageId));
        var levels = unlocks.ToLookup(unlock => unlock.tableId, unlock => unlock.level);
        var news = (from message in inbox
                    where message.type == OpeningMessage && !seen.Contains(message.messageId)
                    from attribute in message.attributes
                    where attribute.name == "tableId"
                    select (Table: attribute.value, message.messageId)).ToLookup(entry => entry.Table, entry => entry.messageId);
        tableList = [.. tables.Select(table => new TableConfigVo
        {
            id = table.id,
            lockState = news.Contains(table.id) ? TableLockState.Locked : GetTableLockState(table.lockState),
            unlockId = news[table.id].LastOrDefault(),
            unlockLevel = levels[table.id].LastOrDefault(),
            entryFee = table.entryFee?.chips ?? 0,
            prize = table.winnings?.chips ?? 0,
            trophiesForWin = table.trophies?.forWin ?? 0,
            trophiesForLoss = table.trophies?.forLoss ?? 0,
            currentTrophies = table.trophies?.curr ?? 0,
            maxTrophies = table.trophies?.max ?? 0,
            xpMultiplier = table.xpMultiplier,
            shopPurchasable = table.xpTableUnlockShopPurchasable,
            freeEntryFeeItemName = table.freeEntryFeeItemName,
            possibleCollectionPacks = table.possibleCollectionPacks,
            collectionSpecialModifier = table.collectionSpecialModifier,
            clientConfigsPerVariant = table.clientConfigsPerVariant,
            leagueEventTable = table.leagueEventTable,
            expireTs = table.expireTs,
        })];
        // The table of the leagues may have closed.
        if (tableList is [var first, ..] && Find(selectedTableId) == null) Select(first.id, isChosen: false);
    }

    public static TableLockState GetTableLockState(string? text) =>
        "UNLOCKED".Equals(text, StringComparison.OrdinalIgnoreCase) ? TableLockState.Unlocked : TableLockState.Locked;

    public bool HasTablesToUnlock() => tableList?.Any(table => table.ShouldBeUnlocked()) == true;

    /// <summary>The player sees these new tables open.</summary>
    public void SetUnlocked(IEnumerable<TableConfigVo> opened)
    {
        foreach (var table in opened)
        {
            seen.Add(table.unlockId!);
            (table.lockState, table.unlockId) = (TableLockState.Unlocked, null);
        }
    }

    /// <summary>The smallest open table among those of a variant.</summary>
    public TableConfigVo? FindFirst(GameVariant variant) =>
        Array.Find(tableList ?? [], table => !table.IsLocked() && table.IsOffered(variant, serverTime.Now));

    /// <summary>The item that pays the table's entry fee, owned or not.</summary>
    public UserInventoryItem? GetFreeEntryFeeTicket(TableConfigVo? table) => inventory.GetItem(table?.freeEntryFeeItemName);

    public bool HasFreeEntryFeeTicket(TableConfigVo? table) => GetFreeEntryFeeTicket(table)?.amount > 0;

    /// <summary>Whether the player has the entry fee, in chips or as a ticket.</summary>
    public bool CanPay(AppState state, TableConfigVo table) =>
        state.softCurrencyBalance >= table.entryFee || HasFreeEntryFeeTicket(table);

    /// <summary>Stores the values that texts about a match at this table contain.</summary>
    public void Describe(TableConfigVo? table, LocalizationService texts)
    {
        texts.SetLocaleData(LocaleDataKeys.TableEntry, table?.entryFee ?? 0);
        texts.SetLocaleData(LocaleDataKeys.TablePrize, table?.prize ?? 0);
        texts.SetLocaleData(LocaleDataKeys.HasTableTicket, HasFreeEntryFeeTicket(table));
    }

    public string? GetTableIdByFreeEntryFeeItemName(string ticketName) =>
        Array.Find(tableList ?? [], table => table.freeEntryFeeItemName == ticketName)?.id;
}
