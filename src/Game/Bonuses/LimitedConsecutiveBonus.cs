namespace GinRummy.Game;

/// <summary>The player got today's present.</summary>
sealed record ClaimedLimitedConsecutiveBonusAction(ClaimedLimitedConsecutiveBonus bonus) : Action;

/// <summary>The server has no present for the player today, or none yet.</summary>
sealed record FailedLimitedConsecutiveBonusClaimAction(string bonusId) : Action;

/// <param name="grantedItem">What the player got.</param>
/// <param name="nextBonus">Null after the last day.</param>
sealed record ClaimedLimitedConsecutiveBonus(string bonusId, GoodsUpdate? grantedItem, LimitedConsecutiveBonus? nextBonus);

sealed record LimitedConsecutiveBonus(string bonusId, long nextClaimingTs);

/// <summary>Presents that players buy, and then collect one a day for several days.</summary>
sealed class LimitedConsecutiveBonusService(ActiveEffectService effects, Mutations mutations, IEventStreamDispatcher events)
{
    static readonly Mutation<ClaimedLimitedConsecutiveBonus> Mutation = $$"""
        mutation($bonusId:String!) {claimLimitedConsecutiveBonus(bonusId:$bonusId)
        {bonusId grantedItem { {{GoodsUpdate.Fields}} } nextBonus {bonusId nextClaimingTs} } }
        """;

    /// <summary>
    /// Reports bonuses whose configuration contradicts itself. They still work, because the server decides what they bring.
    /// </summary>
    public void SetData(LimitedConsecutiveBonusConfigDTO? config)
    {
        foreach (var bonus in config?.bonusList ?? [])
            if (bonus.collectableItemsPerDay.Length == 0)
                Log.Error($"Bonus with item to enable {bonus.itemNameToEnableFeature} has empty collectable items per day list");
            else if (bonus.HasInconsistentRewards)
                Log.Error($"Bonus with item to enable {bonus.itemNameToEnableFeature} has inconsistent daily rewards");
    }

    /// <summary>Asks the server for today's present. An action tells the outcome.</summary>
    public Task Claim(string bonusId) => mutations.Once($"present {bonusId}", async () =>
    {
        try
        {
            var claimed = await mutations.Ask(Mutation, present => present is { grantedItem.changeAmount: not 0 } ? present : null,
                new { bonusId }, name: "ClaimLimitedConsecutiveBonus");
            effects.SetNextClaimingTs(bonusId, claimed.nextBonus?.nextClaimingTs);
            events.Enqueue(new ClaimedLimitedConsecutiveBonusAction(claimed));
        }
        catch (ResponseException) { events.Enqueue(new FailedLimitedConsecutiveBonusClaimAction(bonusId)); }
    });
}
