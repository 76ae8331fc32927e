namespace GinRummy.Game;

/// <summary>
/// Shows a flame on the table at home, with the number of matches that the player has won in a row. If the game was closed before they
/// collected what a complete streak has brought, they get it now.
/// </summary>
sealed class ShowFlameCommand(HomeView home, WinStreakService streak, WinStreakTexts words)
    : ICommand<SceneReadyAction>, ICommand<WinStreakChangedAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (streak.IsOutdated) streak.Update().Forget();
        else if (streak.config is { } now && now.currentProgress == now.goal && now.lastRewardedTier < now.goal)
            streak.ClaimReward().Forget();
        else Show();
    }

    public void Execute(AppState state, WinStreakChangedAction action) => Show();

    void Show()
    {
        words.Describe();
        home.Table.Named("Streak")?.Destroy();
        if (!streak.IsWinStreakFlameVisible()) return;
        home.Table.Add("Streak").Fill().AddCounter("Flame").Size(80, 38).At(Corner.TopRight, -14, -14).Show(streak.config!.currentProgress);
    }
}
