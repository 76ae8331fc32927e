namespace GinRummy.Game;

static class ShopInstaller
{
    public static void Install(Bindings bindings) => bindings.Single<StyleService>();

    public static void Map(DispatcherConfig app) => app.AddReducer<CurrencyBoxClickedAction, CurrencyBoxClickedReducer>();
}
