namespace GinRummy.Game;

/// <summary>The player got today's present.</summary>
sealed record ClaimedLimitedConsecutiveBonusAction(ClaimedLimitedConsecutiveBonus bonus) : Action;

/// <summary>There was no present, or not yet.</summary>
sealed record FailedLimitedConsecutiveBonusClaimAction(string bonusId) : Action;

/// <param name="grantedItem">What the player got.</param>
/// <param name="nextBonus">Null after the last day.</param>
sealed record ClaimedLimitedConsecutiveBonus(string bonusId, GoodsUpdate? grantedItem, LimitedConsecutiveBonus? nextBonus);

sealed record LimitedConsecutiveBonus(string bonusId, long nextClaimingTs);

/// <summary>Presents that come for some days, one a day, to who has bought them and comes to take them.</summary>
sealed class LimitedConsecutiveBonusService(ActiveEffectService effects, IGraphQlService backend, IEventStreamDispatcher events)
{
    static readonly Query<ClaimData> Mutation = $$"""
        mutation($bonusId:String!) {claimLimitedConsecutiveBonus(bonusId:$bonusId)
        {bonusId grantedItem { {{GoodsUpdate.Fields}} } nextBonus {bonusId nextClaimingTs} } }
        """;

    readonly HashSet<string> claiming = [];

    /// <summary>A bonus that contradicts itself is shown all the same: the server decides what it brings.</summary>
    public void SetData(LimitedConsecutiveBonusConfigDTO? config)
    {
        foreach (var bonus in config?.bonusList ?? [])
            if (bonus.collectableItemsPerDay.Length == 0) Log.Error($"Bonus with item to enable {bonus.itemNameToEnableFeature} has empty collectable items per day list");
            else if (bonus.HasInconsistentRewards) Log.Error($"Bonus with item to enable {bonus.itemNameToEnableFeature} has inconsistent daily rewards");
    }

    public async Task Claim(string bonusId)
    {
        if (!claiming.Add(bonusId)) return;
        Action outcome;
        try
        {
            var claimed = await backend.Ask(new(Mutation, new { bonusId }),
                (ClaimData data) => data.claimLimitedConsecutiveBonus is { grantedItem.changeAmount: not 0 } bonus ? bonus : null);
            effects.SetNextClaimingTs(bonusId, claimed.nextBonus?.nextClaimingTs);
            outcome = new ClaimedLimitedConsecutiveBonusAction(claimed);
        }
        catch (ResponseException) { outcome = new FailedLimitedConsecutiveBonusClaimAction(bonusId); }
        claiming.Remove(bonusId);
        events.Enqueue(outcome);
    }

    sealed record ClaimData(ClaimedLimitedConsecutiveBonus? claimLimitedConsecutiveBonus);
}
