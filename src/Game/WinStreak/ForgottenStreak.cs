namespace GinRummy.Game;

/// <summary>Players who didn't get to collect what their streak has brought, perhaps because the game was closed, find it at home.</summary>
sealed class ForgottenStreak(WinStreakService streak, IPopupService popups) : IHomeNews
{
    public HomeNewsOrder Place => HomeNewsOrder.WinStreak;

    public void Show(AppState state)
    {
        if (!streak.IsOutdated && streak.GetCurrentRewards().Length > 0)
            popups.Show(PopupNames.ForgottenStreak);
    }
}

sealed class ForgottenStreakPopup : PopupScreen<HandoutView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<OpenPopupAction, HandOutStreakCommand>();
}

partial class PopupNames { public const string ForgottenStreak = "Popup_WinStreak_Forgotten"; }

sealed class HandOutStreakCommand(HandoutView view, WinStreakService streak, RewardPictures pictures, AnswerTimeout timeout, Popup popup)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        view.Hold(state);
        HandOut().Forget();
    }

    async Task HandOut()
    {
        try
        {
            var goods = await timeout.For(streak.ClaimReward());
            await view.Show(new("Flame", "forgotten.title", "winStreak.forgotten", goods, pictures.Of));
        }
        catch (OperationCanceledException) { }
        // It was collected on another device.
        catch (ResponseException) { }
        finally { popup.Close(); }
    }
}
