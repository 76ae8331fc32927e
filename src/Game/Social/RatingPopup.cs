namespace GinRummy.Game;

/// <summary>
/// Asks the player to rate the game in the store. Where the store doesn't ask for stars itself, the game does, and players who give only a
/// few are asked what is wrong instead.
/// </summary>
sealed class RatingPopup : PopupScreen<RatingView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, AskForRatingCommand>()
        .AddCommand<RatingSubmittedAction, SendRatingCommand>()
        .AddCommand<FeedbackConfirmedAction, HandleFeedbackCommand>()
        .Add<CloseRatingFlowAction, RatingOverReducer, CloseRatingCommand>()
        .Add<RatingFlowCompleteAction, RatingOverReducer, CloseRatingCommand>()
        .AddCommand<BackButtonAction, CloseRatingCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<StoreReview>();
}

partial class PopupNames { public const string Rating = "Popup_RatingFlow"; }

/// <summary>A link asks the player to rate the game.</summary>
sealed record RatingFlowStartDeeplinkAction : Action;

/// <param name="rating">From 1 to 5; 0: the store will ask.</param>
sealed record RatingSubmittedAction(int rating) : Action;

/// <summary>The player has agreed to say what is wrong.</summary>
sealed record FeedbackConfirmedAction(int rating) : Action;

/// <param name="reason">"abort", "reminder", "feedback" or "error".</param>
sealed record CloseRatingFlowAction(string reason) : Action;

sealed record RatingFlowCompleteAction(bool fromThankYouPopup) : Action;

/// <summary>What the popup asks now. Its texts choose their words by it.</summary>
static class RatingStep
{
    public const string NonInteractableRating = "nonInteractableRating", Rating = "rating", Feedback = "feedback", ThankYou = "thankYou";
}

sealed class RatingView
{
    const int Stars = 5;

    readonly IEventStreamDispatcher events;
    readonly LocalizationService texts;
    readonly SceneObject panel, head, stars;
    readonly Button no, yes, close;
    readonly Image[] pictures;
    string? step;
    int rating;

    public RatingView(SceneObject canvas, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.texts, this.events) = (texts, events);
        panel = canvas.AddDialog();
        head = panel.AddPlace(112);
        head.AddPicture("Star", 104);
        panel.AddTitle("rating.title");
        panel.AddBody("rating.body");
        stars = panel.AddLine(8);
        stars.Attach<FixedSize>().Height = 60;
        pictures = [.. Enumerable.Range(1, Stars).Select(AddStar)];
        (no, yes) = panel.AddChoice("rating.no", "rating.yes");
        no.OnClick(() => events.Enqueue(new CloseRatingFlowAction("reminder")));
        yes.OnClick(Confirm);
        close = panel.AddCloseButton().OnClick(() => events.Enqueue(new CloseRatingFlowAction("abort")));
    }

    Image AddStar(int number)
    {
        var star = stars.Add<Button>($"Star {number}").Size(60, 60).WithFeedback().OnClick(() => Rate(number));
        var picture = star.Object.AddPicture("Star", 48);
        star.Face = picture.Object;
        return picture;
    }

    void Rate(int number)
    {
        rating = number;
        for (var i = 0; i < Stars; i++) pictures[i].Object.Opacity = i < number ? 1 : 0.25f;
        yes.Interactable = number > 0 || step != RatingStep.Rating;
    }

    void Confirm() => events.Enqueue(step switch
    {
        RatingStep.Feedback => new FeedbackConfirmedAction(rating),
        RatingStep.ThankYou => new RatingFlowCompleteAction(fromThankYouPopup: true),
        _ => new RatingSubmittedAction(rating),
    });

    public void Show(string next)
    {
        if (step != null) panel.AskAgain();
        step = next;
        texts.SetLocaleData(LocaleDataKeys.RatingStep, next);
        stars.Active = next == RatingStep.Rating;
        head.Active = !stars.Active;
        no.Object.Active = close.Object.Active = next != RatingStep.ThankYou;
        if (next == RatingStep.Rating) Rate(0);
    }

    /// <summary>Hides the question while the store's own window is open.</summary>
    public void Hide() => panel.Active = false;

    public bool IsHidden => !panel.Active;
}

/// <summary>Opens the question that a link asks for, if the server allows this player to be asked.</summary>
sealed class StartRatingFlowCommand(IPopupService popups, ITrackingService tracking, LeanplumService marketing)
    : ICommand<RatingFlowStartDeeplinkAction>
{
    public void Execute(AppState state, RatingFlowStartDeeplinkAction action)
    {
        if (state.appRating is not { isAllowedToRate: true })
        {
            tracking.Track("Rating_Flow_Trigger_Ignored", 1, RatingTracking.Kind());
            return;
        }
        popups.ShowSurely(PopupNames.Rating);
        tracking.TrackRating("Rating_Flow_Start");
        marketing.Track("Rating_Flow_Start", RatingTracking.Kind());
    }
}

