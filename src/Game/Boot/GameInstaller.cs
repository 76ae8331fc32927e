namespace GinRummy.Game;

/// <summary>All the parts of the game.</summary>
static class GameInstaller
{
    /// <summary>The features in alphabetical order, since none may depend on being bound before another.</summary>
    public static IEnumerable<Action<Bindings>> Parts { get; } =
    [
        AccountInstaller.Install,
        AdvertisingInstaller.Install,
        AssetInstaller.Install,
        AudioInstaller.Install,
        BonusesInstaller.Install,
        BoostersInstaller.Install,
        BoxesInstaller.Install,
        ClubsInstaller.Install,
        CollectionsInstaller.Install,
        ConfigInstaller.Install,
        CoreInstaller.Install,
        DeeplinkInstaller.Install,
        EffectsInstaller.Install,
        ErrorInstaller.Install,
        ExperienceInstaller.Install,
        FrameworkInstaller.Install,
        HelpInstaller.Install,
        HomeInstaller.Install,
        InboxInstaller.Install,
        InventoryInstaller.Install,
        LeaguesInstaller.Install,
        LinkedAccountsInstaller.Install,
        MarketingInstaller.Install,
        MatchInstaller.Install,
        MessageInstaller.Install,
        MigrationInstaller.Install,
        MissionsInstaller.Install,
        NetworkInstaller.Install,
        OnboardingInstaller.Install,
        ProfileInstaller.Install,
        ResultInstaller.Install,
        RewardsInstaller.Install,
        SettingsInstaller.Install,
        ShopInstaller.Install,
        SocialInstaller.Install,
        SpecialEventsInstaller.Install,
        TablesInstaller.Install,
        TutorialInstaller.Install,
        WinStreakInstaller.Install,
    ];

    public static void Install(Bindings bindings, OwnServer server, Device device, IEnumerable<Action<Bindings>>? parts = null)
    {
        bindings.Instance(device);
        bindings.Instance(server);
        foreach (var install in parts ?? Parts) install(bindings);
        if (!VLBuildConfig.Read().IsForPlayers) DebuggingInstaller.Install(bindings);
        // Services that start by themselves do so in the order in which they are bound. Boot starts the game, so it comes last.
        BootInstaller.Install(bindings);
    }
}
