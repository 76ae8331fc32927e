namespace GinRummy.Game;

/// <summary>
/// Leads through the result: how the match ended, what it brought, the new level with its boxes, and what may come next. Whoever is in a
/// hurry needs one tap for the next match.
/// </summary>
sealed class ResultPresenter(
    ResultView view, LevelUpView levelUp, WinStreakFlow winStreak, DispatcherConfig scene, InventoryService inventory, LocalizationService texts,
    IEnumerable<IResultExtra> extras, IEventStreamDispatcher events)
{
    public async Task Show(ResultData result)
    {
        events.Enqueue(new ResultFlowTrackingAction("game_result", result.IsWon ? "win" : "loss"));
        view.ShowPlayers(
            NameOf(result.player), AvatarHelper.GetProfileUrls(inventory),
            NameOf(result.opponent), AvatarHelper.GetPublicProfile(result.opponent?.publicInventory, result.opponent?.avatarUrl));
        var hasMore = result.xp.HasLevelUp || result.Refund > 0 || winStreak.HasQuestion(result);
        if (winStreak.Find(result) is { } streak) view.ShowWinStreak(streak);
        view.ShowWays(result, areOpen: !hasMore);
        if (await view.ShowOutcome(result, Rows(result))) TrackSkip("rewards_skipped");
        if (view.IsLeft) return;
        if (hasMore) await view.Continued();
        var boxes = new List<string>(winStreak.HasQuestion(result) ? await winStreak.Ask() : []);
        if (result.xp.HasLevelUp && await levelUp.Show(result.xp.NewLevel, result.rewards.Rewards)) TrackSkip("level_up_skipped");
        if (result.Refund > 0)
        {
            await levelUp.ShowRefund(result.Refund);
            view.UpdateChips(result.chips);
        }
        boxes.AddRange(result.rewards.LevelUpSuitcases);
        if (boxes.Count > 0) await OpenBoxes(boxes);
        view.ShowWays(result, areOpen: true);
        events.Enqueue(new ResultFlowFinishedStateEnteredAction());
    }

    string NameOf(UserProfile? player) => player?.name ?? texts.LocalizeString("guest")!;

    /// <summary>The result goes on whatever becomes of the boxes: those that stay closed wait at home.</summary>
    async Task OpenBoxes(List<string> boxes)
    {
        Task[] ends = [scene.Next<AllRewardsClaimedAction>(), scene.Next<CloseRewardBoxPopupAction>(), scene.Next<OpenSuitcaseProcessFailedAction>()];
        events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward, boxes));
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
        if (outcomes.currencyOutcome is { winnings: > 0 and var winnings }) yield return new("ChipsSingle", "result.chips", [new(winnings)]);
        // Who has none can't lose any.
        if (table?.trophiesForWin > 0 && outcomes.trophyOutcome is { } trophies && (trophies is not { trophiesDiff: 0, trophyProtection: false } || TrophyNote(result, table) != ""))
            yield return new("IconTrophySmall", "result.trophies", trophies.trophyProtection
                ? [new(trophies.trophiesDiffNoProtection), new(trophies.trophiesDiff - trophies.trophiesDiffNoProtection, "result.bonus.Immunity")]
                : [new(trophies.trophiesDiff, TrophyNote(result, table))]);
        if (result.xp.FinalValue > 0)
            yield return new("XpSingle", "result.xp", [.. result.xp.Increments.Select(part => new ResultPart(part.amount, $"result.bonus.{part.reason}"))]);
        foreach (var extra in extras)
            if (extra.Find(result) is { } row) yield return row;
    }

    string TrophyNote(ResultData result, TableConfigVo table)
    {
        if (table.HasMaxTrophiesReached() && !result.isSpecialEvent && table.GetLook(result.gameMode)?.hideMaxTrophyInfo != true)
            return "result.trophies.all";
        if (result.outcomes.leaguesOutcome is not { currentPosition: > 0 } league) return "";
        texts.SetLocaleData(LocaleDataKeys.ResultLeagueRank, league.currentPosition);
        return league.currentPosition < league.previousPosition ? "result.rank.up" : league.currentPosition > league.previousPosition ? "result.rank.down" : "result.rank.same";
    }
}

/// <summary>Knows of something more that a match may have brought. A feature binds its own.</summary>
interface IResultExtra
{
    ResultRow? Find(ResultData result);
}

/// <summary>Something that the match has brought.</summary>
/// <param name="parts">What it is made of, the base amount first.</param>
sealed record ResultRow(string picture, string title, ResultPart[] parts)
{
    public long Sum => parts.Sum(part => part.amount);
}

/// <param name="reason">A text that says where it comes from.</param>
sealed record ResultPart(long amount, string reason = "");

partial class LocaleDataKeys { public const string ResultLeagueRank = "resultLeagueRank"; }
