namespace GinRummy.Game;

/// <summary>
/// Knows the player's albums, and asks the server to open packs and use jokers. Its answers are applied to the albums at once.
/// </summary>
sealed partial class CollectionsService(
    CollectionsRequests requests, Mutations mutations, IServerTimeService serverTime, TimerService timers, IEventStreamDispatcher events)
{
    const string Feature = "collections", JokersFlag = "FEATURE_COLLECTION_JOKERS_ENABLED";

    /// <summary>Earlier albums that the player has looked at. They are kept, since they don't change any more.</summary>
    readonly Dictionary<int, AlbumDTO> opened = [];

    readonly Reload reload = new();

    /// <summary>The server has begun a short album, and the albums haven't been reloaded since.</summary>
    bool hasChosen;

    TimerTask? jokerTimer;

    /// <summary>The running album. Null: there is none now.</summary>
    public AlbumDTO? album { get; private set; }

    public List<AlbumOverviewDTO> previousAlbums { get; private set; } = [];

    /// <summary>The level that unlocks the albums; null if they are unlocked.</summary>
    public int? unlockLevel { get; private set; }

    public bool jokersEnabled { get; private set; }

    /// <summary>A link asked for the explanation to open with the albums.</summary>
    public bool OpensInfo { get; set; }

    /// <summary>The server's time, in Unix seconds.</summary>
    public double Now => serverTime.Now;

    /// <summary>The album has ended while the player was looking at it.</summary>
    public bool IsExpired => album != null && Now > album.expireTs;

    /// <summary>Matches bring no more packs for this album. Players have some time to open the ones they have left.</summary>
    public bool IsEnding => Now > album?.endTs;

    public void SetData(VelloranUserData data)
    {
        if (data.splittests is { } tests) jokersEnabled = tests.features.Any(flag => flag.name == JokersFlag);
        unlockLevel = data.xp?.NeededLevel(Feature);
        SetAlbums(data.collections ?? new());
    }

    void SetAlbums(CollectionsDTO albums)
    {
        previousAlbums = albums.previousAlbumOverviewList;
        album = albums.currentAlbumOverview == null ? null : albums.currentAlbum?.WithPages();
        hasChosen = false;
        AwaitJokersEnd();
    }

    /// <exception cref="CollectionsException">The albums stay as they were.</exception>
    public Task Update() => reload.Run(Load);

    async Task Load()
    {
        SetAlbums(await requests.UpdateCollectionsData());
        await TakeFirstPacks();
    }

    /// <summary>
    /// Gets the packs that a new album comes with. If that fails, it is tried again the next time the albums are reloaded.
    /// </summary>
    public async Task TakeFirstPacks()
    {
        if (album is not { initialInventoryItemsAvailable: true } mine) return;
        mine.initialInventoryItemsAvailable = false;
        try
        {
            foreach (var good in (await requests.GrantCollectionsInitialInventoryItems()).grantedItems)
                AddPacks(good.item.name, good.changeAmount);
            events.Enqueue(new CollectionsChangedAction());
        }
        catch (CollectionsException error) { Log.Warn($"An album's first packs couldn't be loaded: {error.Message}"); }
    }

    /// <summary>The running album or an earlier one.</summary>
    /// <exception cref="CollectionsException">The album can't be loaded now.</exception>
    public async Task<AlbumDTO> LoadAlbum(int id)
    {
        if (album?.id == id) return album;
        if (!opened.TryGetValue(id, out var past)) opened[id] = past = (await requests.PreviousAlbum(id)).WithPages();
        return past;
    }

    /// <summary>The player has seen their new cards, so they aren't marked as new any more.</summary>
    public async Task RemoveNewTags()
    {
        if (album?.collectionList.FindAll(collection => collection.hasNewItems) is not { Count: > 0 } collections) return;
        foreach (var collection in collections)
        {
            collection.hasNewItems = false;
            foreach (var item in collection.items.Where(item => item.isNew)) item.status = CollectionItemStatus.Owned;
        }
        try { await requests.RemoveCollectionsItemsNewTag(); }
        catch (CollectionsException error)
        {
            Log.Warn($"The server couldn't be told that the player has seen the new cards: {error.Message}");
        }
    }

    /// <summary>
    /// The player has chosen a short album. If the server has begun it, but the albums failed to load, the next try only loads them.
    /// </summary>
    public Task StartShortAlbum(int shortAlbumId) => mutations.Once($"short album {shortAlbumId}", async () =>
    {
        if (!hasChosen) await requests.StartCollectionsShortAlbum(shortAlbumId);
        hasChosen = true;
        await Update();
    });
}

/// <summary>The albums have been reloaded, or something in them has changed.</summary>
sealed record CollectionsChangedAction : Action;
