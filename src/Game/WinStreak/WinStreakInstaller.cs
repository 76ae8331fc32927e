namespace GinRummy.Game;

/// <summary>Wins in a row: their rewards, and the flame at home.</summary>
static class WinStreakInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<WinStreakService>();
        bindings.Single<WinStreakTexts>();
        bindings.Screen<WinStreakInfoPopup>(PopupNames.WinStreakInfo);
        bindings.Map<MatchingScene>(search => search
            .AddCommand<SceneReadyAction, ShowWinStreakCommand>()
            .AddCommand<SceneReadyAction, ExplainWinStreakCommand>());
        bindings.Transient<WinStreakFlow>();
        bindings.Transient<WinStreakInResult>();
        bindings.Map<ResultScene>(result => result
            .AddCommand<SceneReadyAction, ShowResultStreakCommand>()
            .AddCommand<WinStreakChangedAction, ShowResultStreakCommand>());
        bindings.MapHome(
            home => home.AddCommand<SceneReadyAction, ShowFlameCommand>().AddCommand<WinStreakChangedAction, ShowFlameCommand>());
        bindings.Map(app => app
            .AddCommand<UserDataReadyAction, RememberWinStreakCommand>()
            .AddCommand<GameResultReadyAction, RememberWinStreakCommand>()
            .AddCommand<UpdateCurrentSceneAction, RememberWinStreakCommand>()
            .AddCommand<SoftCurrencyPurchaseSuccessAction, WinStreakSavedCommand>()
            .AddCommand<TimeoutConfirmedAction, WinStreakTimedOutCommand>());
    }
}
