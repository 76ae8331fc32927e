namespace GinRummy.Server;

/// <summary>Something to give or to take, such as a reward or a price.</summary>
sealed record Goods(string Name, long Amount);

/// <summary>What the client is answered about <see cref="Goods"/> that a player got or gave.</summary>
sealed record GoodsUpdate(OwnedItem Item, long ChangeAmount, BookingReason BookingReason);

/// <param name="Amount">All that the player now has of it.</param>
sealed record OwnedItem(string Name, long Amount, string Type, Dictionary<string, string> ClientConfig);

sealed record BookingReason(string Reason, string Item);

partial class World
{
    /// <summary>Gives the player goods, or takes them where the amount is below zero, and tells the client. Nobody can give what he doesn't have.</summary>
    /// <returns>The "goodsUpdates" of the answer.</returns>
    public GoodsUpdate[] Grant(Player player, params IEnumerable<Goods> goods) =>
    [
        .. goods.Select(good =>
        {
            SetAmount(player, good.Name, player.Has(good.Name) + good.Amount);
            var item = Catalogue.Find(good.Name)!;
            return new GoodsUpdate(new(item.Name, player.Has(item.Name), item.Type, item.ClientConfig), good.Amount, new("", ""));
        }),
    ];
}
