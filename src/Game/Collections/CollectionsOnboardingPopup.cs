namespace GinRummy.Game;

/// <summary>Explains the albums to who opens them for the first time, page by page.</summary>
sealed class CollectionsOnboardingPopup : PopupScreen<CollectionsOnboardingPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, NextCollectionsOnboardingStepRequestedCommand>()
        .AddCommand<NextCollectionsOnboardingStepRequestedAction, NextCollectionsOnboardingStepRequestedCommand>()
        .AddCommand<BackButtonAction, LeaveCollectionsOnboardingCommand>();
}

partial class PopupNames { public const string CollectionsOnboarding = "Popup_Collections_Onboarding"; }

/// <summary>The player has read a page.</summary>
sealed record NextCollectionsOnboardingStepRequestedAction(bool isLastStep, int currentOnboardingStepIndex) : Action;

sealed class NextCollectionsOnboardingStepRequestedCommand(CollectionsOnboardingPopupView view, Popup popup, OnboardingService onboarding, ITrackingService tracking)
    : ICommand<OpenPopupAction>, ICommand<NextCollectionsOnboardingStepRequestedAction>
{
    static readonly string[] steps = ["2_Card_Packs", "3_Higher_Tables", "4_Duplicates", "5_Duplicates_Continued"];

    public void Execute(AppState state, OpenPopupAction action)
    {
        Track("Start");
        Track("1_Intro");
    }

    public void Execute(AppState state, NextCollectionsOnboardingStepRequestedAction action)
    {
        Track(action.isLastStep ? "Finish" : steps[action.currentOnboardingStepIndex]);
        if (!action.isLastStep)
        {
            view.ShowNextOnboardingStep().Forget();
            return;
        }
        onboarding.SetDone(OnboardingFlag.Collections);
        popup.Close();
    }

    void Track(string step) => tracking.Track($"Collection_Tutorial_{step}", 1, new() { ["collection_tutorial_version"] = 1 });
}

/// <summary>Who has read it before may leave at any page.</summary>
sealed class LeaveCollectionsOnboardingCommand(OnboardingService onboarding, Popup popup) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (!onboarding.IsDue(OnboardingFlag.Collections)) popup.Close();
    }
}

sealed class CollectionsOnboardingPopupView
{
    static readonly string[] pictures = ["AlbumGrandTour", "PackTraveller", "PackGrand", "Duplicates", "Reward_Bundle"];

    readonly Button nextStepButton;
    readonly SceneObject page;
    readonly Image picture;
    readonly Label text;
    int current;

    public CollectionsOnboardingPopupView(SceneObject canvas, OnboardingService onboarding, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle("collections.onboarding.title");
        var window = panel.AddPlace(216);
        window.Clips = true;
        page = window.Add("Page").Fill();
        picture = page.Add<Image>("Picture").Size(130, 130).At(Corner.Top, 0, -8);
        text = page.AddText("", Look.Body).Fill(8, 150, 8, 0);
        text.Fit = new(Shrinks: true);
        nextStepButton = panel.AddButton("collections.onboarding.next")
            .OnClick(() => events.Enqueue(new NextCollectionsOnboardingStepRequestedAction(current == pictures.Length - 1, current)));
        panel.AddCloseButton().Hidden(onboarding.IsDue(OnboardingFlag.Collections)).OnClick(() => events.Enqueue(new BackButtonAction()));
        Show();
    }

    void Show()
    {
        picture.Show(pictures[current]);
        text.SetText($"collections.onboarding.{current + 1}");
        if (current == pictures.Length - 1) nextStepButton.SetText("collections.onboarding.finish");
    }

    /// <summary>One page goes to the left, and the next one follows. Meanwhile the button rests.</summary>
    public async Task ShowNextOnboardingStep()
    {
        const float Way = 440;
        nextStepButton.Object.Interactable = false;
        await page.SlideXTo(-Way, 0.2f).Ease(Easing.InCubic).Task;
        current++;
        Show();
        page.LocalPosition = new(Way, page.LocalPosition.Y);
        await page.SlideXTo(0, 0.25f).Ease(Easing.OutCubic).Task;
        nextStepButton.Object.Interactable = true;
    }
}
