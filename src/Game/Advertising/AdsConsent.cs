namespace GinRummy.Game;

/// <summary>Where the law requires it, asks players whether they agree to personalised adverts.</summary>
sealed class AdsConsent(AdvertisingService advertising, IPopupService popups) : IHomeNews
{
    const string Feature = "ADS_CONSENT_FEATURE_ENABLED";

    public HomeNewsOrder Place => HomeNewsOrder.AdvertsConsent;

    public void Show(AppState state)
    {
        if (advertising.IsConsentPending && IsAsked(state)) popups.Show(PopupNames.PersonalisedAds);
    }

    public static bool IsAsked(AppState state) => state.featureFlags?.Contains(Feature) == true;
}

/// <summary>A link asks the player now. With "native=force" only the system's own dialog may ask, if there is one.</summary>
sealed record AdsConsentFlowStartDeeplinkAction(string? native) : Action;

sealed class StartAdsConsentFlowCommand(AdvertisingService advertising, IPopupService popups) : ICommand<AdsConsentFlowStartDeeplinkAction>
{
    public void Execute(AppState state, AdsConsentFlowStartDeeplinkAction action)
    {
        if (advertising.IsConsentPending && !"force".Equals(action.native, StringComparison.OrdinalIgnoreCase))
            popups.ShowSurely(PopupNames.PersonalisedAds);
    }
}

sealed class PersonalisedAdsPopup : PopupScreen<PersonalisedAdsPopupView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<PersonalisedAdsPopupAction, PersonalisedAdsCommand>();
}

partial class PopupNames { public const string PersonalisedAds = "Popup_PersonalizedAds"; }

/// <summary>The player has answered.</summary>
sealed record PersonalisedAdsPopupAction(bool accepted) : Action;

sealed class PersonalisedAdsCommand(Popup popup, AdvertisingService advertising) : ICommand<PersonalisedAdsPopupAction>
{
    public void Execute(AppState state, PersonalisedAdsPopupAction action)
    {
        popup.Close();
        Send(action.accepted).Forget();
    }

    async Task Send(bool isAccepted)
    {
        if (await advertising.SendAdsUpdatePersonalized(isAccepted)) await advertising.RequestUpdateConfig();
    }
}

sealed class PersonalisedAdsPopupView
{
    public PersonalisedAdsPopupView(SceneObject canvas, Dispatcher dispatcher, Browser browser, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle("ads.consent.title");
        panel.AddBody("ads.consent.body");
        var (decline, accept) = panel.AddChoice("ads.consent.decline", "ads.consent.accept");
        var policy = dispatcher.AppState.legalConfig?.privacy;
        panel.AddButton("ads.consent.policy", ButtonKind.Quiet).Hidden(string.IsNullOrEmpty(policy)).OnClick(() => browser.Open(policy));
        decline.OnClick(() => events.Enqueue(new PersonalisedAdsPopupAction(false)));
        accept.OnClick(() => events.Enqueue(new PersonalisedAdsPopupAction(true)));
    }
}
