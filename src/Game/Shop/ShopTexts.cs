using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about what is sold. Each thing is described just before its texts are read.</summary>
static class ShopTexts
{
    public static void Describe(this LocalizationService texts, ShopItem item)
    {
        var first = item.shopGoods.FirstOrDefault() ?? new();
        texts.SetLocaleData(
            (ShopItemName, item.isShopOffer || item is { useName: true, name: not "" } ? item.name : Unmarked(first.itemName)),
            (ShopItemAmount, first.amount), (ShopPromotionTag, item.promotionTag),
            (ShopPercentFree, (float)item.percentFree), (ShopAmountFree, item.offerAmount),
            (ShopItemBonus, item.percentFree > 0 ? (float)item.percentFree : (LocaleValue)item.offerAmount),
            (ShopPopupSection, item.shopSection), (ShopPopupPackage, item.name), (ShopPopupItem, first.itemName),
            (ShopPopupAmount, first.amount), (ShopPopupPrice, texts.PriceOf(item)));
    }

    /// <param name="subscription">Null: the player has yet to choose one.</param>
    public static void Describe(this LocalizationService texts, SubscriptionConfig? subscription, ShopItem? item) => texts.SetLocaleData(
        (SubscriptionId, subscription?.id ?? "info"), (SubscriptionDays, subscription?.durationInDays ?? 0),
        (SubscriptionCurrency, item?.billingCurrency ?? "info"), (SubscriptionPrice, item == null ? "" : texts.PriceOf(item)));

    /// <param name="item">What is offered to the player, if anything.</param>
    public static void Describe(this LocalizationService texts, Lack lack, ShopItem? item)
    {
        var (currency, price) = (lack.wish.currency, texts.PriceOf(item));
        texts.SetLocaleData(
            (OutOfFundsWish, lack.wish.item?.name), (OutOfFundsCurrency, currency),
            (OutOfFundsName, texts.LocalizeString($"inventory.tile.name.{currency}")), (OutOfFundsMissing, lack.missing),
            (OutOfFundsPackage, item?.name), (OutOfFundsPriceCurrency, item?.billingCurrency), (OutOfFundsPrice, price),
            (MissingChips, lack.missing), (MissingChipsOffer, item?.AmountOf(currency) ?? 0), (MissingChipsPrice, price));
    }

    /// <summary>What can be in a box that is for sale. The ids are then "shopPopup.box.reward.chips.min" and so on.</summary>
    /// <param name="name">It may be something else than a box.</param>
    public static void DescribeBox(this LocalizationService texts, string name, IEnumerable<SuitcaseInfo> boxes)
    {
        var kind = SuitcaseUtil.IsSuitcase(name) ? SuitcaseUtil.GetSuitcaseTierPrefix(name) : "";
        texts.SetLocaleData(ShopBoxKind, kind);
        SuitcaseUtil.UpdateSuitcaseRewardValues(
            texts, boxes.Where(box => box.baseName == kind).Select(box => box with { baseName = "shopPopup.box" }));
    }

    /// <summary>What a thing costs: a number of gems or chips, or the store's price.</summary>
    static LocaleValue PriceOf(this LocalizationService texts, ShopItem? item) => item is SoftCurrencyShopItem { price: var gems } ? gems
        : item?.priceString is { } price ? texts.DescribeStorePrice(price) : "";

    /// <summary>An amount of an item, such as "3 XP boosters", or only the name if there is just one.</summary>
    /// <param name="text">The text that says it. "shop.item.short" leaves out the name, where a picture stands for it.</param>
    public static string Describe(this LocalizationService texts, string item, long amount, string text = "shop.item")
    {
        var unmarked = Unmarked(item);
        var (name, sum) = (texts.GetLocaleData(ShopItemName), texts.GetLocaleData(ShopItemAmount));
        // Texts about offers, and about what players have run out of, have their own names for it.
        texts.SetLocaleData(
            (ShopItemName, unmarked), (ShopItemAmount, amount), (OfferGoodName, unmarked), (OfferGoodAmount, amount),
            (SpecialGoodName, item), (SpecialGoodAmount, amount), (OutOfFundsGoodName, item), (OutOfFundsGoodAmount, amount));
        var description = texts.Say(text) is { Length: > 0 } counted ? counted : texts.Name(unmarked, amount);
        // The next texts are about the whole package again, if this is only a part of it.
        texts.localeData.Copy(name, ShopItemName);
        texts.localeData.Copy(sum, ShopItemAmount);
        return description;
    }

    /// <summary>An amount of something, with a small picture before it.</summary>
    /// <param name="icon">The picture, if it isn't the usual one.</param>
    public static string DescribeWithSprite(
        this LocalizationService texts, string item, long amount, string text = "shop.item.short", string? icon = null)
    {
        var description = texts.Describe(item, amount, text);
        // Some names bring a picture of their own.
        if (!description.StartsWith("<sprite", StringComparison.Ordinal))
            description = $"{RewardPictures.SignOf(Unmarked(item)).Write(icon)} {description}";
        // Lines only break between items, never inside one.
        return description.Replace(' ', '\u00A0');
    }

    /// <summary>All that is in an offer, in a line of text.</summary>
    /// <param name="byDay">What of it comes day by day, if anything.</param>
    /// <param name="styles">Has pictures for some of the goods.</param>
    /// <param name="text">The text for each of them.</param>
    public static string DescribeGoods(
        this LocalizationService texts, ShopItem offer, DailyGoods? byDay, StyleService styles, string text = "shop.offer.good.amount")
    {
        var goods = (byDay?.Others ?? offer.shopGoods.AsEnumerable())
            .Select(good => texts.DescribeWithSprite(good.itemName, good.amount, text, styles.IconOf(good, offer)));
        return string.Join("   ", byDay == null ? goods : goods.Prepend(texts.DescribeDays(byDay)));
    }

