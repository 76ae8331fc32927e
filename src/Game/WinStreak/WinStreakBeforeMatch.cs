namespace GinRummy.Game;

/// <summary>Shows before a match how far the streak has come, and what a win adds to it.</summary>
sealed class ShowWinStreakCommand(MatchingView view, WinStreakService streak, TablesService tables, LocalizationService texts) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        // Who comes from a match has just seen it.
        if (state.challengeData.isDirectChallenge || state.specialEventGameData.isSpecialEvent || state.matchingSceneSkipBoosters) return;
        if (streak.config is not { } config || !streak.IsWinStreakTable(tables.selectedTableId)) return;
        var gain = config.winStreakTableRewardsList.First(table => table.tableId == tables.selectedTableId).tableRewardList;
        texts.SetLocaleData(LocaleDataKeys.WinStreakCount, config.currentProgress);
        texts.SetLocaleData(LocaleDataKeys.WinStreakFailedLastGame, config.lastGameLost);
        texts.SetLocaleData(LocaleDataKeys.WinStreakGoal, config.goal);
        texts.SetLocaleData(LocaleDataKeys.WinStreakBank, Chips(config.piggyBankContent));
        texts.SetLocaleData(LocaleDataKeys.WinStreakGain, Chips(gain.Select(item => item.reward)));
        view.ShowWinStreak(config);
    }

    static long Chips(IEnumerable<Reward> rewards) => rewards.FirstOrDefault(reward => reward.name == CurrencyType.Chips)?.amount ?? 0;
}

partial class LocaleDataKeys
{
    public const string
        WinStreakFailedLastGame = "winStreak.failedLastGame",
        WinStreakGoal = "winStreak.goal",
        WinStreakGain = "winStreak.gain";
}
