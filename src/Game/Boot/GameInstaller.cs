namespace GinRummy.Game;

/// <summary>All that the game consists of. Of the order, only that of the services that start by themselves matters: the game starts last.</summary>
static class GameInstaller
{
    public static void Install(Bindings bindings, Task<string> server, Device device)
    {
        bindings.Instance(device);
        bindings.Instance(new OwnServer(server));
        FrameworkInstaller.Install(bindings);
        CoreInstaller.Install(bindings);
        ConfigInstaller.Install(bindings);
        NetworkInstaller.Install(bindings);
        AssetInstaller.Install(bindings);
        AudioInstaller.Install(bindings);
        ErrorInstaller.Install(bindings);
        MessageInstaller.Install(bindings);

        AccountInstaller.Install(bindings);
        ProfileInstaller.Install(bindings);
        InventoryInstaller.Install(bindings);
        ShopInstaller.Install(bindings);
        MatchInstaller.Install(bindings);
        LeaguesInstaller.Install(bindings);
        SocialInstaller.Install(bindings);
        HomeInstaller.Install(bindings);
        NotYet.Install(bindings);

        bindings.Single<AppMapping>();
        BootInstaller.Install(bindings);
    }

    public static void Map(DispatcherConfig app)
    {
        CoreInstaller.Map(app);
        BootInstaller.Map(app);
        NetworkInstaller.Map(app);
        AssetInstaller.Map(app);
        AudioInstaller.Map(app);
        ErrorInstaller.Map(app);

        // Who reads the player's document first stands first.
        InventoryInstaller.Map(app);
        ProfileInstaller.Map(app);
        AccountInstaller.Map(app);
        ShopInstaller.Map(app);
    }
}

/// <summary>Puts the table in place that sees every action, whatever is on the screen.</summary>
sealed class AppMapping(Dispatcher dispatcher, DispatcherConfig app) : IInitializable
{
    public void Initialize()
    {
        GameInstaller.Map(app);
        dispatcher.SetAppConfig(app);
    }
}
