namespace GinRummy.Game;

/// <summary>Counts the offers that are new since the player's last visit to the shop.</summary>
sealed class ShopNews(InboxService inbox, LocalizationService texts, IEventStreamDispatcher events) : IBottomBarBadge
{
    const string NewOffer = "shop:packages:new:";

    string[] Unseen =>
        [.. inbox.messages.Select(message => message.messageId).Where(id => id.StartsWith(NewOffer, StringComparison.Ordinal))];

    /// <summary>A new offer isn't in the catalogue: it has gone on sale since the catalogue was loaded.</summary>
    public bool HasUnknownOffer(ShopConfig catalogue) => Array.Exists(Unseen, id => catalogue.GetShopItem(id[NewOffer.Length..]) == null);

    public BottomBarNotification? GetBadge(AppState state)
    {
        if (Unseen is not { Length: > 0 and var count }) return null;
        texts.SetLocaleData(LocaleDataKeys.ShopInboxMessageCount, count);
        return new("shop", $"{count}");
    }

    /// <summary>The player is in the shop and sees the new offers, so the badge no longer counts them.</summary>
    public void MarkAsSeen()
    {
        if (Unseen is not { Length: > 0 } seen) return;
        inbox.RemoveEntries(seen);
        events.Enqueue(new BadgesChangedAction());
    }
}

/// <summary>Reloads the catalogue when a new offer is announced, so that the player finds it in the shop.</summary>
sealed class LoadNewOffersCommand(ShopNews news, ShopService shop) : ICommand<RefreshInboxAction>
{
    public void Execute(AppState state, RefreshInboxAction action)
    {
        if (!state.IsStarting && news.HasUnknownOffer(shop.shopConfig)) shop.UpdatePackages().Forget();
    }
}

/// <summary>An offer that begins while the player is in the shop appears there, so it needs no badge.</summary>
sealed class SeeNewOffersCommand(ShopNews news, ShopService shop) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (!news.HasUnknownOffer(shop.shopConfig)) news.MarkAsSeen();
    }
}

partial class LocaleDataKeys { public const string ShopInboxMessageCount = "shopInboxMessageCount"; }
