namespace GinRummy.Game;

/// <summary>The player got today's present.</summary>
sealed record ClaimedLimitedConsecutiveBonusAction(ClaimedLimitedConsecutiveBonus bonus) : Action;

/// <summary>The server has no present for the player today, or none yet.</summary>
sealed record FailedLimitedConsecutiveBonusClaimAction(string bonusId) : Action;

/// <param name="grantedItem">What the player got.</param>
/// <param name="nextBonus">Null after the last day.</param>
sealed record ClaimedLimitedConsecutiveBonus(string bonusId, GoodsUpdate? grantedItem, LimitedConsecutiveBonus? nextBonus);

sealed record LimitedConsecutiveBonus(string bonusId, long nextClaimingTs);

/// <summary>Presents that come for some days, one a day, to who has bought them and comes to take them.</summary>
sealed class LimitedConsecutiveBonusService(ActiveEffectService effects, Changes changes, IEventStreamDispatcher events)
{
    static readonly Mutation<ClaimedLimitedConsecutiveBonus> Mutation = $$"""
        mutation($bonusId:String!) {claimLimitedConsecutiveBonus(bonusId:$bonusId)
        {bonusId grantedItem { {{GoodsUpdate.Fields}} } nextBonus {bonusId nextClaimingTs} } }
        """;

    /// <summary>
    /// Reports bonuses whose configuration contradicts itself. They work all the same: the server decides what they bring.
    /// </summary>
    public void SetData(LimitedConsecutiveBonusConfigDTO? config)
    {
        foreach (var bonus in config?.bonusList ?? [])
            if (bonus.collectableItemsPerDay.Length == 0)
                Log.Error($"Bonus with item to enable {bonus.itemNameToEnableFeature} has empty collectable items per day list");
            else if (bonus.HasInconsistentRewards)
                Log.Error($"Bonus with item to enable {bonus.itemNameToEnableFeature} has inconsistent daily rewards");
    }

    /// <summary>Has the server hand out today's present. An action tells whether it has.</summary>
    public Task Claim(string bonusId) => changes.Once($"present {bonusId}", async () =>
    {
        try
        {
            var claimed = await changes.Ask(Mutation, present => present is { grantedItem.changeAmount: not 0 } ? present : null,
                new { bonusId });
            effects.SetNextClaimingTs(bonusId, claimed.nextBonus?.nextClaimingTs);
            events.Enqueue(new ClaimedLimitedConsecutiveBonusAction(claimed));
        }
        catch (ResponseException) { events.Enqueue(new FailedLimitedConsecutiveBonusClaimAction(bonusId)); }
    });
}
