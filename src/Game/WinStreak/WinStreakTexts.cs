namespace GinRummy.Game;

/// <summary>Describes a streak: how long it is, with a flame if that is something to be proud of, and what is in its bank.</summary>
sealed class WinStreakTexts(WinStreakService service, LocalizationService texts)
{
    public string NameStreak(WinStreakDTO streak)
    {
        Describe(streak, streak.piggyBankContent);
        return texts.Say("winStreak.before.title");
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
        texts.SetLocaleData(LocaleDataKeys.WinStreakCount, streak.currentProgress);
        texts.SetLocaleData(LocaleDataKeys.WinStreakGoal, streak.goal);
        texts.SetLocaleData(LocaleDataKeys.WinStreakFlame, service.HasFlame(streak));
        texts.SetLocaleData(LocaleDataKeys.WinStreakFailedLastGame, streak.lastGameLost);
        List(LocaleDataKeys.WinStreakBank, bank);
    }

    /// <summary>Stores what each reward is called, for the texts that list them.</summary>
    public void List(string id, IEnumerable<Reward> rewards) =>
        texts.SetLocaleData(id, rewards.Where(reward => reward.amount > 0).Select(texts.Spell));
}

partial class LocaleDataKeys
{
    public const string
        WinStreakCount = "winStreak.progress.count", WinStreakGoal = "winStreak.goal", WinStreakFlame = "winStreak.hasFlame",
        WinStreakBank = "winStreak.bank";
}
