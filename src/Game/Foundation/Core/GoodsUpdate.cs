namespace GinRummy.Game;

/// <summary>A change that the server has made to the player's items: a reward, the content of a box, or a purchase.</summary>
sealed record GoodsUpdate
{
    /// <summary>Enough to show what has come.</summary>
    public const string RewardFields = "changeAmount item {name}";

    /// <summary>For boxes and bonuses, which may hold something that the player already has.</summary>
    public const string Fields = $$"""changeAmount item { {{InventoryItem.Fields}} } bookingReason {reason item}""";

    /// <summary>The item, with the amount that the player has now.</summary>
    public InventoryItem item = new();

    public long changeAmount;
    public BookingReason bookingReason = new();

    public Reward reward => new(item.name, changeAmount);

    /// <summary>The item that the player already had, if these chips are a compensation for it; otherwise null.</summary>
    public string? DuplicateOf => bookingReason.reason == "duplicate" ? bookingReason.item : null;

    public sealed record BookingReason(string? reason = null, string? item = null);
}
