using System.Text.Json.Serialization;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

partial class Player
{
    /// <summary>The day of the player's latest payment, counted from 1970, and how many there were that day.</summary>
    public long PaidOn { get; set; }
    public int Payments { get; set; }
}

/// <summary>
/// Stands in for the platform's store: it knows what things cost in real money, and takes note of payments. Nobody really pays here; the
/// client only pretends.
/// </summary>
sealed class Store(World world) : Feature
{
    const int MaxLength = 100;

    /// <summary>
    /// How many payments of a player are booked in a day, far more than anybody makes by hand. They are kept for good, and a program could
    /// make millions. The client reports the others until they are booked, too, so those arrive the next day.
    /// </summary>
    const int MaxPerDay = 500;

    public override void Map(Routes routes)
    {
        routes.Call<string[]>("/store/products", (_, ids) => world.Settings.Shop.Products
            .Where(product => product.Currency == Product.RealMoney && ids.Contains(product.Id))
            .Select(product => new { ProductId = product.Id, product.Title, product.Price }));
        routes.Call<Payment>("/store/purchase", Book);
    }

    /// <summary>Each payment counts once, however often the client reports it, even if the product has just gone from the shop.</summary>
    object Book(Visit visit, Payment payment)
    {
        var player = visit.Player;
        if (world.Shop.Find(player, payment.ProductId) is not { Currency: Product.RealMoney } product
            || payment.TransactionId is not { Length: > 0 and <= MaxLength }) return new { State = "rejected" };
        if (world.Records.Find<Receipt>(payment.TransactionId) is { } receipt)
            return new { State = receipt.Player == player.Id ? "accepted" : "rejected" };
        if (player.PaidOn != world.Today) (player.PaidOn, player.Payments) = (world.Today, 0);
        if (++player.Payments > MaxPerDay)
            throw new BadHttpRequestException("Nobody buys that much in a day.", StatusCodes.Status429TooManyRequests);
        world.Records.Add(payment.TransactionId, new Receipt
        {
            Player = player.Id,
            Product = product.Id,
            Source = payment.Source?[..Math.Min(payment.Source.Length, MaxLength)],
            Time = world.Now,
        });
        if (world.Shop.Sell(player, product) == null) throw new InvalidOperationException($"No feature can hand out '{product.Id}'.");
        world.CopySoon();
        return new { State = "accepted" };
    }

    /// <param name="Source">What led the player to buy.</param>
    sealed record Payment(
        string ProductId, string TransactionId, [property: JsonPropertyName("payment_source")] string? Source = null);
}

/// <summary>Something that was paid for and handed out.</summary>
sealed class Receipt
{
    public long Player { get; set; }
    public string Product { get; set; } = "";
    public string? Source { get; set; }
    public long Time { get; set; }
}
