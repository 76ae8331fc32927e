namespace GinRummy.Game.Tests;

public class SuitcaseTests
{
    [Theory]
    [InlineData("box_piggybank_2", 5, "box_jade", "RewardTier05_Medium.png", 9)]
    [InlineData("box_rare_5", 3, "box_rare", "RewardTier03_Medium.png", 7)]
    [InlineData("box_win_streak", 0, "box_free", "RewardTier00_Medium.png", 4)]
    public void Names_tell_how_good_a_suitcase_is(string name, int tier, string prefix, string icon, int sprite) =>
        Assert.Equal((tier, prefix, icon, sprite),
            ((int)SuitcaseUtil.GetSuitcaseTier(name), SuitcaseUtil.GetSuitcaseTierPrefix(name), SuitcaseUtil.GetMediumIconUrl(name),
                (int)SuitcaseUtil.GetTextSprite(name)));

    [Fact]
    public void Without_suitcases_their_number_is_0() => Assert.Equal(0, SuitcaseUtil.Count(new UserInventory()));
}
