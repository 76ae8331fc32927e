namespace GinRummy.Game;

/// <summary>How rewards look and what they are called, wherever they are won, and those that the player has left behind.</summary>
static class RewardsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<RewardPictures>();
        bindings.Single<ForgottenRewards>();
        bindings.Screen<ForgottenRewardsPopup>(PopupNames.ForgottenRewards);
        bindings.MapHome(home => home.AddCommand<RefreshInboxAction, OfferForgottenRewardsCommand>());
    }
}
