using System.Text.Json;

namespace GinRummy.Game;

/// <summary>Loads the styles of the shop's offers in advance, so that the offers appear at once. Their pictures follow at home.</summary>
sealed class PreloadShopAssetsProcess(IAssetManager assets, StyleService styles)
{
    /// <summary>Fails if something can't be loaded, but still loads the rest.</summary>
    public Task Execute(ShopConfig shop) =>
        Task.WhenAll(shop.hardCurrencyShopItems.Where(item => item.isShopOffer).SelectMany(offer => PreloadItem(offer.style)));

    IEnumerable<Task> PreloadItem(string? offer)
    {
        if (styles.GetShopOfferTemplateStyle(offer) is { Length: > 0 } tile) yield return assets.Get<ViewTemplate>(tile);
        if (styles.GetOfferHomeTemplateStyle(offer) is { Length: > 0 } page) yield return assets.Get<ViewTemplate>(page);
        if (styles.GetSpecialOfferPopupStyle(offer) is { Length: > 0 } popup) yield return LoadPopupStyle(offer!, popup);
    }

    async Task LoadPopupStyle(string offer, string file)
    {
        var text = await assets.Get<string>(file);
        try
        {
            if (Json.Read<SpecialOfferStyle>(text) is { } style) styles.AddSpecialOfferPopupStyle(offer, style);
        }
        catch (JsonException error)
        {
            Log.Warn($"{file} isn't a valid style: {error.Message}");
        }
    }
}
