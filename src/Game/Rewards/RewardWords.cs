namespace GinRummy.Game;

/// <summary>How rewards are called, wherever they are won.</summary>
static class RewardWords
{
    /// <summary>The picture and the words for so many of something.</summary>
    public static Prize AddReward(this SceneObject parent, Reward reward, LocalizationService texts) => parent.AddPrize(
        reward.name switch
        {
            CurrencyType.Chips => "Reward_Chips",
            CurrencyType.Gems => "Reward_Gems",
            _ when SuitcaseUtil.IsSuitcase(reward.name) => SuitcaseUtil.GetMediumIconUrl(reward.name),
            _ when reward.name.EndsWith("_boost", StringComparison.Ordinal) => "Reward_Boosters",
            _ when reward.name.StartsWith("cardback", StringComparison.Ordinal) => "Reward_Cards",
            _ => "Reward_Bundle",
        },
        reward.amount > 1 ? texts.LocalizeNumber(reward.amount)
        : SuitcaseUtil.IsSuitcase(reward.name) ? SuitcaseUtil.GetNameKey(reward.name) : "inventory.tile.name." + reward.name).Size(130, 150);

    /// <summary>A short word for below its picture.</summary>
    public static string NameReward(this LocalizationService texts, Reward reward) =>
        texts.NameBox(reward) ?? texts.Describe(reward.name, reward.amount, isShort: true);

    /// <summary>A small picture, and how much of it there is.</summary>
    public static string DescribeShort(this LocalizationService texts, Reward reward) =>
        !SuitcaseUtil.IsSuitcase(reward.name) ? texts.DescribeWithSprite(reward.name, reward.amount)
        : $"<sprite={(int)SuitcaseUtil.GetTextSprite(reward.name)}>" + (reward.amount > 1 ? $"\u00A0{reward.amount}" : "");

    /// <summary>The same with its name.</summary>
    public static string DescribeLong(this LocalizationService texts, Reward reward) =>
        texts.NameBox(reward) ?? texts.DescribeWithSprite(reward.name, reward.amount);

    static string? NameBox(this LocalizationService texts, Reward reward) =>
        SuitcaseUtil.IsSuitcase(reward.name) ? texts.Say(SuitcaseUtil.GetNameKey(reward.name)) : null;
}
