namespace GinRummy.Game;

/// <summary>
/// Shows the result step by step: who has won, what the match has brought, the new level with its boxes, and what can come next. Players in
/// a hurry need just one tap to get to the next match.
/// </summary>
sealed class ResultPresenter(
    ResultView view, ResultProgress progress, LevelUpView levelUp, ResultBoxes boxes, IEnumerable<IStep<ResultStep>> others,
    InventoryService inventory, IPopupService popups, OnboardingService onboarding, LocalizationService texts,
    IEnumerable<IResultExtra> extras, IEventStreamDispatcher events)
{
    readonly List<string> won = [];
    bool hasSkipped;

    public async Task Show(AppState state, ResultData result)
    {
        var isNew = progress.Begin(result.outcomes);
        levelUp.Prepare(result.rewards.Rewards);
        view.Head.ShowPlayers(
            texts.NameOfPlayer(result.player, onboarding), AvatarHelper.GetProfileUrls(inventory),
            texts.NameOf(result.opponent?.name),
            AvatarHelper.GetPublicProfile(result.opponent?.publicInventory, result.opponent?.avatarUrl));
        view.ShowWays(result, areOpen: !HasMore(state, result));
        view.Fill(result, result.isLesson ? [] : Rows(result), progress.Next);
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
            || progress.Next <= ResultStep.Boxes && won.Count > 0 || others.Any(step => progress.Next <= step.Turn && step.Asks(state));

    /// <summary>Whether the player has still to answer something before they see what the match has brought.</summary>
    public bool AsksFirst(AppState state) =>
        others.Any(step => progress.Next <= step.Turn && step.Turn < ResultStep.Rewards && step.Asks(state));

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
                foreach (var other in others.Where(other => other.Turn == step)) await other.Show(state);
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

    IEnumerable<ResultRow> Rows(ResultData result)
    {
        var (outcomes, table) = (result.outcomes, result.table);
        if (outcomes.currencyOutcome is { winnings: > 0 and var winnings })
            yield return new("ChipsSingle", "result.chips", [new(winnings)]);
        // A match among friends has no prize, so whoever has paid for it sees that even after a win.
        else if ((!result.IsWon || result.isChallenge) && outcomes.currencyOutcome is { entryFee: > 0 and var fee })
            yield return new("ChipsSingle", "result.chips", [new(-fee, result.isChallenge ? "result.entry.challenge" : "result.entry")]);
        // Without trophies there is nothing to lose, so the row is left out unless there is something to say.
        if (table?.trophiesForWin > 0 && outcomes.trophyOutcome is { } trophies
            && (trophies is not { trophiesDiff: 0, trophyProtection: false } || TrophyNote(result, table) != ""))
            yield return new("IconTrophySmall", "result.trophies", trophies.trophyProtection
                ? [new(trophies.trophiesDiffNoProtection), new(trophies.trophiesDiff - trophies.trophiesDiffNoProtection,
                    Join(Name("Immunity", trophies.trophiesDiff - trophies.trophiesDiffNoProtection), RankNote(result)))]
                // Only a booster brings more than the table does.
                : trophies.trophiesDiff > table.trophiesForWin
                ? [new(table.trophiesForWin), new(trophies.trophiesDiff - table.trophiesForWin,
                    Join(NameBonus("TrophyBoost", trophies.trophiesDiff - table.trophiesForWin), TrophyNote(result, table)))]
                : [new(trophies.trophiesDiff, TrophyNote(result, table))]);
        if (result.xp.FinalValue > 0)
            yield return new("XpSingle", "result.xp", [.. XpParts(result.xp.Increments)]);
        foreach (var extra in extras)
            if (extra.Find(result) is { } row) yield return row;
    }

    /// <summary>Each bonus is named with its own amount, and stays so when the next one is added. Two fit on a line.</summary>
    IEnumerable<ResultPart> XpParts(IReadOnlyList<XpIncrement> parts)
    {
        var bonuses = parts.Skip(1).Select(part => NameBonus($"{part.reason}", part.amount)).ToArray();
        return parts.Select((part, i) => i == 0
            ? new ResultPart(part.amount, Name($"{part.reason}", part.amount))
            : new(part.amount, Join(bonuses[..Math.Min(i, 2)])) { more = Join(bonuses[Math.Min(i, 2)..i]) });
    }

    string NameBonus(string reason, long amount) => Name(reason, amount) + texts.Say("result.bonus.value");

    string Name(string reason, long amount)
    {
        texts.SetLocaleData((LocaleDataKeys.PlayerBonusReason, reason), (LocaleDataKeys.PlayerBonusValue, amount));
        return texts.Say("result.bonus.text");
    }

    string TrophyNote(ResultData result, TableConfigVo table) => Join(
        table.TellsMaxTrophies(result.gameMode) && !result.isSpecialEvent ? texts.Say("result.trophies.all") : "",
        RankNote(result));

    /// <summary>How the match has changed the player's place in their league.</summary>
    string RankNote(ResultData result)
    {
        if (result.outcomes.leaguesOutcome is not { currentPosition: > 0 } league) return "";
        texts.SetLocaleData(LocaleDataKeys.ResultLeagueRank, league.currentPosition);
        return texts.Say(league.currentPosition < league.previousPosition
            ? "result.rank.up" : league.currentPosition > league.previousPosition ? "result.rank.down" : "result.rank.same");
    }

    static string Join(params string[] notes) => string.Join(" · ", notes.Where(note => note != ""));
}

/// <summary>Something extra that a match may have brought. Features bind their own.</summary>
interface IResultExtra
{
    ResultRow? Find(ResultData result);
}

/// <summary>Something that the match has brought.</summary>
/// <param name="parts">The amounts that it is made up of, the base amount first.</param>
sealed record ResultRow(string picture, string title, ResultPart[] parts)
{
    public long Sum => parts.Sum(part => part.amount);
}

/// <param name="reason">A text that says what the amount is for.</param>
sealed record ResultPart(long amount, string reason = "")
{
    /// <summary>The second line of a long reason.</summary>
    public string more = "";
}

partial class LocaleDataKeys
{
    public const string
        ResultLeagueRank = "resultLeagueRank", PlayerBonusReason = "playerBonusReason", PlayerBonusValue = "playerBonusValue";
}
