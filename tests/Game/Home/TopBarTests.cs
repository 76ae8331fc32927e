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
        ShopInstaller.Install(bindings);
        HomeInstaller.Install(bindings);
        InboxInstaller.Install(bindings);
        MarketingInstaller.Install(bindings);
        bindings.Single<SocialNotificationView>();
        bindings.Single<SocialNotificationService>();
        install(bindings);
    });

    static GameStage Open(params string[] rooms) => Start(bindings =>
    {
        foreach (var room in rooms) bindings.Screen<PlainScene>(room);
    }).Open(SceneNames.Home);

    [Fact]
    public void Every_door_has_a_room_behind_it()
    {
        using (var empty = Open())
            Assert.DoesNotContain(new[] { "Settings", "Inbox" }, name => empty.Test.Stage.Scenes.Named(name)?.IsActive == true);
        foreach (var (door, room) in new[] { ("ChipsSingle", SceneNames.Shop), ("GemsSingle", SceneNames.Shop), ("Settings", SceneNames.Settings), ("Profile", SceneNames.PlayerProfile) })
        {
            using var game = Open(SceneNames.Shop, SceneNames.Settings, SceneNames.PlayerProfile);
            game.Test.Play(0.3).Tap(door).Play(1);
            Assert.Equal(room, game.Scenes.currentSceneName);
        }
    }
}
