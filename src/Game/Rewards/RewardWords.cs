namespace GinRummy.Game;

/// <summary>What rewards are called, wherever they are won.</summary>
static class RewardWords
{
    /// <summary>A short name or amount, to go below the reward's picture.</summary>
    public static string NameReward(this LocalizationService texts, Reward reward) =>
        texts.Describe(reward.name, reward.amount, "shop.item.short");

    /// <summary>The same, but new texts may have their own words for the amount and for what it is.</summary>
    /// <param name="key">What their keys begin with.</param>
    public static string NameReward(this LocalizationService texts, Reward reward, string key)
    {
        var words = $"{texts.LocalizeString(key + ".foregroundLabel")} {texts.LocalizeString(key + ".header")}".Trim();
        return words == "" ? texts.NameReward(reward) : words;
    }

    /// <summary>A small picture and the amount.</summary>
    public static string DescribeShort(this LocalizationService texts, Reward reward) =>
        !SuitcaseUtil.IsSuitcase(reward.name) ? texts.DescribeWithSprite(reward.name, reward.amount)
        : RewardPictures.SignOf(reward.name).Write() + (reward.amount > 1 ? $"\u00A0{reward.amount}" : "");

    /// <summary>A small picture, the amount and the name.</summary>
    public static string DescribeLong(this LocalizationService texts, Reward reward) =>
        SuitcaseUtil.IsSuitcase(reward.name) ? texts.Spell(reward) : texts.DescribeWithSprite(reward.name, reward.amount);

    /// <summary>The amount and the name in words, which can go into another text.</summary>
    public static string Spell(this LocalizationService texts, Reward reward) => texts.Describe(reward.name, reward.amount);
}
