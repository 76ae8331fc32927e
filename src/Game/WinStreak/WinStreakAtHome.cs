namespace GinRummy.Game;

/// <summary>A flame on the table at home burns for as many matches as the player has won in a row.</summary>
sealed class ShowFlameCommand(HomeView home, WinStreakService streak) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (streak.IsWinStreakFlameVisible()) home.Table.AddCounter("Flame").Size(80, 38).At(Corner.TopRight, -14, -14).Show(streak.config!.currentProgress);
    }
}
