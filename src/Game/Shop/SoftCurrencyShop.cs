using System.Text.Json;

namespace GinRummy.Game;

/// <summary>Nothing was bought or used up.</summary>
sealed class PurchaseException(string message) : Exception(message);

/// <summary>
/// Buys from the server for gems and chips, and uses up what the player has. The server sends the new balances by itself.
/// </summary>
sealed class SoftCurrencyShop(Mutations mutations)
{
    const string Accepted = "accepted";

    /// <summary>Buys all of these things, or none of them.</summary>
    /// <param name="consume">The goods take effect at once, and are not kept.</param>
    /// <exception cref="PurchaseException"/>
    public Task<List<ShopPurchaseResult>> Purchase(IReadOnlyList<SoftCurrencyShopItem> items, bool consume) =>
        mutations.Once($"buy {string.Join(' ', items.Select(item => item.externalId))} {consume}", () => Buy(items, consume));

    async Task<List<ShopPurchaseResult>> Buy(IReadOnlyList<SoftCurrencyShopItem> items, bool consume)
    {
        if (items.Count == 0) throw new PurchaseException("No Product found to purchase");
        var answers = await Call<PurchaseResponse>("v4/purchase", "SoftPurchaseError:",
            items.Select(item => new { productId = item.externalId, consume = consume ? "True" : "False" }));
        var refused = answers.Find(answer => answer.state != Accepted);
        if (refused == null && answers.Count == items.Count)
            return [.. items.Zip(answers, (item, answer) => new ShopPurchaseResult(item, answer))];
        var failure = "SoftPurchaseFailed: " + (refused == null ? $"{answers.Count} answers for {items.Count} products"
            : $"{refused.state} {(refused.goodsUpdates is [var good, ..] ? good.item.name : "no goods")}");
        Log.Warn(failure);
        throw new PurchaseException(failure);
    }

    /// <param name="purchase">The purchase that brought the item. Each purchase uses up its own.</param>
    /// <exception cref="PurchaseException"/>
    public Task ConsumeItem(string name, string? purchase = null) => mutations.Once($"consume {name} {purchase}", async () =>
    {
        try
        {
            var id = purchase == null ? null : $"{purchase}-{name}";
            if (await Call<ConsumeResponse>("v3/consume", "Effect consume failed, message:", new[] { new { name, amount = 1 } }, id)
                is not [{ state: Accepted }, ..])
                throw new PurchaseException("effect consume failed");
        }
        // A purchase that is delivered again after hours has used up its item before.
        catch (ForgottenAnswerException) { }
    });

    /// <param name="failure">How the report of a failure begins.</param>
    async Task<List<T>> Call<T>(string path, string failure, object body, string? id = null)
    {
        try
        {
            var answer = await mutations.Send(new("social/rest/gin/shop/" + path) { body = JsonSerializer.Serialize(body), id = id }, path);
            Log.Trace($"{path}: {answer}");
            return Json.Read<List<T>>(answer) ?? [];
        }
        catch (Exception error) when (error is ResponseException or JsonException)
        {
            error.Log($"{path}: {{0}}");
            throw new PurchaseException($"{failure} {error.Message} {(error as ResponseException)?.Response}");
        }
    }

    sealed record ConsumeResponse(string state = "");
}

/// <param name="response">What the player got.</param>
sealed record ShopPurchaseResult(SoftCurrencyShopItem shopItem, PurchaseResponse response);

sealed record PurchaseResponse
{
    public string state = "";
    public List<GoodsUpdate> goodsUpdates = [];
}
