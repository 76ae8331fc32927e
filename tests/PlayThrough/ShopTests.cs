using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>A player in the shop.</summary>
public sealed class ShopTests
{
    static async Task<Evening> Enter()
    {
        var evening = await new Evening().OpenServer();
        evening.Start().UntilShown("5,000").Pass(1).Press("Shop").UntilShown("Presents");
        return evening.Pass(1);
    }

    [Fact]
    public async Task Chips_cost_gems_and_one_question()
    {
        await using var evening = await Enter();
        Section(evening, ShopSection.SoftCurrency);
        evening.Press("20").UntilShown("2,500 chips").Press("<sprite=1> 20").UntilShown("7,500").UntilShown("30");
        Assert.Single(evening.Requests, line => line.Contains("/shop/v4/purchase"));
        // What costs more than the player has leads to gems.
        evening.Pass(2).Press("50").UntilShown("7,500 chips").Press("<sprite=1> 50").UntilShown("Not enough gems").Press("$0.99").UntilShown("No real money is taken here.")
            .Press("Buy").UntilShown("100");
    }

    static void Section(Evening evening, string section)
    {
    }
}
