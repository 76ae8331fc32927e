namespace GinRummy.Game;

/// <summary>
/// Shows the result step by step: who has won, what the match has brought, the new level with its boxes, and what can come next. Players in
/// a hurry need just one tap to get to the next match.
/// </summary>
sealed class ResultPresenter(
    ResultView view, ResultProgress progress, LevelUpView levelUp, ResultBoxes boxes, IEnumerable<IResultStep> others,
    ResultContent content, IPopupService popups, IEventStreamDispatcher events)
{
    readonly List<string> won = [];
    bool hasSkipped;

    public async Task Show(AppState state, ResultData result)
    {
        var isNew = progress.Begin(result.outcomes);
        levelUp.Prepare(result.rewards.Rewards);
        view.ShowWays(result, areOpen: !HasMore(state, result));
        view.Fill(result, result.isLesson ? [] : content.Of(result), progress.Next);
        if (isNew) events.Enqueue(new ResultFlowTrackingAction("game_result", result.IsWon ? "win" : "loss"));
        var isFinished = progress.Next == ResultStep.None;
        while (progress.Next != ResultStep.None)
        {
            await Show(progress.Next, state, result);
            if (view.IsLeft) return;
            progress.Next = result.isLesson ? ResultStep.None : progress.Next + 1;
            if (!view.Ways.AreOpen && !HasMore(state, result)) view.ShowWays(result, areOpen: true);
        }
        view.ShowWays(result, areOpen: true);
        if (!isFinished && !result.isLesson) events.Enqueue(new ResultFlowFinishedStateEnteredAction());
        // Newcomers see all this for the first time, so they stay until they press the button.
        if (result is { LeadsOn: true, isFirstMatch: false }) await LeadOn();
    }

    /// <summary>
    /// Goes the only way there is once the player has read the result, and has closed what they were looking at. Without a network this
    /// leads nowhere, so it is tried again.
    /// </summary>
    async Task LeadOn()
    {
        while (!view.IsLeft)
        {
            if (popups.IsAnyVisible) await popups.AllClosed.Next();
            if (view.IsLeft) return;
            await view.Read();
            if (!popups.IsAnyVisible && !view.IsLeft) events.Enqueue(new BackButtonAction());
        }
    }

    /// <summary>Whether something still needs the player's answer before they go on.</summary>
    bool HasMore(AppState state, ResultData result) =>
        progress.Next <= ResultStep.Level && result.xp.HasLevelUp || progress.Next <= ResultStep.Refund && result.Refund > 0
            || progress.Next <= ResultStep.Boxes && won.Count > 0 || others.Any(step => progress.Next <= step.Place && step.Asks(state));

    /// <summary>Whether the player has still to answer something before they see what the match has brought.</summary>
    public bool AsksFirst(AppState state) =>
        others.Any(step => progress.Next <= step.Place && step.Place < ResultStep.Rewards && step.Asks(state));

    async Task Show(ResultStep step, AppState state, ResultData result)
    {
        switch (step)
        {
            case ResultStep.Winner:
                await view.ShowWinner(result);
                TrackSkip("winner_skipped");
                break;
            case ResultStep.Rewards:
                await view.ShowRewards(result);
                TrackSkip("rewards_skipped");
                if (result.xp.HasLevelUp || result.Refund > 0) await view.Continued();
                break;
            case ResultStep.Level:
                if (result.xp.HasLevelUp && await levelUp.Show(result.xp.NewLevel, result.rewards.Rewards)) ReportSkip("level_up_skipped");
                won.AddRange(result.rewards.LevelUpSuitcases);
                break;
            case ResultStep.Refund when result.Refund > 0:
                await levelUp.ShowRefund(result.Refund);
                view.ShowRefund();
                break;
            // If the player leaves now, they find the unopened boxes at home.
            case ResultStep.Boxes when won.Count > 0:
                await boxes.Open(won);
                break;
            default:
                // What comes after the boxes is about the next match.
                if (step > ResultStep.Boxes) view.ShowWays(result, areOpen: true);
                foreach (var other in others.Where(other => other.Place == step)) await other.Show(state);
                break;
        }
    }

    /// <summary>
    /// One tap skips all that is left. Statistics count it for the part that the player was watching, or for the rewards if that was the
    /// streak.
    /// </summary>
    void TrackSkip(string section)
    {
        if (!view.IsSkipped || hasSkipped) return;
        hasSkipped = true;
        ReportSkip(section);
    }

    void ReportSkip(string section)
    {
        events.Enqueue(new ResultFlowTrackingAction("skipping_used", true));
        events.Enqueue(new ResultFlowTrackingAction(section, true));
    }
}
