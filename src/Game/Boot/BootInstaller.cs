namespace GinRummy.Game;

static class BootInstaller
{
    public static void Map(DispatcherConfig app) => app
        .AddReducer<AppStartedAction, AppStartedReducer>();
}
