using System.Globalization;

namespace GinRummy.Game;

/// <summary>How the shop and its popups describe items.</summary>
static class ShopTexts
{
    /// <summary>An amount of an item, such as "3 XP boosters", or only the name of an item that players have just once.</summary>
    /// <param name="isShort">Leaves out the name, where a picture stands for it.</param>
    public static string Describe(this LocalizationService texts, string item, long amount, bool isShort = false)
    {
        texts.SetLocaleData(LocaleDataKeys.ShopItemName, item);
        texts.SetLocaleData(LocaleDataKeys.ShopItemAmount, amount);
        return texts.Say(isShort ? "shop.item.short" : "shop.item") is { Length: > 0 } counted
            ? counted
            : texts.Say($"inventory.tile.name.{item}");
    }

    /// <summary>An amount of something, with a small picture before it.</summary>
    public static string DescribeWithSprite(this LocalizationService texts, string item, long amount)
    {
        var text = texts.Describe(item, amount, isShort: true);
        // Some names bring a picture of their own.
        if (!text.StartsWith("<sprite", StringComparison.Ordinal)) text = $"{RewardPictures.SignOf(item).Write()} {text}";
        // Lines only break between items, never inside one.
        return text.Replace(' ', '\u00A0');
    }

    public static string DescribeGoods(this LocalizationService texts, ShopItem item) =>
        string.Join("   ", item.shopGoods.Select(good => texts.DescribeWithSprite(good.itemName, good.amount)));

    /// <summary>What one thing costs, or several together.</summary>
    public static string DescribePrice(this LocalizationService texts, params IReadOnlyList<ShopItem> items) => items[0] switch
    {
        SoftCurrencyShopItem { billingCurrency: var currency } =>
            $"{RewardPictures.SignOf(currency).Write()} {texts.LocalizeNumber(items.Sum(item => ((SoftCurrencyShopItem)item).price))}",
        { priceString: { } price } => price,
        _ => texts.Say("shop.hardCurrency.noPrice"),
    };

    /// <param name="sign">The picture before the price, if it isn't the usual one; "none": there is none.</param>
    public static string DescribePrice(this LocalizationService texts, IReadOnlyList<ShopItem> items, string? sign)
    {
        var price = texts.DescribePrice(items);
        if (string.IsNullOrEmpty(sign)) return price;
        var number = price[(price.IndexOf('>') + 1)..].TrimStart();
        return sign == "none" ? number : $"<sprite={sign}> {number}";
    }

    /// <summary>How much extra a package brings; empty: nothing.</summary>
    public static string DescribeBonus(this LocalizationService texts, ShopItem item) =>
        item.percentFree > 0 ? $"+{item.percentFree.ToString("0.#", CultureInfo.InvariantCulture)}%"
        : item.offerAmount > 0 ? $"+{texts.LocalizeNumber(item.offerAmount)}"
        : "";
}

partial class LocaleDataKeys
{
    public const string ShopItemName = "shop.item.name", ShopItemAmount = "shop.item.amount", SubscriptionDays = "shop.subscription.days";
}
