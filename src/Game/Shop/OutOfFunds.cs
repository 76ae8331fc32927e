namespace GinRummy.Game;

/// <summary>The player has too few chips, gems or tickets for something. A package that brings enough is offered, if there is one.</summary>
/// <param name="price">The total cost.</param>
/// <param name="entry">
/// What the player wanted: one of <see cref="OutOfFundsLocaleEntry"/>. If it is empty, they only read how much is missing.
/// </param>
/// <param name="then">Follows once the player can pay.</param>
sealed record OutOfFundsAction(long price, string entry, Action? then = null) : Action
{
    public string currency = CurrencyType.Chips;

    /// <summary>
    /// What the player was buying. Whoever declines the offer has cancelled that purchase. Null: they wanted something else, such as a club.
    /// </summary>
    public ShopItem? item;

    /// <summary>Where it happened, as tracking calls it. Null: where something was being bought.</summary>
    public string? place;

    /// <summary>The sections to search for packages of chips or tickets, the first one also for those that cost gems.</summary>
    public IReadOnlyList<string> sections = [ShopSection.SoftCurrency];

    /// <summary>Packages that can be offered as well, even if the shop doesn't show them.</summary>
    public IReadOnlyCollection<string> packages = [];
}

/// <summary>What players may lack money for. The text "outOfFunds.body" can have its own words for each.</summary>
static class OutOfFundsLocaleEntry
{
    public const string
        Table = "table", Challenge = "challenge", ClubsCreate = "ClubsCreate",
        SpecialEventJoin = "SpecialEventJoin", SpecialEventRejoin = "SpecialEventRejoin", SpecialEventSave = "SpecialEventSave",
        MatchingBoosterPurchase = "MatchBoosterPurchase", ResultBoosterPurchase = "ResultBoosterPurchase",
        ResultWinStreakSave = "ResultWinStreakSave", ResultRematch = "ResultRematch", ResultChallengeRematch = "ResultChallengeRematch",
        ResultNewMatch = "ResultNewMatch", ResultNewMatchSameTable = "ResultNewMatchSameTable",
        ResultNewMatchHigherTable = "ResultNewMatchHigherTable";

    /// <param name="startedFrom">See <see cref="ResultFlowMatchType"/>.</param>
    public static string OfNextMatch(string? startedFrom) => startedFrom switch
    {
        ResultFlowMatchType.ResultFlowRematch => ResultRematch,
        ResultFlowMatchType.NewMatchSameStake => ResultNewMatchSameTable,
        ResultFlowMatchType.NewMatchHigherStake => ResultNewMatchHigherTable,
        _ => ResultNewMatch,
    };
}

/// <summary>What the player is short of.</summary>
/// <param name="isCovered">What is offered brings enough.</param>
sealed record Lack(OutOfFundsAction wish, long missing, bool isCovered);

static class FundsOffer
{
    /// <summary>
    /// Finds what to offer to a player who is short of something: more of it for their gems, and only if these don't buy enough of it,
    /// something for real money.
    /// </summary>
    public static PurchaseTopic OfferFunds(this ShopConfig shop, AppState state, OutOfFundsAction wish)
    {
        var (lacksGems, gems) = (wish.currency == CurrencyType.Gems, state.hardCurrencyBalance);
        var missing = wish.price - state.BalanceOf(wish.currency);
        var packages = lacksGems ? [] : shop.softCurrencyShopItems.FindAll(IsForGems);
        var affordable = packages.Where(item => item.price <= gems).FindBestFit(missing, wish.currency);
        if (affordable?.AmountOf(wish.currency) >= missing) return Offer(affordable, isCovered: true);

        var offers = FindForMoney().Where(offer => offer.Package != null).ToArray();
        var (package, isEnough) = offers.FirstOrDefault(offer => offer.IsEnough, offers.FirstOrDefault());
        return Offer(package, isEnough);

        bool IsForGems(SoftCurrencyShopItem item) => item.billingCurrency == CurrencyType.Gems
            && (item.displayInShop && item.shopSection == wish.sections.FirstOrDefault() || wish.packages.Contains(item.externalId));

        IEnumerable<(HardCurrencyShopItem? Package, bool IsEnough)> FindForMoney()
        {
            yield return Fit(item => wish.packages.Contains(item.externalId), missing, wish.currency);
            if (lacksGems)
            {
                yield return Fit(IsIn(ShopSection.HardCurrency), missing, CurrencyType.Gems);
                yield break;
            }
            foreach (var section in wish.sections) yield return Fit(IsIn(section), missing, wish.currency);
            // Gems to buy them with.
            if (packages.FindBestFit(missing, wish.currency) is { } dear && dear.AmountOf(wish.currency) >= missing)
                yield return Fit(IsIn(ShopSection.HardCurrency), dear.price - gems, CurrencyType.Gems);
        }

        static Func<ShopItem, bool> IsIn(string section) => item => item.displayInShop && item.shopSection == section;

        (HardCurrencyShopItem?, bool) Fit(Func<HardCurrencyShopItem, bool> isMeant, long needed, string currency)
        {
            var best = shop.hardCurrencyShopItems.Where(item => item.priceString != null && isMeant(item)).FindBestFit(needed, currency);
            return (best, best?.AmountOf(currency) >= needed);
        }

        PurchaseTopic Offer(ShopItem? item, bool isCovered) => new(item)
        {
            source = PaymentTrackingData.OutOfFunds,
            lack = new(wish, missing, isCovered),
            // Whoever has bought gems for missing chips is offered those next.
            then = wish.then ?? (isCovered && item!.AmountOf(wish.currency) != null ? null : wish),
        };
    }

    /// <summary>The smallest package that brings enough, or the largest if none does.</summary>
    public static T? FindBestFit<T>(this IEnumerable<T> packages, long missing, string currency) where T : ShopItem
    {
        var candidates = packages.Where(item => item.AmountOf(currency) > 0).OrderBy(item => item.AmountOf(currency)).ToList();
        return candidates.Find(item => item.AmountOf(currency) >= missing) ?? candidates.LastOrDefault();
    }
}

sealed class OutOfFundsCommand(ShopService shop, IPopupService popups, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<OutOfFundsAction>
{
    public void Execute(AppState state, OutOfFundsAction action)
    {
        var topic = shop.shopConfig.OfferFunds(state, action);
        // By now, the player may have enough.
        if (topic.lack!.missing <= 0) return;
        tracking.Track("Open_Out_Of_Currency", 1, new()
        {
            ["open_from"] = action.place ?? (popups.IsVisible(PopupNames.Shop) ? "shop_purchase" : "shop_purchase_error"),
            // Players who could get the missing chips if they had enough gems are short of gems.
            ["currency"] = topic.item is SoftCurrencyShopItem ? action.currency : CurrencyType.Gems,
        });
        events.Enqueue(new PurchaseTopicAction(topic));
    }
}
