namespace GinRummy.Game;

/// <summary>The testers' menu. A tap on the version in the settings leads here.</summary>
sealed class DebugScene : SceneScreen<DebugView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, AddDebugsCommand>()
        .AddCommand<BackButtonAction, BackCommand>()
        .AddCommand<SceneRemoveAction, SaveTestStorageCommand>()
        .AddReducer<DebugTriggeredAction, DebugReducer>()
        .AddCommand<DebugTriggeredAction, DebugPlayerCommand>()
        .AddCommand<DebugTriggeredAction, SkipIntroductionsCommand>()
        .AddCommand<DebugTriggeredAction, DebugShopCommand>()
        .AddCommand<DebugTriggeredAction, DebugAdvertsCommand>()
        .AddCommand<DebugTriggeredAction, DebugGameCommand>();
}

enum DebugAction
{
    DispatchDeeplink, ShowError, NotifyOfMission, SetBackgroundTime, TriggerAddFeatureFlag, AddFriend, ConsumeItem,
    EnableConsole, SkipIntroductions, ReloadUserData, Migrate, ResetRatingFlow, ReportError, Crash,
    TriggerPurchaseProductId, TriggerPurchase, TriggerPurchaseConsumeProductId, TriggerPurchaseConsume,
    LeavePurchasesOpen, DeliverPurchases,
    ShowAdvert, ShowAdsConsent, SetAdsCampaignId, BlockCRM, ForceMarketingUpdate, TriggerFirebaseLevel5,
    ChangeSwipeXSensitivity, ChangeSwipeYSensitivity, ChangeSwipeTimeThreshold,
    SetDeviceId, UnlinkAppleId, UnlinkFacebookAccount, ClearStorage, ResetData,
}

/// <summary>A tester uses one of the tools.</summary>
/// <param name="text">What was typed or chosen, if there is something to type or to choose.</param>
/// <param name="more">The same for the second field.</param>
sealed record DebugTriggeredAction(DebugAction action, string text = "", string more = "") : Action;

/// <summary>Puts the tools on the menu, with their current values.</summary>
sealed class AddDebugsCommand(DebugView menu, ClientId clientId, ILocalStorage storage, ShopService shop, LocalStore store,
    MissionService missions) : ICommand<SceneReadyAction>
{
    static readonly string[] Features =
    [
        "ChestAwareness", "LeaguePositionChangedNotification", "FacebookLogin", "MeldProtection", "CustomizeCardback",
        "FEATURE_MISSIONS_ENABLED", "Social", "IosNotificationBadgeReset", "FeedbackButton", "ShowTableSelectionPrize",
        "DisableMissedChestInboxMessage", "ADS_CONSENT_FEATURE_ENABLED", "ANDROID_IN_STORE_RATING", "TABLE_GAME_MODE_INDICATOR_DISABLED",
        "INVITE_FRIENDS_POPUP_ENABLED",
    ];

    public void Execute(AppState state, SceneReadyAction action)
    {
        menu.AddInput("deeplink for when you’re home, after … seconds (-1: next start)", DebugAction.DispatchDeeplink,
            "com.velloran.cardgame://?goto=shop", "0");
        menu.AddInput("AppError to show", DebugAction.ShowError, nameof(AppError.GenericError));
        menu.AddInput("mission id, and its progress", DebugAction.NotifyOfMission, missions.data?.missions.FirstOrDefault()?.id ?? "", "1");
        menu.AddInput("seconds in the background before a new start", DebugAction.SetBackgroundTime,
            $"{state.backgroundRefreshTimeout ?? EnterForegroundCommand.DefaultTimeout}");
        menu.AddDropdown("Add/Remove Feature Flag", DebugAction.TriggerAddFeatureFlag, Features);
        menu.AddInput("user id whose invitation you follow at home", DebugAction.AddFriend, "");
        menu.AddInput("ItemName to consume", DebugAction.ConsumeItem, "trophy_hour");
        menu.AddButton("console", DebugAction.EnableConsole);
        menu.AddButton("skip all introductions", DebugAction.SkipIntroductions);
        menu.AddButton("reload user data", DebugAction.ReloadUserData);
        menu.AddButton("trigger migration flow", DebugAction.Migrate);
        menu.AddButton("reset rating flow", DebugAction.ResetRatingFlow);
        menu.AddButton("test error", DebugAction.ReportError);
        menu.AddButton("test crash", DebugAction.Crash);

        menu.BeginGroup("Shop options");
        var product = shop.shopConfig.hardCurrencyShopItems.LastOrDefault()?.externalId ?? "";
        menu.AddInput("ProductId to buy", DebugAction.TriggerPurchaseProductId, product);
        menu.AddButton("buy the first product", DebugAction.TriggerPurchase);
        menu.AddSwitch("Leave purchases unconfirmed", DebugAction.LeavePurchasesOpen, store.LeavesPurchasesOpen);
        menu.AddInput("ProductId to confirm", DebugAction.TriggerPurchaseConsumeProductId, product);
        menu.AddButton("confirm the first product", DebugAction.TriggerPurchaseConsume);
        menu.AddButton("deliver purchases", DebugAction.DeliverPurchases);

        menu.BeginGroup("Adverts and marketing");
        menu.AddButton("show an advert", DebugAction.ShowAdvert);
        menu.AddButton("ask for consent to adverts", DebugAction.ShowAdsConsent);
        menu.AddInput("Ads Campaign Id", DebugAction.SetAdsCampaignId, "Test_Campaign_Name");
        menu.AddSwitch("Block CRM messages", DebugAction.BlockCRM, !storage.Get(WorldSettings.CrmMessages));
        menu.AddButton("look for new letters", DebugAction.ForceMarketingUpdate);
        menu.AddButton("Trigger Firebase level 5", DebugAction.TriggerFirebaseLevel5);

        menu.BeginGroup("Swipe Sensitivity Threshold X, Y, time");
        menu.AddInput("X", DebugAction.ChangeSwipeXSensitivity, FormattableString.Invariant($"{SwipeHelper.XAxisThreshold}"));
        menu.AddInput("Y", DebugAction.ChangeSwipeYSensitivity, FormattableString.Invariant($"{SwipeHelper.YAxisThreshold}"));
        menu.AddInput("time", DebugAction.ChangeSwipeTimeThreshold, FormattableString.Invariant($"{SwipeHelper.TimeThreshold}"));

        menu.BeginGroup("Who plays");
        menu.AddInput("clientId, from the next start on", DebugAction.SetDeviceId, clientId.Value);
        menu.AddButton("unlink apple id", DebugAction.UnlinkAppleId);
        menu.AddButton("unlink Facebook", DebugAction.UnlinkFacebookAccount);
        menu.AddButton("clear storage", DebugAction.ClearStorage);
    }
}

sealed class SaveTestStorageCommand(TestStateStorage state) : ICommand<SceneRemoveAction>
{
    public void Execute(AppState appState, SceneRemoveAction action) => state.Save();
}
