namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/marketing.json.</summary>
    public required MarketingSettings Marketing { get; init; }
}

/// <param name="Campaigns">What following a campaign's link brings.</param>
/// <param name="Letters">The letters that each player gets.</param>
sealed record MarketingSettings(Dictionary<string, Goods> Campaigns, Dictionary<string, LetterPlan> Letters);

/// <param name="Day">How many days after the first one it comes.</param>
/// <param name="Lasts">After how many days it disappears; 0: it stays.</param>
/// <param name="Feature">It waits until the player's level has opened this; null: it doesn't wait.</param>
/// <param name="Offer">The product that it is about, if there is only one. Once the player has bought it, the letter is gone.</param>
/// <param name="Booster">It waits while the player has this one for free.</param>
sealed record LetterPlan(int Day, int Lasts = 0, string? Feature = null, string? Offer = null, string? Booster = null);

partial class Player
{
    /// <summary>The campaigns that have brought the player something.</summary>
    public HashSet<string> Campaigns { get; set; } = [];
}

partial class Mutation
{
    /// <summary>Each campaign pays once, however often its link is followed.</summary>
    [Asked]
    public object GrantLandingRewards(string[]? actions) => Array.ConvertAll(actions ?? [], action =>
    {
        var goods = visit.World.Settings.Marketing.Campaigns.GetValueOrDefault(action);
        var isValid = goods != null && visit.Player.Campaigns.Add(action);
        return new
        {
            ActionName = action,
            Status = isValid ? "VALID" : goods == null ? "UNKNOWN" : "ALREADY_GRANTED",
            ShopGoodUpdate = isValid ? visit.World.Inventory.Grant(visit.Player, goods!)[0] : null,
        };
    });
}
