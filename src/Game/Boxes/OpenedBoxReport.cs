namespace GinRummy.Game;

partial struct AppState
{
    /// <summary>The best box that was opened since the last report.</summary>
    public RewardSuitcase? leanplumRewardSuitcase;
}

/// <summary>The opened boxes have been reported.</summary>
sealed record SuitcaseOpeningTrackedAction : Action;

sealed class SuitcaseOpeningTrackedReducer : IReducer<SuitcaseOpeningTrackedAction>
{
    public AppState Reduce(AppState state, SuitcaseOpeningTrackedAction action) => state with { leanplumRewardSuitcase = null };
}

/// <summary>
/// Reports to marketing what was in the best of the boxes that were opened in a row. At the end of a season, that waits until the player has
/// seen all of it.
/// </summary>
sealed class ReportOpenedBoxCommand(LeanplumService marketing, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<Action>, ICommand<LeagueSeasonEndPopupFlowEndedAction>
{
    public void Execute(AppState state, Action action)
    {
        if (!popups.IsVisible(PopupNames.SeasonEnd)) Report(state);
    }

    public void Execute(AppState state, LeagueSeasonEndPopupFlowEndedAction action) => Report(state);

    void Report(AppState state)
    {
        if (state.leanplumRewardSuitcase is not { } box) return;
        var things = box.goods.Where(good => good.item.name is not (CurrencyType.Chips or CurrencyType.Gems)).ToArray();
        var duplicates = box.goods.Where(good => good.item.name == CurrencyType.Chips && good.DuplicateOf != null).ToArray();
        marketing.Track("Client_Open_Chest", new()
        {
            ["chest_type"] = box.origin switch
            {
                SuitcaseOrigin.ActivityBonusReward => "free_chest",
                SuitcaseOrigin.XpReward => "xp_chest",
                SuitcaseOrigin.LeagueSeasonReward => "leagues_chest",
                SuitcaseOrigin.Purchase => "purchase_chest",
                _ => "unknown",
            },
            ["chest_quality"] = box.tier switch
            {
                SuitcaseTier.Activity => "free",
                SuitcaseTier.Jade => "unknown",
                var tier => $"{tier}".ToLowerInvariant(),
            },
            ["base_chips_reward"] = First(good => good.item.name == CurrencyType.Chips && good.DuplicateOf == null),
            ["chips_gained"] = box.goods.Where(good => good.item.name == CurrencyType.Chips).Sum(good => good.changeAmount),
            ["gems_gained"] = First(good => good.item.name == CurrencyType.Gems),
            ["number_new_items"] = things.Sum(good => good.changeAmount),
            ["list_new_items"] = string.Join(',', things.Select(good => good.item.name)),
            ["number_duplicate_items"] = duplicates.Length,
            ["list_duplicate_items"] = string.Join(',', duplicates.Select(good => good.DuplicateOf)),
            ["trophy_booster_gained"] = First(good => good.item.type == InventoryItemType.TrophyBoost),
            ["xp_booster_gained"] = First(good => good.item.type == InventoryItemType.XpBoost),
        });
        events.Enqueue(new SuitcaseOpeningTrackedAction());

        long First(Predicate<GoodsUpdate> matches) => box.goods.Find(matches)?.changeAmount ?? 0;
    }
}
