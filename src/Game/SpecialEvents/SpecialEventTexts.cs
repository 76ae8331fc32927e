using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about events. Each thing is described just before its texts are read.</summary>
static class SpecialEventTexts
{
    public static void Describe(this LocalizationService texts, SpecialEventData one, SpecialEventState state)
    {
        var variant = (string?)one.Variant;
        texts.SetLocaleData(
            (SpecialEventsName, one.eventName), (SpecialEventsState, $"{state}"), (SpecialEventVariant, variant),
            (SpecialEventsTileVariant, variant));
    }

    /// <summary>A tower. What it costs is what the shop will take for it.</summary>
    public static void Describe(this LocalizationService texts, SpecialEventMode mode, InventoryService inventory, ShopConfig shop)
    {
        var tickets = mode.FindTicket(inventory) is { } ticket ? inventory.GetBalance(ticket) : 0;
        var (entry, life) = (Find(mode.entryFeePurchasable), Find(mode.Climb?.purchasableForNewAttempt));
        texts.SetLocaleData(
            (SpecialEventModeName, mode.modeName), (SpecialEventModeId, mode.modeId), (SpecialEventFloors, mode.maxAmountOfLevels),
            (SpecialEventLives, mode.attempts), (SpecialEventProgress, mode.Climb?.progress ?? 0),
            (SpecialEventEntryFee, entry?.price ?? 0), (SpecialEventEntryCurrency, entry?.billingCurrency),
            (SpecialEventHasTicket, tickets > 0), (SpecialEventTickets, tickets),
            (SpecialEventLifePrice, life?.price ?? 0), (SpecialEventLifeCurrency, life?.billingCurrency));

        SoftCurrencyShopItem? Find(ShopPurchasable? wanted) => shop.GetShopItem(wanted?.productId) as SoftCurrencyShopItem;
    }

    /// <summary>A reward on a floor.</summary>
    public static void DescribeWon(this LocalizationService texts, Reward reward) =>
        texts.SetLocaleData((SpecialEventReward, reward.name), (SpecialEventRewardAmount, reward.amount));
}

partial class LocaleDataKeys
{
    public const string
        SpecialEventsName = "specialEvents.eventName",
        SpecialEventsState = "specialEvents.state",
        SpecialEventsTileVariant = "specialEvents.tile.variant",
        SpecialEventsTileReward = "specialEvents.tile.reward.name",
        SpecialEventsTileRewardAmount = "specialEvents.tile.reward.amount",
        SpecialEventVariant = "specialEvent.gameVariant",
        SpecialEventModeName = "specialEvent.mode.name",
        SpecialEventModeId = "specialEvent.mode.id",
        SpecialEventFloors = "specialEvent.mode.floors",
        SpecialEventLives = "specialEvent.mode.lives",
        SpecialEventProgress = "specialEvent.mode.progress",
        SpecialEventEntryFee = "specialEvent.entry.fee",
        SpecialEventEntryCurrency = "specialEvent.entry.currency",
        SpecialEventHasTicket = "specialEvent.entry.hasTicket",
        SpecialEventTickets = "specialEvent.entry.ticketAmount",
        SpecialEventLifePrice = "specialEvent.save.fee",
        SpecialEventLifeCurrency = "specialEvent.save.currency",
        SpecialEventFloor = "specialEvent.list.floorNumber",
        SpecialEventReward = "specialEvent.list.reward.name",
        SpecialEventRewardAmount = "specialEvent.list.reward.amount";
}
