using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

public sealed class InboxTests
{
    [Fact]
    public async Task A_present_that_comes_late_leaves_the_player_in_the_middle_of_a_purchase()
    {
        await using var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("Play").Pass(1).Happen(new OpenAppInboxSceneAction()).UntilShown("Welcome to the card room").Pass(1)
            .Press("Welcome to the card room").UntilShown("Take the chips").Pass(1);
        evening.Wire.Trouble = ("grantLandingRewards", null);
        evening.Press("Take the chips").Pass(16).Happen(new RequestShopWithSectionAction(ShopSection.SoftCurrency))
            .Until(() => evening.State.currentScene == SceneNames.Shop).Pass(3).Press("<sprite=1> 20").UntilShown("2,500 chips");
        evening.Wire.Trouble = null;
        evening.Pass(30);
        Assert.True(evening.Shows("2,500 chips"));
    }
}
