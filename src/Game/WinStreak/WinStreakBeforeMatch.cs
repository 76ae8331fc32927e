namespace GinRummy.Game;

/// <summary>Before a match, shows how long the streak is and what a win would add to it.</summary>
sealed class ShowWinStreakCommand(MatchingView view, WinStreakService streak, WinStreakTexts words, LocalizationService texts)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (streak.config is not { } config) return;
        var next = config.Next();
        words.Describe(next, next.piggyBankContent);
        texts.SetLocaleData(LocaleDataKeys.WinStreakFailedLastGame, config.lastGameLost);
        // Without a bank, the server still says what would go into it.
        words.DescribeGains(config.piggyBankWinStreak ? streak.GetRewardsAt(state.match.table?.id) : []);
        // A player who comes from a match has just seen the streak in its result, and newcomers have none.
        if (state.match is { skipsBoosters: false, IsFirst: false } && streak.IsWinStreakTable(state.match.table?.id))
            view.ShowWinStreak(config);
    }
}

partial class LocaleDataKeys { public const string WinStreakFailedLastGame = "winStreak.failedLastGame"; }
