namespace GinRummy.Game;

/// <summary>
/// Full-screen adverts between two scenes, or after some of the player's actions. The server decides where, and how long
/// the pause after each one is.
/// </summary>
sealed class InterstitialService(
    Adverts adverts, IServerTimeService serverTime, SceneService scenes, LocalizationService texts, IEventStreamDispatcher events)
    : IInitializable, IDisposable
{
    InterstitialsDTO? data;
    AdUnit? unit;

    /// <summary>Newcomers see no adverts while they are learning the game, nor before the end of their next match.</summary>
    public bool IsEnabled { get; set; }

    public List<string> AdsBlockItems => data?.config?.adsBlockItems ?? [];

    public void Initialize() => scenes.onSceneLoadIntermediateStep.AddListener(ShowBetween);
    public void Dispose() => scenes.onSceneLoadIntermediateStep.RemoveListener(ShowBetween);

    public void SetData(InterstitialsDTO? interstitials)
    {
        unit = interstitials?.config is { } config && (config.trigger.Count > 0 || config.scenesTransitions.Count > 0)
            && config.applovinAdUnitIds.Mine("interstitialAdsUnitId") is { } id
                ? new(id, AdvertEvents.Interstitial, config.loadTimeoutInSeconds, config.isPreloadingEnabled) : null;
        data = unit == null ? null : interstitials;
        if (unit != null) adverts.Preload(unit).Forget();
    }

    /// <summary>
    /// Shows an advert after one of the player's actions, if the server wants one there. Ends when the player can go on, usually at once.
    /// </summary>
    public Task Show(string trigger) => data?.config?.trigger.Contains(trigger) == true ? Show(unit, trigger) : Task.CompletedTask;

    void ShowBetween(string? from, string to)
    {
        if (from != null && data?.config?.scenesTransitions.Contains(new(from, to)) == true && IsTime) Wait().Forget();

        async Task Wait()
        {
            scenes.RetainLoadingSceneProcess();
            try { await Show(unit, from); }
            finally { scenes.ReleaseLoadingSceneProcess(); }
        }
    }

    /// <summary>No advert follows soon after the last one.</summary>
    bool IsTime => IsEnabled && serverTime.Now >= (data?.cooldownUntilTs ?? 0);

    async Task Show(AdUnit? place, string source)
    {
        if (place == null || !IsTime) return;
        texts.SetLocaleData(LocaleDataKeys.AdvertTrigger, source);
        if (await adverts.Show(place, texts.Say("ads.tracking.scene")) is AdvertEnd.Finished or AdvertEnd.Aborted)
            events.Enqueue(new InterstitialFinishedAction());
    }
}

partial class LocaleDataKeys { public const string AdvertTrigger = "ads.tracking.trigger"; }

/// <summary>Whether players are still newcomers is only asked when the game starts and after each match.</summary>
sealed class EnableInterstitialsCommand(InterstitialService interstitials, OnboardingService onboarding) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => interstitials.IsEnabled = !onboarding.IsFtueActive();
}

/// <summary>The player has closed an advert that brings no reward.</summary>
sealed record InterstitialFinishedAction : Action;

sealed class InterstitialFinishedCommand(AdvertisingService advertising, LeanplumService marketing) : ICommand<InterstitialFinishedAction>
{
    public void Execute(AppState state, InterstitialFinishedAction action)
    {
        advertising.SendAdsUpdateDisplayed().Forget();
        marketing.Track("Close_Ad_Interstitial", []);
    }
}

/// <summary>The search for an opponent begins after the advert, if there is one and the player hasn't left in the meantime.</summary>
sealed class ShowInterstitialCommand(InterstitialService interstitials, Scene scene, IEventStreamDispatcher events)
    : ICommand<PlayButtonClickedAction>
{
    public void Execute(AppState state, PlayButtonClickedAction action) => GoOn().Forget();

    async Task GoOn()
    {
        await interstitials.Show("PlayGameButtonClicked");
        if (!scene.IsLeft) events.Enqueue(new ContinueMatchingAction());
    }
}
