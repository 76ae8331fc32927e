using System.Globalization;
using System.Reflection;
using System.Text.Json;
using System.Text.RegularExpressions;

namespace GinRummy.Game;

partial struct AppState
{
    /// <summary>Seconds in the background after which the game restarts, if a tester has changed them.</summary>
    public long? backgroundRefreshTimeout;

    /// <summary>The features that a tester has switched on or off.</summary>
    public List<string>? switchedFeatures;
}

/// <summary>Switches features on or off, and sets when the game restarts. Both last until the game ends.</summary>
sealed class DebugReducer : IReducer<DebugTriggeredAction>, IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, DebugTriggeredAction action)
    {
        if (action.action == DebugAction.TriggerAddFeatureFlag)
        {
            state.featureFlags = Switch(state.featureFlags, action.text);
            state.switchedFeatures = Switch(state.switchedFeatures, action.text);
        }
        if (action.action == DebugAction.SetBackgroundTime && long.TryParse(action.text, out var seconds))
            state.backgroundRefreshTimeout = seconds;
        return state;
    }

    /// <summary>The player's document has brought the server's choice again.</summary>
    public AppState Reduce(AppState state, UserDataReadyAction action) =>
        state with { featureFlags = (state.switchedFeatures ?? []).Aggregate(state.featureFlags, Switch) };

    static List<string> Switch(List<string>? flags, string flag) =>
        flags?.Contains(flag) == true ? [.. flags.Where(other => other != flag)] : [.. flags ?? [], flag];
}

/// <summary>Changes who is playing, and what is known about them.</summary>
sealed class DebugPlayerCommand(
    ILocalStorage storage, Preferences preferences, ClientId clientId, LoadUserDataProcess userData, DeeplinkDispatcher links,
    Mutations mutations, IEventStreamDispatcher events) : ICommand<DebugTriggeredAction>
{
    public void Execute(AppState state, DebugTriggeredAction action)
    {
        switch (action.action)
        {
            case DebugAction.SetDeviceId:
                var world = storage.Get(WorldSettings.World);
                storage.Clear();
                storage.Set(WorldSettings.World, world);
                clientId.ReplaceAtNextStart(action.text);
                break;
            case DebugAction.ClearStorage: Clear(); break;
            case DebugAction.ResetData:
                Clear();
                events.Enqueue(new CloseApplicationAction());
                break;
            case DebugAction.ReloadUserData: userData.Execute().Forget(); break;
            case DebugAction.AddFriend:
                links.DispatchDeeplink($"com.velloran.cardgame://?action=referral&userid={Uri.EscapeDataString(action.text)}");
                break;
            case DebugAction.Migrate: links.DispatchDeeplink("com.velloran.cardgame://?action=migration&userid=1234567890"); break;
            case DebugAction.ResetRatingFlow:
                var reset = new GraphQlRequest("mutation {resetAppRatingRewardDebug {status }}");
                Tell(mutations.Send(new(NetworkInstaller.GraphQl) { body = reset.Write() })).Forget();
                break;
            case DebugAction.UnlinkAppleId:
                Unlink("APPLE", string.IsNullOrEmpty(state.appleConnect.userId) ? "FakeUserId" : state.appleConnect.userId);
                break;
            case DebugAction.UnlinkFacebookAccount when state.thirdPartyConnections.HasFlag(ThirdPartyConnectFlags.Facebook):
                Unlink("FB", state.facebook.userId);
                break;
        }
    }

    /// <summary>Whoever starts the game next is a new player.</summary>
    void Clear()
    {
        storage.Clear();
        preferences.DeleteAll();
        clientId.ReplaceAtNextStart("");
    }

    void Unlink(string provider, string? id) => Tell(mutations.Send(new("social/rest/gin/auth/unlinkThirdPartyAccount")
    {
        body = JsonSerializer.Serialize(new { thirdPartyProvider = provider, thirdPartyUid = id }),
    })).Forget();

    static async Task Tell(Task<string> answer)
    {
        try { Log.Info("response " + await answer); }
        catch (ResponseException error) { error.Log(); }
    }
}

/// <summary>
/// Skips everything that new players are shown. Players without a name of their own get one, since they would be asked for it.
/// </summary>
sealed class SkipIntroductionsCommand(OnboardingService onboarding, InventoryService inventory, ActivateInventoryItemProcess activation,
    ProfileService profiles) : ICommand<DebugTriggeredAction>, ICommand<UserDataReadyAction>
{
    const string Face = "DEFAULT:3";

    public void Execute(AppState state, UserDataReadyAction action)
    {
        if (state.skipIntroductions) Skip(state);
    }

    public void Execute(AppState state, DebugTriggeredAction action)
    {
        if (action.action == DebugAction.SkipIntroductions && state.userProfile != null) Skip(state);
    }

    void Skip(AppState state)
    {
        onboarding.SetDone([.. Enum.GetValues<OnboardingFlag>().Where(flag => flag <= OnboardingFlag.FtueFinished)]);
        var isNamed = state.userProfile?.name is { } name && !Regex.IsMatch(name, "Gin[0-9]+");
        if (isNamed || AvatarHelper.FindAvatarItemByLegacyUrl(inventory, Face) is not { } face) return;
        var letters = Random.Shared.GetString("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789", 10);
        activation.Execute(face, inventory.GetActiveItem(face.type)).Forget();
        profiles.SaveProfile(letters, Face, isFacebookConnect: false).Forget();
    }
}

