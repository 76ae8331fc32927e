namespace GinRummy.Game;

/// <summary>
/// Where new players arrive, and return to until their first real match. Each time there is just one thing to do next. They come here once
/// more when they have won enough to see the leagues.
/// </summary>
sealed class HomeOnboardingScene : SceneScreen<HomeOnboardingView>
{
    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("home");
    }

    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, RestBarsCommand>()
        .AddCommand<SceneReadyAction, ShowNextStepCommand>()
        .AddReducer<SceneRemoveAction, WayToLeaguesReducer>()
        .AddCommand<BackButtonAction, LeaveWayToLeaguesCommand>()
        .AddCommand<TutorialSkippedAction, ShowNextStepCommand>()
        .AddCommand<OpenSuitcaseProcessSuccessAction, ShowNextStepCommand>()
        .AddCommand<OpenBoxesAction, ShowNextStepCommand>()
        .AddCommand<GuestButtonClickedAction, StayGuestCommand>()
        .AddCommand<ThirdPartyVLConnectCanceledAction, TrackCancelledLinkCommand>()
        .AddCommand<RequestThirdPartyVLConnectAction, AwaitLoginCommand>()
        .AddCommand<ThirdPartyVLConnectErrorAction, AwaitLoginCommand>()
        .AddCommand<FirstRealGameRequestedAction, StartFirstRealGameCommand>()
        .AddCommand<TableStakeOutOfFundsAction, StartFirstRealGameCommand>();
}

partial class SceneNames
{
    public const string HomeOnboarding = "Home_Onboarding_v3";
}

/// <summary>The bars only show what the player has, and what there will be to do.</summary>
sealed class RestBarsCommand(TopMenuBarView top, BottomNavigationPresenter bottom) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        (top.Place.Interactable, top.Place.Opacity) = (false, 0.6f);
        bottom.SetOthersNonInteractable("");
    }
}

/// <summary>The player already knows how to play, and skips the tutorial.</summary>
sealed record TutorialSkippedAction : Action;

sealed record FirstRealGameRequestedAction : Action;

/// <summary>The player doesn't want an account.</summary>
sealed record GuestButtonClickedAction : Action;

static class LoginOffer
{
    public static bool OffersLogin(this OnboardingService onboarding, AppState state) =>
        onboarding.IsLoginDue && AccountLinking.IsOffered(state) && state.thirdPartyConnections == ThirdPartyConnectFlags.None;
}

/// <summary>While the player signs in, nothing else can be begun here.</summary>
sealed class AwaitLoginCommand(HomeOnboardingView view)
    : ICommand<RequestThirdPartyVLConnectAction>, ICommand<ThirdPartyVLConnectErrorAction>
{
    public void Execute(AppState state, RequestThirdPartyVLConnectAction action) => view.IsBusy = true;
    public void Execute(AppState state, ThirdPartyVLConnectErrorAction action) => view.IsBusy = false;
}

sealed class StayGuestCommand(OnboardingService onboarding, SceneService scenes) : ICommand<GuestButtonClickedAction>
{
    public void Execute(AppState state, GuestButtonClickedAction action)
    {
        onboarding.SetDone(OnboardingFlag.LoginDone);
        scenes.Open(SceneNames.Home, addToHistory: false);
    }
}

