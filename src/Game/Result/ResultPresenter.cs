namespace GinRummy.Game;

/// <summary>
/// Shows the result step by step: how the match ended, what it brought, the new level with its boxes, and what can come next. Players in a
/// hurry need just one tap to get to the next match.
/// </summary>
sealed class ResultPresenter(
    ResultView view, ResultProgress progress, LevelUpView levelUp, WinStreakFlow winStreak, WinStreakService streaks,
    DispatcherConfig scene, InventoryService inventory, LocalizationService texts, IEnumerable<IResultExtra> extras,
    IEventStreamDispatcher events)
{
    readonly List<string> boxes = [];

    public async Task Show(ResultData result)
    {
        var isNew = progress.Begin(result.outcomes, winStreak.Find(result));
        view.ShowPlayers(
            NameOf(result.player), AvatarHelper.GetProfileUrls(inventory),
            NameOf(result.opponent), AvatarHelper.GetPublicProfile(result.opponent?.publicInventory, result.opponent?.avatarUrl));
        if (progress.Streak is { } streak) view.ShowWinStreak(streak, result.outcomes.winStreakOutcome?.wonPiggyBankRewards ?? []);
        var hasMore = HasMore(result);
        view.ShowWays(result, areOpen: !hasMore);
        if (isNew)
        {
            events.Enqueue(new ResultFlowTrackingAction("game_result", result.IsWon ? "win" : "loss"));
            if (await view.ShowOutcome(result, Rows(result)) is { } skipped) TrackSkip(skipped);
            if (hasMore && !view.IsLeft) await view.Continued();
            if (view.IsLeft) return;
        }
        else Recall(result);
        var isFinished = progress.Next == ResultStep.None;
        for (; progress.Next != ResultStep.None; progress.Next++)
        {
            await Show(progress.Next, result);
            if (view.IsLeft) return;
        }
        view.ShowWays(result, areOpen: true);
        if (!isFinished) events.Enqueue(new ResultFlowFinishedStateEnteredAction());
    }

    void Recall(ResultData result)
    {
        view.Recall(result, Rows(result));
        if (progress.Next > ResultStep.Streak) view.FollowWinStreak(streaks.config!);
        if (progress.Next > ResultStep.Refund) view.UpdateChips(result.chips);
    }

    bool HasMore(ResultData result) =>
        progress.Next <= ResultStep.Streak && winStreak.HasQuestion(result) || progress.Next <= ResultStep.Level && result.xp.HasLevelUp
            || progress.Next <= ResultStep.Refund && result.Refund > 0;

    async Task Show(ResultStep step, ResultData result)
    {
        switch (step)
        {
            case ResultStep.Streak when winStreak.HasQuestion(result):
                boxes.AddRange(await winStreak.Ask());
                break;
            case ResultStep.Level:
                if (result.xp.HasLevelUp && await levelUp.Show(result.xp.NewLevel, result.rewards.Rewards)) TrackSkip("level_up_skipped");
                boxes.AddRange(result.rewards.LevelUpSuitcases);
                break;
            case ResultStep.Refund when result.Refund > 0:
                await levelUp.ShowRefund(result.Refund);
                view.UpdateChips(result.chips);
                break;
            // If the player leaves now, they find the unopened boxes at home.
            case ResultStep.Boxes when boxes.Count > 0:
                await OpenBoxes();
                break;
        }
    }

    string NameOf(UserProfile? player) => texts.NameOf(player?.name);

    /// <summary>The result goes on whatever happens to the boxes. Those that stay closed can be opened at home.</summary>
    async Task OpenBoxes()
    {
        Task[] ends = [scene.Next<AllRewardsClaimedAction>(), scene.Next<CloseRewardBoxPopupAction>(),
            scene.Next<OpenSuitcaseProcessFailedAction>()];
        // Statistics count the boxes of a new level with those of the streak.
        events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.WinStreak, boxes));
        await Task.WhenAny(ends);
    }

    void TrackSkip(string section)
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
                    Join(texts.Say("result.bonus.Immunity"), RankNote(result)))]
                // Only a booster brings more than the table does.
                : trophies.trophiesDiff > table.trophiesForWin
                ? [new(table.trophiesForWin), new(trophies.trophiesDiff - table.trophiesForWin,
                    Join(texts.Say("result.bonus.XpBoostMultiplier"), TrophyNote(result, table)))]
                : [new(trophies.trophiesDiff, TrophyNote(result, table))]);
        if (result.xp.FinalValue > 0)
            yield return new("XpSingle", "result.xp", [.. XpParts(result.xp.Increments)]);
        foreach (var extra in extras)
            if (extra.Find(result) is { } row) yield return row;
    }

    /// <summary>Each bonus is named, and stays so when the next one is added.</summary>
    IEnumerable<ResultPart> XpParts(IReadOnlyList<XpIncrement> parts)
    {
        var names = parts.Select(part => texts.Say($"result.bonus.{part.reason}")).ToArray();
        return parts.Select((part, i) => new ResultPart(part.amount, i == 0 ? names[0] : Join(names[1..(i + 1)])));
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
sealed record ResultPart(long amount, string reason = "");

partial class LocaleDataKeys { public const string ResultLeagueRank = "resultLeagueRank"; }