/// <summary>Only on a phone with Android does the store ask for the stars itself. Here the game does, whatever the servers take it for.</summary>
sealed class AskForRatingCommand(RatingView view) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) =>
        view.Show(OperatingSystem.IsAndroid() ? RatingStep.NonInteractableRating : RatingStep.Rating);
}

/// <summary>Takes the player to the store, or to support.</summary>
sealed class SendRatingCommand(RatingView view, StoreReview review, ITrackingService tracking, LeanplumService marketing,
    IEventStreamDispatcher events)
    : ICommand<RatingSubmittedAction>
{
    const string OpensStorePage = "ANDROID_IN_STORE_RATING";

    public void Execute(AppState state, RatingSubmittedAction action)
    {
        tracking.TrackRating("Rating_010_Pre_Rating");
        if (action.rating > 0 && action.rating < (state.appRating?.minStarsSelection ?? int.MaxValue))
        {
            view.Show(RatingStep.Feedback);
            return;
        }
        marketing.Track("Rating_Store_Start");
        if (state.featureFlags?.Contains(OpensStorePage) == true)
        {
            events.Enqueue(new OpenStoreAction());
            // The store opens in front of the game. The player sees the thank-you when they come back.
            view.Show(RatingStep.ThankYou);
        }
        else Review().Forget();
    }

    async Task Review()
    {
        view.Hide();
        events.Enqueue(await review.Ask() ? new RatingFlowCompleteAction(fromThankYouPopup: false) : new CloseRatingFlowAction("error"));
    }
}

sealed class HandleFeedbackCommand(IEventStreamDispatcher events) : ICommand<FeedbackConfirmedAction>
{
    public void Execute(AppState state, FeedbackConfirmedAction action)
    {
        events.Enqueue(new RequestHelpAction(tags: ["rating flow", action.rating == 1 ? "1 star" : $"{action.rating} stars"]));
        events.Enqueue(new CloseRatingFlowAction("feedback"));
    }
}

/// <summary>However it ended, the player isn't asked again today.</summary>
sealed class RatingOverReducer : IReducer<CloseRatingFlowAction>, IReducer<RatingFlowCompleteAction>
{
    public AppState Reduce(AppState state, CloseRatingFlowAction action) => End(state);
    public AppState Reduce(AppState state, RatingFlowCompleteAction action) => End(state);

    static AppState End(AppState state) =>
        state with { appRating = state.appRating == null ? null : state.appRating with { isAllowedToRate = false } };
}

sealed class CloseRatingCommand(RatingView view, Popup popup, Mutations mutations, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<CloseRatingFlowAction>, ICommand<RatingFlowCompleteAction>, ICommand<BackButtonAction>
{
    static readonly Mutation<Declined> Refusal = "mutation {declineAppRating {status }}";

    public void Execute(AppState state, CloseRatingFlowAction action)
    {
        popup.Close();
        Decline().Forget();
        tracking.TrackRating("Abort_Rating_Flow", action.reason);
    }

    public void Execute(AppState state, RatingFlowCompleteAction action)
    {
        popup.Close();
        if (action.fromThankYouPopup) tracking.TrackRating("Rating_020_Thanks");
        tracking.TrackRating("Rating_Flow_Finish");
    }

    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !view.IsHidden) events.Enqueue(new CloseRatingFlowAction("abort"));
    }

    async Task Decline()
    {
        try
        {
            if (await mutations.Ask(Refusal, name: "DeclineAppRating") is { status: not ("SUCCESS" or "DECLINED_COMPLETELY") } answer)
                Log.Warn($"DeclineAppRatingProcess unexpected response: {answer.status}");
        }
        catch (ResponseException) { }
    }

    sealed record Declined(string? status);
}

/// <summary>The store's own window for ratings. It doesn't exist on this system, so testers choose the outcome.</summary>
sealed class StoreReview(SceneObject canvas)
{
    /// <returns>False: something went wrong.</returns>
    public Task<bool> Ask()
    {
        var answer = new TaskCompletionSource<bool>();
        var panel = canvas.AddDialog();
        panel.AddTitle("rating.store.title");
        panel.AddBody("rating.store.body");
        var (failed, done) = panel.AddChoice("rating.store.no", "rating.store.yes");
        failed.OnClick(() => answer.TrySetResult(false));
        done.OnClick(() => answer.TrySetResult(true));
        return answer.Task;
    }
}

static class RatingTracking
{
    public static Dictionary<string, object?> Kind() => new() { ["rating_type"] = "rate_in_app" };

    public static void TrackRating(this ITrackingService tracking, string name, string? exit = null)
    {
        var parameters = Kind();
        if (exit != null) parameters["exit_type"] = exit;
        tracking.Track(name, 2, parameters);
    }
}
