namespace GinRummy.Game;

partial record Styles { public List<DailyBonusStyle> dailyBonus = []; }

sealed record DailyBonusStyle
{
    public string name = "";
    public List<DailyBonusDayStyle> dayTiers = [];
    public List<DailyBonusCardStyle> cardTiers = [];
    public List<DailyBonusRewardStyle> rewards = [];
    public List<DailyBonusFeatureStyle> features = [];
}

sealed record DailyBonusDayStyle(int tier = 0, string? icon = null, string? cardBackImage = null);

/// <param name="glow">The card is lit from behind.</param>
sealed record DailyBonusCardStyle(int tier = 0, string? cardFaceBg = null, bool glow = false);

/// <param name="from">The smallest amount that looks like this.</param>
sealed record DailyBonusRewardStyle(string name = "", string? icon = null, long from = 0);

sealed record DailyBonusFeatureStyle(string name = "", string? icon = null, bool multiplierSign = false);
