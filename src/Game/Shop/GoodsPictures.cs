namespace GinRummy.Game;

/// <summary>Finds the pictures of what is sold.</summary>
sealed class GoodsPictures(InventoryService inventory)
{
    static readonly string[] keys = [ItemProperties.Url, ItemProperties.HighResUrl, ItemProperties.MedResUrl];

    public string? Of(string item) => CurrencyUtils.GetIconByCurrency(item)
        ?? keys.Select(key => inventory.GetItem(item)?.clientConfig.GetValueOrDefault(key)).FirstOrDefault(url => !string.IsNullOrEmpty(url));
}
