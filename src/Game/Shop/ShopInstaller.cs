namespace GinRummy.Game;

static class ShopInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<StyleService>();
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .Add<UserDataReadyAction, ShopReducer, OpenShopCommand>()
        .AddReducer<CurrencyBoxClickedAction, CurrencyBoxClickedReducer>();
}

sealed class ShopReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) => state with
    {
        pendingShopItems = [],
        subscriptionsInfo = action.userData.subscriptionsInfo,
    };
}

sealed class OpenShopCommand(IShopService shop, StyleService styles) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        styles.SetStyles(action.configuration.special_offer_styles);
        shop.RequestStoreProducts(action.userData.shop);
    }
}
