namespace GinRummy.Game;

/// <summary>What the server has changed in the player's things: a reward, the content of a box, or what was bought.</summary>
sealed record GoodsUpdate
{
    public const string Fields = $$"""changeAmount item { {{InventoryItem.Fields}} } bookingReason {reason item}""";

    /// <summary>The item, with the amount that the player has now.</summary>
    public InventoryItem item = new();

    public long changeAmount;
    public BookingReason bookingReason = new();

    public Reward reward => new(item.name, changeAmount);

    /// <summary>
    /// The item that the player had already, so that they got these chips in its place; null if they are no such compensation.
    /// </summary>
    public string? duplicateOf => bookingReason.reason == "duplicate" ? bookingReason.item : null;

    public sealed record BookingReason(string? reason = null, string? item = null);
}
