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
        bindings.Single<SeenCards>();
        bindings.Single<PackInResult>();
        bindings.Single<AlbumStage>();
        bindings.Single<CompletionRewards>();

        bindings.Screen<AlbumsScene>(SceneNames.CollectionsAlbums, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<CollectionScene>(SceneNames.CollectionsItems, SceneKind.HasBars);
        bindings.Screen<OldAlbumScene>(SceneNames.CollectionsOldAlbum, SceneKind.HasBars);
        bindings.Screen<PackInventoryPopup>(PopupNames.PackInventory);
        bindings.Screen<DuplicatesPopup>(PopupNames.CollectionsDuplicates);
        bindings.Screen<JokerInventoryPopup>(PopupNames.CollectionsJokerInventory);
        bindings.Screen<UseJokerPopup>(PopupNames.CollectionsUseJoker);
        bindings.Screen<ShortAlbumPopup>(PopupNames.CollectionsShortAlbum);
        bindings.Screen<CompletionRewardsPopup>(PopupNames.CollectionsReward);
        bindings.Screen<CollectionsOnboardingPopup>(PopupNames.CollectionsOnboarding);
        bindings.Screen<CollectionsInfoPopup>(PopupNames.CollectionsInfo);

        bindings.BottomBarItem("collections", SceneNames.CollectionsAlbums);
        bindings.Link("goto=collections", link => new GoToCollectionsDeeplinkAction(link.arguments));
        bindings.Map(Map);
        bindings.Map<MatchingScene>(search => search.AddCommand<SceneReadyAction, LoadPacksCommand>());
        bindings.Map<GameScene>(match => match
            .AddCommand<SceneReadyAction, TryGrantPackCommand>()
            .AddCommand<SceneRemoveAction, CheckGrantedPackCommand>()
            .AddCommand<DiscardAction, ShowGrantedPackCommand>());
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<UserDataReadyAction, SetCollectionsDataCommand>()
        .AddCommand<InventoryBalanceUpdateAction, NoticePacksAndJokersCommand>()
        .AddCommand<CollectionsDataOutdatedAction, UpdateCollectionsDataCommand>()
        .AddCommand<CollectionsChangedAction, TellCollectionsBadgeCommand>()
        .AddCommand<CollectionsErrorAction, CollectionsErrorCommand>()
        .AddCommand<CollectionsCloseAllPopupsAction, CloseAllPopupsCommand>()
        .AddCommand<GoToCollectionsDeeplinkAction, FollowCollectionsLinkCommand>();
}
