namespace GinRummy.Game.Tests;

public sealed class TopBarTests
{
    /// <summary>A game with nothing but its home, and what the test adds.</summary>
    internal static GameStage Start(Action<Bindings> install) => new(bindings =>
    {
        FrameworkInstaller.Install(bindings);
        ConfigInstaller.Install(bindings);
        NetworkInstaller.Install(bindings);
        AssetInstaller.Install(bindings);
        DeeplinkInstaller.Install(bindings);
        InventoryInstaller.Install(bindings);
        RewardsInstaller.Install(bindings);
        ShopInstaller.Install(bindings);
        HomeInstaller.Install(bindings);
        InboxInstaller.Install(bindings);
        MarketingInstaller.Install(bindings);
        bindings.Single<SocialNotificationView>();
        bindings.Single<SocialNotificationService>();
        install(bindings);
    });

    [Theory]
    [InlineData("ChipsSingle", SceneNames.Shop), InlineData("GemsSingle", SceneNames.Shop)]
    [InlineData("Settings", SceneNames.Settings), InlineData("Profile", SceneNames.PlayerProfile)]
    public void Every_button_of_the_bar_leads_to_its_screen(string door, string room)
    {
        using var game = Start(bindings =>
        {
            bindings.Transient<SettingsButton>();
            bindings.Transient<ProfileButton>();
            bindings.Screen<PlainScene>(room);
        }).Open(SceneNames.Home);
        game.Test.Play(0.3).Tap(door).Play(1);
        Assert.Equal(room, game.Scenes.currentSceneName);
    }
}
