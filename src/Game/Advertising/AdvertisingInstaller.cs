namespace GinRummy.Game;

static class AdvertisingInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<HouseAdverts>();
        bindings.Single<Adverts>();
        bindings.Single<InterstitialService>();
        bindings.Single<RewardedVideoService>();
        bindings.Single<AdvertisingService>();
        bindings.Single<AdsConsent>();
        bindings.Single<BoosterForVideo>();
        bindings.Single<EntryForVideo>();
        bindings.Screen<RewardedVideoPopup>(PopupNames.RewardedVideoDisplay);
        bindings.Screen<BoosterForVideoPopup>(PopupNames.BoosterForRewardedVideo);
        bindings.Screen<PersonalisedAdsPopup>(PopupNames.PersonalisedAds);
        bindings.Link("goto=adsconsent", link => new AdsConsentFlowStartDeeplinkAction(link["native"]));
        bindings.Map<ResultScene>(result => result
            .AddCommand<SceneReadyAction, DescribeNewMatchCommand>()
            .AddCommand<InventoryItemBalanceChangedAction, DescribeNewMatchCommand>());
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<AdsConsentFlowStartDeeplinkAction, StartAdsConsentFlowCommand>()
        .AddCommand<UserDataReadyAction, AdvertisingCommand>()
        .AddCommand<GameResultReadyAction, AdvertisingCommand>()
        .AddCommand<UserDataTakenAction, EnableInterstitialsCommand>()
        .AddCommand<GameResultReadyAction, EnableInterstitialsCommand>()
        .AddCommand<InventoryItemBalanceChangedAction, CheckAdsBlockItemBalanceCommand>()
        .AddCommand<InterstitialFinishedAction, InterstitialFinishedCommand>()
        .AddCommand<BoosterForRewardedVideoPopupRequestedAction, BoosterForVideoCommand>()
        .Add<StartRewardedVideoAction, StartRewardedVideoReducer, StartRewardedVideoCommand>();
}