sealed class ShowNextStepCommand(
    SceneObject canvas, HomeOnboardingView view, OnboardingService onboarding, LeagueLessonService leagues, BottomNavigationPresenter bar,
    SceneService scenes, IPopupService popups, IEventStreamDispatcher events, ITrackingService tracking, LocalizationService texts)
    : ICommand<SceneReadyAction>, ICommand<TutorialSkippedAction>, ICommand<OpenSuitcaseProcessSuccessAction>, ICommand<OpenBoxesAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (state.firstVictoryLeagueAwarenessButtonTriggered && bar.GetItemObject("leagues") is { } way)
        {
            bar.Activate("home", activateVisually: false);
            bar.SetOthersNonInteractable("leagues");
            Describe("Leagues.Step 01 - Set Bellhop to Fade Out");
            view.PointAt(way);
            leagues.Track("Start");
            leagues.Track("003_Unlock");
        }
        else if (onboarding.OffersLogin(state))
        {
            view.OfferLogin();
            Track("FTUE_Login");
        }
        else Show(state);
    }

    public void Execute(AppState state, TutorialSkippedAction action)
    {
        Track("FTUE_Gameplay", ("skip_ingame_tutorial", true));
        onboarding.SetFTUETutorialFinished();
        Show(state);
    }

    /// <summary>If the present has already been opened, there is nothing in front of the next step.</summary>
    public void Execute(AppState state, OpenBoxesAction action)
    {
        if (state.rewardBox.rewardList!.Count == 0) ShowAfterPresent(state);
    }

    public void Execute(AppState state, OpenSuitcaseProcessSuccessAction action) => ShowAfterPresent(state);

    /// <summary>If everything was reloaded meanwhile, the present already counts as received, but its page is still there.</summary>
    void ShowAfterPresent(AppState state)
    {
        // There may be several boxes, but only one first match.
        if (view.IsCleared || onboarding.CurrentStep > FTUESteps.WelcomeGiftReceived) return;
        onboarding.SetFTUEWelcomeGiftReceived();
        Show(state);
    }

    void Show(AppState state)
    {
        if (onboarding.CurrentStep >= FTUESteps.FirstRealGameFinished)
        {
            scenes.Open(SceneNames.Home, addToHistory: false);
            return;
        }
        if (onboarding.CurrentStep == FTUESteps.WelcomeGiftReceived)
        {
            view.Clear();
            BeginFirstMatch().Forget();
            return;
        }
        if (onboarding.CurrentStep == FTUESteps.FtueStart) Describe("FTUE.Step 01 - Set Bellhop to Fade Out");
        view.Show(onboarding.CurrentStep,
            maySignIn: AccountLinking.IsOffered(state) && state.thirdPartyConnections == ThirdPartyConnectFlags.None);
        if (onboarding.CurrentStep == FTUESteps.FtueStart) Track("FTUE_Start");
        else if (onboarding.CurrentStep == FTUESteps.TutorialFinished) Track("FTUE_Welcome_Bonus");
    }

    /// <summary>Goes on once the player has taken everything out of the present, or has closed whatever else was in front.</summary>
    async Task BeginFirstMatch()
    {
        await scenes.UntilLoaded();
        while (popups.IsAnyVisible) await popups.AllClosed.Next();
        if (canvas.IsLeft) return;
        Describe("FTUE.Step 02 - Table Stakes");
        events.Enqueue(new FirstRealGameRequestedAction());

        // Some rules are explained before the match. Whoever closes that without playing goes home.
        await popups.AllClosed.Next();
        if (!canvas.IsLeft) await canvas.Stage.Delay(0.2f);
        if (!canvas.IsLeft) scenes.Open(SceneNames.Home, addToHistory: false);
    }

    /// <summary>For texts that choose their words by what the host is about to say.</summary>
    void Describe(string step) => texts.SetLocaleData(LocaleDataKeys.HostStep, "Base Layer." + step);

    void Track(string step, params (string Name, object Value)[] more)
    {
        var parameters = more.ToDictionary(parameter => parameter.Name, object? (parameter) => parameter.Value);
        parameters["FTUE_version"] = 5;
        tracking.Track(step, step == "FTUE_Start" ? 2 : 1, parameters);
    }
}

/// <summary>The way to the leagues is shown once, wherever the player goes then.</summary>
sealed class WayToLeaguesReducer : IReducer<SceneRemoveAction>
{
    public AppState Reduce(AppState state, SceneRemoveAction action) => state with { firstVictoryLeagueAwarenessButtonTriggered = false };
}

/// <summary>Whoever doesn't want to see the leagues now goes home. Newcomers have nowhere to go back to.</summary>
sealed class LeaveWayToLeaguesCommand(SceneService scenes) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.firstVictoryLeagueAwarenessButtonTriggered) scenes.Open(SceneNames.Home, addToHistory: false);
    }
}

/// <summary>Takes the player to the smallest table, or home if they can't play there.</summary>
sealed class StartFirstRealGameCommand(OnboardingService onboarding, TablesService tables, SceneService scenes,
    IEventStreamDispatcher events)
    : ICommand<FirstRealGameRequestedAction>, ICommand<TableStakeOutOfFundsAction>
{
    public void Execute(AppState state, TableStakeOutOfFundsAction action) => scenes.Open(SceneNames.Home, addToHistory: false);

    public void Execute(AppState state, FirstRealGameRequestedAction action)
    {
        var variant = onboarding.FirstVariant;
        if (tables.FindFirst(variant) is { } table) events.Enqueue(new OpenTableAction(table, variant) { isFirstMatch = true });
        else
        {
            Log.Warn($"Couldn't find any table for variant {variant}");
            scenes.Open(SceneNames.Home, addToHistory: false);
        }
    }
}

partial class LocaleDataKeys { public const string HostStep = "home.onboarding.step"; }
