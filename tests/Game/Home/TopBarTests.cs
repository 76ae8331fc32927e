namespace GinRummy.Game.Tests;

public sealed class TopBarTests
{
    [Theory]
    [InlineData("ChipsSingle", SceneNames.Shop), InlineData("GemsSingle", SceneNames.Shop)]
    [InlineData("Settings", SceneNames.Settings), InlineData("Profile", SceneNames.PlayerProfile)]
    public void Every_button_of_the_bar_leads_to_its_screen(string door, string room)
    {
        using var game = GameStage.WithHome(bindings =>
        {
            bindings.Transient<SettingsButton>();
            bindings.Transient<ProfileButton>();
            bindings.Screen<PlainScene>(room);
        }).Open(SceneNames.Home);
        game.Test.Play(0.3).Tap(door).Play(1);
        Assert.Equal(room, game.Scenes.currentSceneName);
    }
}