/// <summary>Buys without going through the shop, and stops purchases halfway.</summary>
sealed class DebugShopCommand(ShopService shop, SoftCurrencyShop server, LocalStore store, Payments payments)
    : ICommand<DebugTriggeredAction>
{
    public void Execute(AppState state, DebugTriggeredAction action)
    {
        switch (action.action)
        {
            case DebugAction.TriggerPurchaseProductId: payments.Buy(action.text, "debug").Forget(); break;
            case DebugAction.TriggerPurchase when shop.shopConfig.hardCurrencyShopItems is [var first, ..]:
                payments.Buy(first.externalId, "debug").Forget(); break;
            case DebugAction.LeavePurchasesOpen: store.LeavesPurchasesOpen = bool.Parse(action.text); break;
            case DebugAction.TriggerPurchaseConsumeProductId: store.ConfirmPurchases(action.text); break;
            case DebugAction.TriggerPurchaseConsume when shop.shopConfig.hardCurrencyShopItems is [var first, ..]:
                store.ConfirmPurchases(first.externalId); break;
            case DebugAction.DeliverPurchases: payments.Deliver(); break;
            case DebugAction.ConsumeItem: Consume(action.text).Forget(); break;
        }
    }

    async Task Consume(string item)
    {
        try { await server.ConsumeItem(item); }
        catch (PurchaseException error) { Log.Error(error.Message); }
    }
}

/// <summary>Shows, at once, adverts and letters that players otherwise get now and then.</summary>
sealed class DebugAdvertsCommand(
    IAdvertisingProvider network, AdvertisingService advertising, IPopupService popups, ILocalStorage storage, LetterService letters,
    FirebaseAnalyticsService analytics) : ICommand<DebugTriggeredAction>
{
    public void Execute(AppState state, DebugTriggeredAction action)
    {
        switch (action.action)
        {
            case DebugAction.ShowAdvert: ShowAdvert().Forget(); break;
            case DebugAction.ShowAdsConsent: popups.Show(PopupNames.PersonalisedAds); break;
            case DebugAction.SetAdsCampaignId: advertising.SendCampaignId(action.text).Forget(); break;
            case DebugAction.BlockCRM: storage.Set(WorldSettings.CrmMessages, !bool.Parse(action.text)); break;
            case DebugAction.ForceMarketingUpdate: letters.Load().Forget(); break;
            case DebugAction.TriggerFirebaseLevel5: analytics.TrackGame5Played(); break;
        }
    }

    /// <summary>Shows an advert without asking whether it is time for one.</summary>
    async Task ShowAdvert()
    {
        const string Unit = "test";
        try { Log.Info($"{await network.Load(Unit)}, watched: {await network.Show(Unit, static () => { })}"); }
        catch (AdvertException error) { Log.Warn($"There is no advert: {error.Message}"); }
    }
}

/// <summary>Triggers links, errors and crashes, and adjusts how the game behaves.</summary>
sealed class DebugGameCommand(TestLinks links, LogConsole console, IEventStreamDispatcher events) : ICommand<DebugTriggeredAction>
{
    static readonly Dictionary<string, AppError> Errors = typeof(AppError).GetFields(BindingFlags.Static | BindingFlags.Public)
        .Where(field => field.FieldType == typeof(AppError)).ToDictionary(field => field.Name, field => (AppError)field.GetValue(null)!);

    public void Execute(AppState state, DebugTriggeredAction action)
    {
        switch (action.action)
        {
            case DebugAction.DispatchDeeplink when float.TryParse(action.more, CultureInfo.InvariantCulture, out var delay):
                links.Queue(action.text, delay); break;
            case DebugAction.DispatchDeeplink: Log.Error("The delay is in seconds"); break;
            case DebugAction.ShowError when Errors.TryGetValue(action.text, out var error):
                events.Enqueue(new ShowGenericErrorAction(error)); break;
            case DebugAction.ShowError: Log.Error($"could not parse AppError possible values are {string.Join(", ", Errors.Keys)}"); break;
            case DebugAction.NotifyOfMission when int.TryParse(action.more, out var progress):
                events.Enqueue(new MissionProgressUpdatedAction(action.text, progress)); break;
            case DebugAction.ReportError: throw new InvalidOperationException("test exception");
            // An exception on a separate thread ends the whole program.
            case DebugAction.Crash: new Thread(() => throw new InvalidOperationException("test crash")).Start(); break;
            case DebugAction.EnableConsole: console.Toggle(); break;
            case DebugAction.ChangeSwipeXSensitivity: SwipeHelper.XAxisThreshold = Number(action.text); break;
            case DebugAction.ChangeSwipeYSensitivity: SwipeHelper.YAxisThreshold = Number(action.text); break;
            case DebugAction.ChangeSwipeTimeThreshold: SwipeHelper.TimeThreshold = Number(action.text); break;
        }
    }

    static float Number(string text) => float.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : 0;
}
