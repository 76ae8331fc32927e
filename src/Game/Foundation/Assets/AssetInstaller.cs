namespace GinRummy.Game;

static class AssetInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<OwnAssets>();
        bindings.Single<WebLoader>();
        bindings.Single<StorageService>();
        bindings.Single<MediaFiles>();
        bindings.Single<BundleLoader>();
        bindings.Single<AssetManager>();
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddReducer<UserDataReadyAction, AssetManagerConfigReducer>()
        .AddCommand<GamePlayStartedAction, PauseDownloadsCommand>()
        .AddCommand<GamePlayFinishedAction, PauseDownloadsCommand>();
}
