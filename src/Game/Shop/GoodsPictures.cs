namespace GinRummy.Game;

/// <summary>Finds the pictures of what is sold, or given.</summary>
sealed class GoodsPictures(InventoryService inventory)
{
    static readonly string[] keys = [ItemProperties.Url, ItemProperties.HighResUrl, ItemProperties.MedResUrl];

    public string? Of(string item) => item switch
    {
        CurrencyType.Chips => "ChipsSingle.png",
        CurrencyType.Gems => "GemsSingle.png",
        // Some rewards are any of their kind.
        "vanity" => "IconCardbackRandom.png",
        "booster" => "BoostersGenericSmall.png",
        _ => keys.Select(key => inventory.GetItem(item)?.clientConfig.GetValueOrDefault(key)).FirstOrDefault(url => !string.IsNullOrEmpty(url)),
    };
}
