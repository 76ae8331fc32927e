namespace GinRummy.Game;

/// <summary>What the game knows of the albums may be out of date.</summary>
sealed record CollectionsDataOutdatedAction : Action;

sealed class SetCollectionsDataCommand(CollectionsService collections, CollectionsStyleService styles, IEventStreamDispatcher events)
    : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        styles.style = action.configuration.collections_client_pack_config ?? new();
        collections.SetData(action.userData);
        events.Enqueue(new CollectionsChangedAction());
        collections.TakeFirstPacks().Forget();
    }
}

/// <summary>Reloads the albums when another feature has brought a pack or a joker.</summary>
sealed class NoticePacksAndJokersCommand(CollectionsService collections, IEventStreamDispatcher events)
    : ICommand<InventoryBalanceUpdateAction>
{
    public void Execute(AppState state, InventoryBalanceUpdateAction action)
    {
        if (action.inventoryItemType == InventoryItemType.Joker
            || action.inventoryItemName is { } name && collections.GetPackType(name) != null)
            events.Enqueue(new CollectionsDataOutdatedAction());
    }
}

/// <summary>Reloads the albums. If that fails, only players who are looking at them are told.</summary>
sealed class UpdateCollectionsDataCommand(CollectionsService collections, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<CollectionsDataOutdatedAction>
{
    public void Execute(AppState state, CollectionsDataOutdatedAction action) => Update().Forget();

    async Task Update()
    {
        try { await collections.Update(); }
        catch (CollectionsException error)
        {
            // The player may be on the way out of the albums, or from one page to another.
            await scenes.UntilLoaded();
            if (CollectionsNavigation.IsAlbumScene(scenes.currentSceneName))
                events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.CollectionsDataUpdateFailed, error.Message));
            else Log.Warn($"The albums couldn't be reloaded: {error.Message}");
            return;
        }
        events.Enqueue(new CollectionsChangedAction());
    }
}

/// <summary>Cards count as new until the player leaves the albums.</summary>
sealed class SeenCards(SceneService scenes, CollectionsService collections) : IInitializable, IDisposable
{
    public void Initialize() => scenes.onSceneLoadIntermediateStep.AddListener(Leave);
    public void Dispose() => scenes.onSceneLoadIntermediateStep.RemoveListener(Leave);

    void Leave(string? from, string to)
    {
        if (CollectionsNavigation.IsAlbumScene(from) && !CollectionsNavigation.IsAlbumScene(to)) collections.RemoveNewTags().Forget();
    }
}

/// <summary>
/// Counts packs to open, jokers to use and rewards to collect. If the album is full it has no use for them, so they aren't counted.
/// </summary>
sealed class CollectionsBadge(CollectionsService collections, SceneService scenes, LocalizationService texts) : IBottomBarBadge
{
    public BottomBarNotification? GetBadge(AppState state)
    {
        var packs = collections.album?.HasChoice != true ? collections.AvailablePacks
            : scenes.currentSceneName == SceneNames.CollectionsAlbums ? 0 : 1;
        var news = collections is { unlockLevel: null, album.IsComplete: false }
            ? packs + collections.AvailableJokers + (collections.CanCollectDuplicates ? 1 : 0) : 0;
        texts.SetLocaleData((LocaleDataKeys.AlbumPacks, packs), (LocaleDataKeys.CanCollectDuplicates, collections.CanCollectDuplicates),
            (LocaleDataKeys.AlbumNews, news));
        var count = texts.Say("collections.album.packsAndDuplicates.label");
        // Until a route is chosen, the badge counts one pack or none. All other texts count those that the player has.
        texts.Describe(collections);
        return news > 0 ? new("collections", count) : null;
    }
}

sealed class TellCollectionsBadgeCommand(IEventStreamDispatcher events) : ICommand<CollectionsChangedAction>
{
    public void Execute(AppState state, CollectionsChangedAction action) => events.Enqueue(new BadgesChangedAction());
}

partial class LocaleDataKeys
{
    public const string
        AlbumPacks = "collections.album.packs.amount", CanCollectDuplicates = "collections.album.duplicates.available.collectable",
        AlbumNews = "collections.album.packsAndDuplicates.amount";
}
