using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Describes a streak: how long it is, with a flame if that is something to be proud of, and what is in its bank.</summary>
sealed class WinStreakTexts(WinStreakService service, InventoryService inventory, LocalizationService texts)
{
    public string NameStreak(WinStreakDTO streak)
    {
        Describe(streak, streak.piggyBankContent);
        return texts.Say("winStreak.heading");
    }

    /// <param name="added">What the last win has put into the bank.</param>
    /// <param name="part">How much of that is counted already, from 0 to 1.</param>
    public string DescribeBank(WinStreakDTO streak, IReadOnlyCollection<Reward>? added = null, float part = 1)
    {
        Describe(streak, streak.piggyBankContent.Select(
            reward => reward with { amount = reward.amount - (long)((1 - part) * (added ?? []).AmountOf(reward.name)) }));
        return texts.Say(streak.piggyBankWinStreak ? "winStreak.bank" : "winStreak.presents");
    }

    /// <summary>Lets texts say how long the player's streak is, also on screens that don't show it.</summary>
    public void Describe()
    {
        if (service.config is { } streak) Describe(streak, streak.piggyBankContent);
    }

    /// <summary>Gives the texts about streaks their values.</summary>
    public void Describe(WinStreakDTO streak, IEnumerable<Reward> bank)
    {
        texts.SetLocaleData(WinStreakCount, streak.currentProgress);
        texts.SetLocaleData(WinStreakGoal, streak.goal);
        texts.SetLocaleData(WinStreakFlame, service.HasFlame(streak));
        texts.SetLocaleData(WinStreakFailedLastGame, streak.lastGameLost);
        Reward[] things = [.. bank.Where(reward => reward.amount > 0)];
        texts.SetLocaleData(WinStreakBankNames, things.Select(thing => thing.name));
        texts.SetLocaleData(WinStreakBankAmounts, things.Select(thing => thing.amount));
        texts.SetLocaleData(WinStreakBankTypes, things.Select(TypeOf));
        texts.SetLocaleData(WinStreakBank, things.Select(texts.Spell));
    }

    /// <summary>Lets texts say what a win at the table puts into the bank.</summary>
    public void DescribeGains(IEnumerable<Reward> gains)
    {
        Reward[] things = [.. gains.Where(gain => gain.amount > 0)];
        texts.SetLocaleData(WinStreakGains, things.Select(texts.Spell));
        DescribeEach(things, WinStreakGainCount, WinStreakGainName, WinStreakGainAmount, WinStreakGainType);
    }

    /// <summary>Lets texts say what the last match has put into the bank, and which box the bank is.</summary>
    public void DescribeWon(IReadOnlyList<Reward> won)
    {
        DescribeEach(won, WinStreakWonCount, WinStreakWonName, WinStreakWonAmount, WinStreakWonType);
        texts.SetLocaleData(WinStreakWonBox, "box_piggybank");
    }

    void DescribeEach(IReadOnlyList<Reward> rewards, string count, string name, string amount, string type)
    {
        texts.SetLocaleData(count, rewards.Count);
        foreach (var (i, reward) in rewards.Index())
            texts.SetLocaleData((string.Format(name, i), reward.name), (string.Format(amount, i), reward.amount),
                (string.Format(type, i), TypeOf(reward)));
    }

    string TypeOf(Reward reward) => inventory.GetItem(reward.name)?.type ?? "";
}

partial class LocaleDataKeys
{
    public const string
        WinStreakCount = "winStreak.progress.count",
        WinStreakGoal = "winStreak.goal",
        WinStreakFlame = "winStreak.hasFlame",
        WinStreakBank = "winStreak.bank",
        WinStreakBankNames = "winStreak.bank.names",
        WinStreakBankAmounts = "winStreak.bank.amounts",
        WinStreakBankTypes = "winStreak.bank.types",
        WinStreakGains = "winStreak.gains",
        WinStreakGainCount = "matching.winStreak.tableRewards.count",
        WinStreakGainName = "matching.winStreak.tableRewards.item{0}.name",
        WinStreakGainAmount = "matching.winStreak.tableRewards.item{0}.amount",
        WinStreakGainType = "matching.winStreak.tableRewards.item{0}.type",
        WinStreakWonCount = "result.winStreak.piggyBank.tableRewards.count",
        WinStreakWonName = "result.winStreak.piggyBank.tableRewards.item{0}.name",
        WinStreakWonAmount = "result.winStreak.piggyBank.tableRewards.item{0}.amount",
        WinStreakWonType = "result.winStreak.piggyBank.tableRewards.item{0}.type",
        WinStreakWonBox = "result.winStreak.piggyBank.chestType";
}
