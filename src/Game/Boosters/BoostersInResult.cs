namespace GinRummy.Game;

/// <summary>
/// The boosters that were chosen for a match are used up in it. Those for the next one stay chosen while the player is in the shop.
/// </summary>
sealed class ResultBoostersReducer(BoosterReducer boosters, ResultProgress progress) : IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action) =>
        boosters.Follow(progress.Knows(state.gameOutcomes) ? state : state with { activeBoosters = [] });
}

/// <summary>Shows the boosters for the next match, and again when the player selects, buys or uses some.</summary>
sealed class ShowResultBoostersCommand(
    ResultView view, TablesService tables, BoosterShelf shelf, LocalizationService texts, IEventStreamDispatcher events) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        var result = ResultData.Of(state, tables);
        var all = shelf.Of(state, result.table, result.upsellTable);
        (view.Ways.Choice.Find<BoosterRow>() ?? Add()).Show(all);
        // Players who can't use them yet may not know what they are.
        view.Ways.Choice.Named("Title")!.Active = Array.Exists(all, booster => booster.isLocked);
    }

    BoosterRow Add()
    {
        var row = view.Ways.Choice.Attach(new BoosterRow(events, texts));
        row.Object.Add("Title").Size(84, 26).AddText("matching.choice", Look.OnTab).Fill().Fit = new(SingleLine: true, Shrinks: true);
        return row;
    }
}

/// <summary>
/// The first time, says what boosters do. The player can choose one for the next match right away. The offer of a higher table comes
/// afterwards.
/// </summary>
sealed class BoostersInResult(SceneObject canvas, ResultView view, OnboardingService onboarding, ITrackingService tracking) : IResultStep
{
    public ResultStep Place => ResultStep.Boosters;

    public bool Asks(AppState state) => state.booster?.isUnlocked == true && onboarding.IsDue(OnboardingFlag.BoosterOnboarding)
        && !onboarding.IsFtueActive() && state.resultOf.match is { isChallenge: false, isLesson: false, IsTower: false };

    public async Task Show(AppState state)
    {
        if (!Asks(state)) return;
        view.Ways.HideHigherTable();
        // The boosters have just appeared, and get their places with the next frame.
        await canvas.Stage.NextFrame();
        if (view.IsLeft) return;
        tracking.TrackBoosterLesson("Start", isReplay: false);
        await canvas.Teach(new LessonStep("boosters.lesson", view.Ways.Choice, Answers: true) { IsChoice = true });
        tracking.TrackBoosterLesson("Finish", isReplay: false);
        onboarding.SetDone(OnboardingFlag.BoosterOnboarding);
    }
}
