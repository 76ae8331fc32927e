namespace GinRummy.Game;

/// <summary>The league's part of a season's end: the player's place, where they play next, and their box.</summary>
sealed class LeagueSeasonEnd(
    SeasonEndView view, DispatcherConfig popup, AnswerTimeout timeout, SeasonEndService seasonEnd, InventoryService inventory,
    LocalizationService texts, LeanplumService marketing, IEventStreamDispatcher events)
{
    public async Task Show(AppState state)
    {
        var (result, league) = (state.leagueReward!, state.league!);
        var rewards = result.rewards.Concat(await Claim(league)).ToArray();
        // A link may have led elsewhere in the meantime. The result is shown later.
        if (view.IsLeft) return;
        var (before, now) = (LeagueUtil.GetDivision(result.divisionId), LeagueUtil.GetDivision(league.divisionId));
        // This compares with the player's division now: if they were away for a long time, they may have moved more than once.
        var way = league.IsOut ? "out" : now > before ? "promotion" : now < before ? "demotion" : "stay";
        var cardBack = Array.FindLast(rewards, reward => inventory.GetItem(reward.name)?.type == InventoryItemType.CardBack);
        texts.Describe(league);
        texts.SetLocaleData(
            (LocaleDataKeys.SeasonEndRank, result.position), (LocaleDataKeys.SeasonEndPoints, result.points),
            (LocaleDataKeys.SeasonEndDivision, texts.LocalizeString($"leagues.divisionId.{before}")),
            (LocaleDataKeys.SeasonEndNextDivision, texts.LocalizeString($"leagues.divisionId.{now}")),
            (LocaleDataKeys.SeasonEndProgress, way != "out" ? way : league.ReturnsLower ? "demotion" : "stay"),
            (LocaleDataKeys.SeasonEndCardBack, cardBack?.name));
        if (way != "out")
            await view.ShowResult(LeagueUtil.GetBadge(result.divisionId), isAmongBest: result.position is > 0 and <= 3, rewards);
        var box = Array.FindLast(rewards, reward => SuitcaseUtil.IsSuitcase(reward.name));
        await view.ShowMove(way, LeagueUtil.GetBadge(result.divisionId), LeagueUtil.GetBadge(league.divisionId), league.endTs,
            hasBox: box != null);
        // Without a box the result is only confirmed. If there is a box, confirming the result opens it.
        if (box == null) seasonEnd.ConfirmOnce(result.seasonId!).Forget();
        else await Open(box.name);
        events.Enqueue(new LeagueSeasonEndPopupFlowEndedAction(result.seasonId, isTaken: seasonEnd.LastConfirmed == result.seasonId));
    }

    /// <summary>The reward for some seasons in the highest division. If it can't be claimed, the rest goes on without it.</summary>
    async Task<IEnumerable<Reward>> Claim(LeagueDataResponseLeague league)
    {
        if (league.consecutiveParticipationInHighestDivInfo is not { collectable: true }) return [];
        view.ShowLoading();
        try
        {
            var goods = await timeout.For(seasonEnd.ClaimLoyalty());
            foreach (var good in goods)
                if (LeagueUtil.IsAvatarFrame(good.item.name))
                    marketing.StoreEvent(LeanplumGroup.LeagueSeasonEnd, "Avatar_Frame_Granted", new() { ["item"] = good.item.name });
            return goods.Select(good => good.reward);
        }
        catch (Exception error) when (error is ResponseException or OperationCanceledException)
        {
            return [];
        }
    }

    /// <summary>Opens the season's box. If it stays closed for now, the player is offered it again later.</summary>
    async Task Open(string box)
    {
        var end = popup.UntilBoxesAreSeen();
        events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.LeagueSeasonReward, [box]));
        if (!await end) events.Enqueue(new ShowGenericErrorAction(AppError.SeasonRewardFailed));
    }
}

partial record AppError
{
    public static readonly AppError SeasonRewardFailed = new() { Text = "error.reward" };
}

partial class LocaleDataKeys
{
    public const string
        SeasonEndRank = "seasonEndRank", SeasonEndPoints = "seasonEnd.points", SeasonEndDivision = "seasonEnd.division",
        SeasonEndNextDivision = "seasonEnd.nextDivision", SeasonEndProgress = "leagues.seasonEndFlow.currentSeason.progress",
        SeasonEndCardBack = "leagueRewardItem";
}
