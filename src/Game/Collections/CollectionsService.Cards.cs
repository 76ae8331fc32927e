namespace GinRummy.Game;

partial class CollectionsService
{
    public DuplicatesDTO duplicates => album?.duplicates ?? new();
    public long AvailablePacks => album?.packInfo?.availablePackAmount ?? 0;
    public List<PacksByTypeDTO> PackTypes => album?.packInfo?.packsByTypeList ?? [];
    public List<JokerDTO> jokers => jokersEnabled && album?.jokerInfo is { } info ? info.itemList : [];
    public long AvailableJokers =>
        jokersEnabled && album?.jokerInfo is { } info && !HasEnded(info.nextExpireTs) ? info.availableJokerAmount : 0;

    /// <summary>The reward for duplicates can be collected now. With a full album it has to wait for the next one.</summary>
    public bool CanCollectDuplicates => album is { IsComplete: false } && duplicates.IsFull && !duplicates.IsResting(Now);

    /// <summary>The pack that the latest match brings. Null: it brings none.</summary>
    public GrantedPack? GrantedPack { get; private set; }

    public string? GetPackType(string packName) => PackTypes.Find(type => type.packItemList.Exists(pack => pack.name == packName))?.type;

    /// <summary>Asks for the pack of a match that begins.</summary>
    public async Task TryGrantPack(int tableId, string competitionId, string variant)
    {
        GrantedPack = null;
        try
        {
            var answer = await requests.TryGrantCollectionsPack(tableId, competitionId, variant);
            if (AddPacks(answer.packGranted, 1))
                GrantedPack = new(answer.packGranted, Math.Floor(Now) + answer.ingameShowGrantCooldownInSec);
        }
        catch (CollectionsException error) { Log.Info($"This match brings no pack: {error.Message}"); }
    }

    /// <summary>Changes the number of packs with this name. False: there is no album that they could belong to.</summary>
    bool AddPacks(string name, long amount)
    {
        if (album?.packInfo is not { } info) return false;
        var pack = info.packsByTypeList.SelectMany(type => type.packItemList).FirstOrDefault(pack => pack.name == name);
        if (pack == null)
        {
            if (name == "" || info.packsByTypeList.Find(type => name.Contains(type.type)) is not { } type)
            {
                Log.Error($"Couldn't handle granting {name}");
                return false;
            }
            type.packItemList.Add(pack = new() { name = name });
        }
        pack.amount += amount;
        info.availablePackAmount += amount;
        return true;
    }

    /// <summary>Uses something up. If the server refuses, the albums are reloaded.</summary>
    /// <exception cref="CollectionsException">The server has refused.</exception>
    Task<T> Use<T>(string wish, Func<Task<T>> steps) => mutations.Once(wish, async () =>
    {
        try { return await steps(); }
        catch (CollectionsException)
        {
            await Update();
            events.Enqueue(new CollectionsChangedAction());
            throw;
        }
    });

    /// <summary>Asks the server to open a pack, and puts its cards into the album.</summary>
    public Task<OpenedPackAnswer> OpenPack(string name) => Use($"open {name}", async () =>
    {
        var answer = await requests.OpenCollectionsPack(name);
        AddPacks(name, -1);
        foreach (var card in answer.grantedAndDuplicateItems)
            if (!card.duplicate) MarkNew(card.collectionId, card.item?.name);
        if (album != null && answer.duplicatesUpdate?.updatedState is { } state) album.duplicates = state;
        return answer;
    });

    /// <summary>Puts a new card into the album, unless it is already there because the album was reloaded in the meantime.</summary>
    void MarkNew(int collectionId, string? name)
    {
        if (album?.Find(collectionId) is not { } collection
            || collection.items.Find(item => item.name == name) is not { IsMissing: true } item) return;
        item.status = CollectionItemStatus.OwnedNew;
        collection.itemsOwnedCount++;
        collection.hasNewItems = true;
    }

    public Task<List<GoodsUpdate>> CollectDuplicateReward() => Use("duplicates", async () =>
    {
        var answer = await requests.OpenCollectionsDuplicatePack();
        if (album != null && answer.updatedDuplicatesInfo is { } state) album.duplicates = state;
        return answer.grantedRewards;
    });

    /// <summary>Turns a joker into a missing card, and puts it into the album.</summary>
    public Task<FinishedInfo?> UseJoker(string joker, string card) => Use($"joker {joker} {card}", async () =>
    {
        var answer = await requests.UseJoker(joker, card);
        foreach (var collection in album?.collectionList ?? []) MarkNew(collection.collectionId, card);
        if (album?.jokerInfo is { } info && info.itemList.Find(one => one.name == joker) is { amount: > 0 } used)
        {
            used.amount--;
            info.availableJokerAmount--;
        }
        return answer.finishedInfo;
    });

    /// <summary>Whether the player has a joker for a missing card of the running album.</summary>
    public bool HasJokerFor(CollectionItemDTO item, int? albumId) =>
        jokersEnabled && albumId != null && albumId == album?.id && item.IsMissing && album.jokerInfo?.availableJokerAmount > 0
        && jokers.Exists(joker => joker.amount > 0 && joker.rarity >= item.rarity);

    /// <param name="expireTs">The end of a joker. 0: it has none.</param>
    public bool HasEnded(long expireTs) => expireTs > 0 && Now >= expireTs;

    void AwaitJokersEnd()
    {
        timers.Stop(jokerTimer);
        // The server may need a moment to take the joker away.
        var wait = jokersEnabled && album?.jokerInfo is { availableJokerAmount: > 0, nextExpireTs: var end } ? end + 2 - Now : 0;
        jokerTimer = wait > 0 ? timers.StartTimer((float)wait, new CollectionsDataOutdatedAction()) : null;
    }
}

/// <param name="shownFrom">When the pack may appear on the table, in Unix seconds.</param>
sealed record GrantedPack(string name, double shownFrom)
{
    /// <summary>The player has seen it on the table.</summary>
    public bool isShown;
}
