namespace GinRummy.Game;

static class BootInstaller
{
    public static void Map(DispatcherConfig app) => app
        .AddReducer<AppStartedAction, AppStartedReducer>()
        .AddReducer<OnlineAction, OnlineReducer>()
        .AddReducer<OfflineAction, OnlineReducer>();
}
