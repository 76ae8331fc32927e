namespace GinRummy.Server;

/// <summary>Something to give or to take, such as a reward or a price.</summary>
sealed record Goods(string Name, long Amount)
{
    /// <summary>
    /// Goods as the settings write them: each name with its amount. Settings that change others leave something out by setting it to 0.
    /// </summary>
    public static Goods[] Of(IEnumerable<KeyValuePair<string, long>> goods) =>
        [.. goods.Where(good => good.Value > 0).Select(good => new Goods(good.Key, good.Value))];
}

/// <summary>What the client is told about <see cref="Goods"/> that a player got or gave.</summary>
sealed record GoodsUpdate(OwnedItem Item, long ChangeAmount, BookingReason BookingReason);

/// <param name="Amount">How much of it the player now has.</param>
sealed record OwnedItem(string Name, long Amount, string Type, Dictionary<string, string> ClientConfig);

sealed record BookingReason(string Reason, string Item);
