namespace GinRummy.Game;

/// <summary>The testers' menu. A tap on the version among the settings leads here.</summary>
sealed class DebugScene : SceneScreen<DebugView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, AddDebugsCommand>()
        .AddCommand<BackButtonAction, BackCommand>()
        .AddCommand<SceneRemoveAction, SaveTestStorageCommand>()
        .AddReducer<DebugTriggeredAction, DebugReducer>()
        .AddCommand<DebugTriggeredAction, DebugPlayerCommand>()
        .AddCommand<DebugTriggeredAction, DebugShopCommand>()
        .AddCommand<DebugTriggeredAction, DebugGameCommand>();
}

enum DebugAction
{
    ClearStorage, ResetRatingFlow, ReloadUserData, DispatchDeeplink, NotifyOfMission, ShowError, Crash, SetBackgroundTime, Migrate,
    SetDeviceId, UnlinkAppleId, UnlinkFacebookAccount, EnableConsole, AddFriend, TriggerAddFeatureFlag,
    TriggerPurchase, TriggerPurchaseProductId, DeliverPurchases, ConsumeItem,
    ChangeSwipeXSensitivity, ChangeSwipeYSensitivity, ChangeSwipeTimeThreshold, TriggerFirebaseLevel5, BlockCRM,
}

/// <summary>A tester uses one of the tools.</summary>
/// <param name="text">What was typed or chosen, if there is something to type or to choose.</param>
/// <param name="more">The same for the second field.</param>
sealed record DebugTriggeredAction(DebugAction action, string text = "", string more = "") : Action;

/// <summary>Puts the tools on the menu, with what holds now.</summary>
sealed class AddDebugsCommand(DebugView menu, ClientId clientId, ILocalStorage storage) : ICommand<SceneReadyAction>
{
    static readonly string[] features =
    [
        "ChestAwareness", "LeaguePositionChangedNotification", "FacebookLogin", "MeldProtection", "CustomizeCardback", "FEATURE_MISSIONS_ENABLED", "Social",
        "IosNotificationBadgeReset", "FeedbackButton", "ShowTableSelectionPrize", "DisableMissedChestInboxMessage", "ADS_CONSENT_FEATURE_ENABLED",
        "ANDROID_IN_STORE_RATING", "TABLE_GAME_MODE_INDICATOR_DISABLED", "INVITE_FRIENDS_POPUP_ENABLED",
    ];

    public void Execute(AppState state, SceneReadyAction action)
    {
        menu.AddInput("deeplink, and after how many seconds (-1: at the next start)", DebugAction.DispatchDeeplink, "com.velloran.cardgame://?goto=shop", "0");
        menu.AddInput("AppError to show", DebugAction.ShowError, nameof(AppError.GenericError));
        menu.AddInput("mission id, and its progress", DebugAction.NotifyOfMission, "", "1");
        menu.AddInput("seconds in the background before a new start", DebugAction.SetBackgroundTime, $"{state.backgroundRefreshTimeout ?? EnterForegroundCommand.DefaultTimeout}");
        menu.AddDropdown("Add/Remove Feature Flag", DebugAction.TriggerAddFeatureFlag, features);
        menu.AddInput("Add Friend", DebugAction.AddFriend, "");
        menu.AddInput("ItemName to consume", DebugAction.ConsumeItem, "trophy_boost_timer");
        menu.AddSwitch("Block CRM messages", DebugAction.BlockCRM, !storage.Get(WorldSettings.CrmMessages));
        menu.AddButton("enable console", DebugAction.EnableConsole);
        menu.AddButton("reload user data", DebugAction.ReloadUserData);
        menu.AddButton("trigger migration flow", DebugAction.Migrate);
        menu.AddButton("reset rating flow", DebugAction.ResetRatingFlow);
        menu.AddButton("Trigger Firebase level 5", DebugAction.TriggerFirebaseLevel5);
        menu.AddButton("test crash", DebugAction.Crash);

        menu.BeginGroup("Shop options");
        menu.AddInput("ProductId to buy", DebugAction.TriggerPurchaseProductId, "");
        menu.AddButton("trigger purchase", DebugAction.TriggerPurchase);
        menu.AddButton("deliver purchases", DebugAction.DeliverPurchases);

        menu.BeginGroup("Swipe Sensitivity Threshold X, Y, time");
        menu.AddInput("X", DebugAction.ChangeSwipeXSensitivity, $"{SwipeHelper.XAxisThreshold}");
        menu.AddInput("Y", DebugAction.ChangeSwipeYSensitivity, $"{SwipeHelper.YAxisThreshold}");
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
