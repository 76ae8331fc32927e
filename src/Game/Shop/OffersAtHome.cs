namespace GinRummy.Game;

/// <summary>
/// The shop's offers for real money, on the home screen's pages: each offer has its own page, or one page leads to all of them.
/// </summary>
sealed class OfferPages(ShopService shop, StyleService styles, LocalizationService texts, DateTimeProvider clock) : IHomePages
{
    public HomePagesOrder Place => HomePagesOrder.Offers;

    public IEnumerable<HomePage> Find(AppState state) =>
        styles.Current.home is { showSpecialDealCarouselItem: true } style ? FindDeal(style) : FindOffers();

    /// <summary>
    /// The page for all offers. It has a different picture for each day of the week, and isn't shown on days without one.
    /// </summary>
    IEnumerable<HomePage> FindDeal(HomeSceneStyle style)
    {
        var picture = style.specialDealCarouselItemConfig.Find(look => look.day == clock.DayOfWeek)?.prefabUrl;
        if (!string.IsNullOrEmpty(picture) && shop.shopConfig.BestOffers.Any())
            yield return new($"{picture}|Reward_Bundle", "home.tiles.carousel.specialDeal.title",
                "home.tiles.carousel.specialDeal.note", "home.tiles.carousel.specialDeal.button", new OpenMultiOfferPopupDeeplinkAction());
    }

    IEnumerable<HomePage> FindOffers() =>
        from offer in shop.shopConfig.Offers
        let template = styles.GetOfferHomeTemplateStyle(offer.style)
        where !string.IsNullOrEmpty(template)
        select Describe(offer) with { Template = template };

    HomePage Describe(ShopItem offer)
    {
        texts.Describe(offer);
        var goods = texts.DescribeGoods(offer, DailyGoods.Of(offer, shop.DailyPresents), styles);
        return new($"{styles.PictureOf(offer)}|Reward_Bundle", texts.Say("shop.offer.title"), goods,
            texts.DescribePrice(offer), new OfferItemClickedAction(offer))
        {
            Praise = texts.DescribeBonus(offer), EndTs = offer.endTimestamp,
            EndText = string.Format(LocaleDataKeys.OfferCountdown, offer.name),
        };
    }
}

/// <summary>
/// Loads the pictures of all offers while the player looks around at home, so that the shop has them when it opens. During the start, the
/// player would have to wait for them.
/// </summary>
sealed class LoadOfferPicturesCommand(SceneObject canvas, ShopService shop, StyleService styles, IAssetManager assets)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action) =>
        canvas.After(0.2f, () => assets.Preload(shop.shopConfig.Offers.Select(styles.PictureOf)));
}

/// <summary>The player has tapped an offer outside the shop.</summary>
sealed record OfferItemClickedAction(ShopItem offerItem) : Action;

sealed class OfferItemClickedCommand(IEventStreamDispatcher events) : ICommand<OfferItemClickedAction>
{
    public void Execute(AppState state, OfferItemClickedAction action)
    {
        if (string.IsNullOrEmpty(action.offerItem.priceString))
        {
            Log.Warn($"No price defined for {action.offerItem.externalId}");
            return;
        }
        events.Enqueue(new PurchaseTopicAction(new(action.offerItem)
        {
            source = new(PaymentSource.HomeScreenTile, "home_screen_tile"),
        }));
    }
}
