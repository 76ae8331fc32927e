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
        DeeplinkInstaller.Install(bindings);
        MarketingInstaller.Install(bindings);

        // Who reads the player's document first stands first.
        AccountInstaller.Install(bindings);
        InventoryInstaller.Install(bindings);
        ProfileInstaller.Install(bindings);
        LinkedAccountsInstaller.Install(bindings);
        ShopInstaller.Install(bindings);
        ExperienceInstaller.Install(bindings);
        OnboardingInstaller.Install(bindings);
        TutorialInstaller.Install(bindings);
        BoostersInstaller.Install(bindings);
        MatchInstaller.Install(bindings);
        TablesInstaller.Install(bindings);
        MissionsInstaller.Install(bindings);
        BonusesInstaller.Install(bindings);
        AdvertisingInstaller.Install(bindings);
        EffectsInstaller.Install(bindings);
        LeaguesInstaller.Install(bindings);
        RewardsInstaller.Install(bindings);
        SocialInstaller.Install(bindings);
        InboxInstaller.Install(bindings);
        ClubsInstaller.Install(bindings);
        InboxInstaller.InstallScene(bindings);
        CollectionsInstaller.Install(bindings);
        HelpInstaller.Install(bindings);
        MigrationInstaller.Install(bindings);
        WinStreakInstaller.Install(bindings);
        SpecialEventsInstaller.Install(bindings);
        ResultInstaller.Install(bindings);
        BoxesInstaller.Install(bindings);
        SettingsInstaller.Install(bindings);
        HomeInstaller.Install(bindings);
        if (!VLBuildConfig.Read().IsForPlayers) DebuggingInstaller.Install(bindings);

        BootInstaller.Install(bindings);
    }
}