    /// <summary>What a package is called that was just described: its own name, or what is in it.</summary>
    public static string NameOf(this LocalizationService texts, ShopItem item)
    {
        var first = item.shopGoods[0];
        var key = $"shop.item.name.{(item.name == "" ? Unmarked(first.itemName) : item.name)}";
        return item.useName && texts.HasContent(key) ? texts.Say(key) : texts.Describe(first.itemName, first.amount);
    }

    /// <summary>How much the package brings that was just described.</summary>
    public static string DescribeAmount(this LocalizationService texts, Reward good)
    {
        var item = Unmarked(good.name);
        var key = Array.Find([$"shop.item.amount.{item}", "shop.item.amount.default"], texts.HasContent);
        return key == null ? texts.Name(item, good.amount) : texts.Say(key);
    }

    /// <summary>Such as "Rare box ×2". What has no name still has its amount.</summary>
    static string Name(this LocalizationService texts, string item, long amount)
    {
        var name = texts.Say(SuitcaseUtil.IsSuitcase(item) ? SuitcaseUtil.GetNameKey(item) : $"inventory.tile.name.{item}");
        return amount <= 1 ? name : name == "" ? texts.LocalizeNumber(amount) : $"{name} ×{texts.LocalizeNumber(amount)}";
    }

    /// <summary>Some items have this mark in their names, which texts don't know.</summary>
    static string Unmarked(string item) => item.Replace("_xp$", "");

    /// <summary>What a thing costs.</summary>
    public static string DescribePrice(this LocalizationService texts, ShopItem item) => item switch
    {
        SoftCurrencyShopItem { billingCurrency: var currency, price: var price } =>
            $"{RewardPictures.SignOf(currency).Write()} {texts.LocalizeNumber(price)}",
        { priceString: { } price } => texts.DescribeStorePrice(price),
        _ => texts.Say("shop.hardCurrency.noPrice"),
    };

    /// <summary>The store's price, with the words for its currency.</summary>
    public static string DescribeStorePrice(this LocalizationService texts, string price)
    {
        texts.SetLocaleData(StorePrice, price);
        return texts.Say("store.price");
    }

    /// <param name="sign">The picture before the price, if it isn't the usual one; "none": there is none.</param>
    public static string DescribePrice(this LocalizationService texts, ShopItem item, string? sign)
    {
        var price = texts.DescribePrice(item);
        if (string.IsNullOrEmpty(sign)) return price;
        var number = price[(price.IndexOf('>') + 1)..].TrimStart();
        return sign == "none" ? number : $"<sprite={sign}> {number}";
    }

    /// <summary>How much extra the item brings that was just described; empty: nothing.</summary>
    public static string DescribeBonus(this LocalizationService texts, ShopItem item) =>
        item.percentFree > 0 ? texts.Say("shop.item.discountBadge.percent")
        : item.offerAmount > 0 ? texts.Say("shop.item.discountBadge.amount")
        : "";
}

partial class LocaleDataKeys
{
    public const string
        ShopItemName = "shop.item.name",
        ShopItemAmount = "shop.item.amount",
        ShopItemBonus = "shop.item.discount.amount",
        ShopPercentFree = "hardCurrencyPercentFree",
        ShopAmountFree = "softCurrencyPercentFree",
        ShopPromotionTag = "promotionTag",
        OfferGoodName = "shop.offer.good.name",
        OfferGoodAmount = "shop.offer.good.amount",
        OfferDay = "shop.offer.ltd_consecutive_bonus_item.day",
        OfferDayAmount = "shop.offer.ltd_consecutive_bonus_item.secondaryAmount",
        SpecialGoodName = "shopPopup.special.item",
        SpecialGoodAmount = "shopPopup.special.item.amount",
        ShopPopupSection = "shopPopup.generic.shopCategory",
        ShopPopupPackage = "shopPopup.generic.package.name",
        ShopPopupItem = "shopPopup.generic.item.name",
        ShopPopupAmount = "shopPopup.generic.amount",
        ShopPopupPrice = "shopPopup.generic.price.value",
        ShopBoxKind = "shopPopup.box_tier",
        ShopCountdown = "shop.countdown.icon.{0}",
        OfferCountdown = "offer.home.countdown.{0}",
        StorePrice = "store.price.value",
        SubscriptionId = "shop.subscription.id",
        SubscriptionDays = "shop.subscription.days",
        SubscriptionCurrency = "shop.subscription.currency",
        SubscriptionPrice = "shop.subscription.price",
        OutOfFundsEntry = "outOfFunds.entry",
        OutOfFundsWish = "outOfFunds.failed.item",
        OutOfFundsCurrency = "outOfFunds.currency",
        OutOfFundsName = "outOfFunds.name",
        OutOfFundsMissing = "outOfFunds.missing",
        OutOfFundsPackage = "outOfFunds.popup.package.item.name",
        OutOfFundsPriceCurrency = "outOfFunds.popup.price.currency",
        OutOfFundsPrice = "outOfFunds.popup.price.value",
        OutOfFundsGoodName = "outOfFunds.popup.content.item.name",
        OutOfFundsGoodAmount = "outOfFunds.popup.content.item.amount",
        MissingChips = "popupNotEnoughSoftCurrency.softCurrencyMissing",
        MissingChipsOffer = "popupNotEnoughSoftCurrency.softCurrencyPackageSize",
        MissingChipsPrice = "purchase.softCurrency.price";
}
