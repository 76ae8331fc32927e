using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Some packages bring something every day for a while. Players see each day with its amount before they buy.</summary>
static class DailyGoods
{
    const float Gap = 4;

    static readonly Picture Cell = Shapes.Panel(10, new(4, 8, 20, 110), edge: new(255, 255, 255, 36));

    static readonly TextStyle AmountStyle = new(15, 700) { EqualDigits = true };

    /// <param name="all">All presents that come day by day, each identified by the item that brings it.</param>
    /// <returns>What each day brings. Null: everything comes at once.</returns>
    public static Reward[]? Of(ShopItem item, IReadOnlyList<LimitedConsecutiveBonusDTO> all)
    {
        var found = item.shopGoods.SelectMany(good => all.Where(bonus => bonus.itemNameToEnableFeature == good.itemName)).ToArray();
        if (found.Length > 1) Log.Error("Shop offer contains multiple ltd consecutive bonus goods");
        if (found is not [{ collectableItemsPerDay: [var first, ..] days }]) return null;
        // What the package itself contains arrives on the first day.
        return item.AmountOf(first.name) is { } now ? [new(first.name, now), .. days] : days;
    }

    /// <summary>A cell for each day, side by side.</summary>
    public static void AddDays(this SceneObject place, IReadOnlyList<Reward> days, float width, LocalizationService texts)
    {
        var size = (width - Gap * (days.Count - 1)) / days.Count;
        foreach (var (i, day) in days.Index())
        {
            var tile = place.Add<Image>($"Day {i + 1}").Show(Cell).Size(size, 52).At(Corner.Left, i * (size + Gap)).Object;
            tile.AddText("", Look.Note).Along(Edge.Top, 18, 6, margin: 2).Text = $"{i + 1}";
            var amount = tile.AddText("", AmountStyle).Along(Edge.Bottom, 20, 7, margin: 3);
            amount.Text = texts.LocalizeNumber(day.amount, 3);
            amount.Fit = new(SingleLine: true, Shrinks: true);
        }
    }

    /// <summary>What each day brings, in a line of text.</summary>
    public static string DescribeDays(this LocalizationService texts, IReadOnlyList<Reward> days) =>
        texts.DescribeWithSprite(days[0].name, days[0].amount).Split('\u00A0')[0] + "\u00A0"
            + string.Join(" · ", days.Select(day => texts.LocalizeNumber(day.amount, 3)));
}

/// <summary>Panels that some offers use instead of the usual one. The server's styles name them.</summary>
static class OfferTemplates
{
    public static readonly ViewTemplate
        Gems = Of(SKColor.Parse("#6A4BC4"), SKColor.Parse("#33246E")),
        Chips = Of(SKColor.Parse("#2C8A6C"), SKColor.Parse("#12493D"));

    static ViewTemplate Of(SKColor light, SKColor dark)
    {
        var panel = Shapes.Panel(24, light, dark, Look.Gold.WithAlpha(130));
        return parent => parent.Add<Image>("Template").Show(panel).Fill().Object;
    }
}
