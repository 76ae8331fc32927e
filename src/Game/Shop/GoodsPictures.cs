namespace GinRummy.Game;

/// <summary>Finds the pictures of what is sold, or given.</summary>
sealed class GoodsPictures(InventoryService inventory)
{
    public string? Of(string item) => item switch
    {
        CurrencyType.Chips => "ChipsSingle.png",
        CurrencyType.Gems => "GemsSingle.png",
        // Some rewards are any of their kind.
        "vanity" => "IconCardbackRandom.png",
        "booster" => "BoostersGenericSmall.png",
        _ => inventory.GetItem(item) is { } thing ? ItemProperties.PictureOf(thing.clientConfig) : null,
    };
}
