namespace GinRummy.Game;

/// <summary>Some packages bring something every day for a while. Players see each day with its amount before they buy.</summary>
/// <param name="Item">The item that stands for each day's present.</param>
/// <param name="Others">What else is in the package.</param>
sealed record DailyGoods(Reward[] Days, string Item, ShopPurchasableGoods[] Others)
{
    /// <summary>The picture for each day.</summary>
    public string IconIn(RewardPictures pictures) => pictures.IconOf(pictures.Find(Item) == null ? Days[0].name : Item);

    /// <param name="all">All presents that come day by day, each identified by the item that brings it.</param>
    /// <returns>Null: everything comes at once.</returns>
    public static DailyGoods? Of(ShopItem item, IReadOnlyList<LimitedConsecutiveBonusDTO> all)
    {
        var found = item.shopGoods.SelectMany(good => all.Where(bonus => bonus.itemNameToEnableFeature == good.itemName)).ToArray();
        if (found.Length > 1) Log.Error("Shop offer contains multiple ltd consecutive bonus goods");
        if (found is not [{ collectableItemsPerDay: [var first, ..] days } bonus]) return null;
        // What the package itself contains arrives on the first day.
        return new(item.AmountOf(first.name) is { } now ? [new(first.name, now), .. days] : days,
            bonus.shopOfferGridItemName is { Length: > 0 } sign ? sign : first.name,
            [.. item.shopGoods.Where(good => good.itemName != bonus.itemNameToEnableFeature && good.itemName != first.name)]);
    }
}

static class DailyGoodsTexts
{
    /// <summary>How high the cells are.</summary>
    public const float Height = 64;

    const float Gap = 4;

    /// <summary>How many days there is room for.</summary>
    const int MostDays = 7;

    static readonly Picture Cell = Shapes.Panel(10, new(4, 8, 20, 110), edge: new(255, 255, 255, 36));

    /// <summary>A cell for each day, side by side. If there are too many, only the first days and the last one are shown.</summary>
    /// <param name="icon">The picture in each cell.</param>
    public static void AddDays(this SceneObject place, DailyGoods goods, string icon, float width, LocalizationService texts)
    {
        var days = goods.Days.Index().Where(day => day.Index < MostDays - 1 || day.Index == goods.Days.Length - 1).ToArray();
        var size = (width - Gap * (days.Length - 1)) / days.Length;
        foreach (var (i, (index, day)) in days.Index())
        {
            var tile = place.Add<Image>($"Day {i + 1}").Show(Cell).Size(size, Height).At(Corner.Left, i * (size + Gap)).Object;
            texts.SetLocaleData((LocaleDataKeys.OfferDay, index + 1), (LocaleDataKeys.OfferDayAmount, day.amount));
            // In the narrowest cells, "Day 1" takes all the room there is.
            var name = tile.AddText("", Look.Note).Along(Edge.Top, 18, 2, margin: -1);
            name.Text = texts.Say("shop.offer.ltd_consecutive_bonus_item.label");
            tile.AddPicture(icon, 22).At(0, 1);
            var amount = tile.AddText("", Look.OnPill with { Size = 15 }).Along(Edge.Bottom, 18, 2, margin: 1);
            amount.Text = texts.Say("shop.offer.ltd_consecutive_bonus_item.secondaryAmountLabel");
            name.Fit = amount.Fit = new(SingleLine: true, Shrinks: true);
        }
    }

    /// <summary>What each day brings, in a line of text.</summary>
    public static string DescribeDays(this LocalizationService texts, DailyGoods goods)
    {
        string[] amounts = [.. goods.Days.Select(day => texts.LocalizeNumber(day.amount, 3))];
        if (amounts.Length > MostDays) amounts = [.. amounts[..(MostDays - 1)], "…", amounts[^1]];
        return texts.DescribeWithSprite(goods.Days[0].name, goods.Days[0].amount).Split('\u00A0')[0] + "\u00A0"
            + string.Join(" · ", amounts);
    }
}
