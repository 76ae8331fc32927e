namespace GinRummy.Game;

/// <summary>What the server has changed in the player's things: a reward, the content of a box, or what was bought.</summary>
sealed record GoodsUpdate
{
    public const string Fields = $$"""changeAmount item { {{InventoryItem.Fields}} } bookingReason {reason item}""";

    /// <summary>As the player has it now.</summary>
    public InventoryItem item = new();

    public long changeAmount;
    public BookingReason bookingReason = new();

    public Reward reward => new(item.name, changeAmount);

    /// <summary>What the player has already, and so got these chips for.</summary>
    public string? duplicateOf => bookingReason.reason == "duplicate" ? bookingReason.item : null;

    public sealed record BookingReason(string? reason = null, string? item = null);
}
