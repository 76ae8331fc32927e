namespace GinRummy.Game;

/// <summary>Explains the albums page by page to players who open them for the first time.</summary>
sealed class CollectionsOnboardingPopup : PopupScreen<CollectionsOnboardingPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, AlbumsLessonCommand>()
        .AddCommand<LessonPageReadAction, AlbumsLessonCommand>();
}

/// <summary>The player has read a page.</summary>
sealed record LessonPageReadAction(int page, bool isLast) : Action;

sealed class AlbumsLessonCommand(CollectionsOnboardingPopupView view, Popup popup, OnboardingService onboarding, ITrackingService tracking)
    : ICommand<OpenPopupAction>, ICommand<LessonPageReadAction>
{
    static readonly string[] Steps = ["2_Card_Packs", "3_Higher_Tables", "4_Duplicates", "5_Duplicates_Continued"];

    public void Execute(AppState state, OpenPopupAction action)
    {
        Track("Start");
        Track("1_Intro");
    }

    public void Execute(AppState state, LessonPageReadAction action)
    {
        Track(action.isLast ? "Finish" : Steps[action.page]);
        if (!action.isLast)
        {
            view.TurnPage().Forget();
            return;
        }
        onboarding.SetDone(OnboardingFlag.Collections);
        popup.Close();
    }

    void Track(string step) => tracking.Track($"Collection_Tutorial_{step}", 1, new() { ["collection_tutorial_version"] = 1 });
}

sealed class CollectionsOnboardingPopupView
{
    static readonly string[] Pictures = ["AlbumGrandTour", "PackTraveller", "PackGrand", "Duplicates", "Reward_Bundle"];

    readonly LocalizationService texts;
    readonly Button next;
    readonly SceneObject page;
    readonly Image picture;
    readonly Label text;
    int current;

    public CollectionsOnboardingPopupView(SceneObject canvas, LocalizationService texts, IEventStreamDispatcher events)
    {
        this.texts = texts;
        var panel = canvas.AddDialog();
        panel.AddTitle("collections.onboarding.title");
        var window = panel.AddPlace(216);
        window.Clips = true;
        page = window.Add("Page").Fill();
        picture = page.Add<Image>("Picture").Size(130, 130).At(Corner.Top, 0, -8);
        text = page.AddText("", Look.Body).Fill(8, 150, 8, 0);
        text.Fit = new(Shrinks: true);
        next = panel.AddButton("collections.onboarding.next")
            .OnClick(() => events.Enqueue(new LessonPageReadAction(current, IsLast)));
        Show();
    }

    bool IsLast => current == Pictures.Length - 1;

    void Show()
    {
        texts.SetLocaleData(LocaleDataKeys.IsLastLessonPage, IsLast);
        picture.Show(Pictures[current]);
        text.SetText($"collections.onboarding.{current + 1}");
    }

    /// <summary>Slides the page out to the left and the next one in. The button is disabled in the meantime.</summary>
    public async Task TurnPage()
    {
        const float Way = 440;
        next.Object.Interactable = false;
        await page.SlideXTo(-Way, 0.2f).Ease(Easing.InCubic).Task;
        current++;
        Show();
        page.LocalPosition = new(Way, page.LocalPosition.Y);
        await page.SlideXTo(0, 0.25f).Ease(Easing.OutCubic).Task;
        next.Object.Interactable = true;
    }
}

partial class LocaleDataKeys { public const string IsLastLessonPage = "isLastStep"; }
