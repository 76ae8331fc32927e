namespace GinRummy.Game;

/// <summary>Albums of picture cards, which come in packs.</summary>
static class CollectionsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<CollectionsRequests>();
        bindings.Single<CollectionsService>();
        bindings.Single<CollectionsStyleService>();
        bindings.Single<CollectionsNavigation>();
        bindings.Single<CollectionsBadge>();
        bindings.Single<RemoveNewItemOnCollectionScenesLeftListener>();
        bindings.Single<PackInResult>();
        bindings.Map(Map);
        bindings.MapMatch(match => match
            .AddCommand<SceneReadyAction, TryGrantPackCommand>()
            .AddCommand<DiscardResponseAction, ShowGrantedPackCommand>());
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<UserDataReadyAction, SetCollectionsDataCommand>()
        .AddCommand<InventoryBalanceUpdateAction, CheckInventoryForCollectionsItemsUpdateCommand>()
        .AddCommand<CollectionsDataOutdatedAction, UpdateCollectionsDataCommand>()
        .AddCommand<CollectionsChangedAction, TellCollectionsBadgeCommand>()
        .AddCommand<CollectionsErrorAction, CollectionsErrorCommand>();
}
