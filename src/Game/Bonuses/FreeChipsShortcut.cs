namespace GinRummy.Game;

/// <summary>Leads to the chips that the player can take again and again, or says when there are more.</summary>
sealed class FreeChipsShortcut(ActivityBonusService bonuses, StyleService styles) : IHomeShortcut
{
    public string Name => "FreeChips";

    public HomeItem? Find(AppState state)
    {
        var next = bonuses.All.Where(bonus => bonus.type == ActivityBonusTypes.Common).MinBy(bonus => bonus.nextClaimingTs);
        if (next == null) return null;
        var (isReady, section) = (bonuses.IsCollectable(next), styles.GetItemStyle(next.type)?.section ?? ShopSection.SoftCurrency);
        return new("Gift", "home.shortcuts.freechips.label", "home.shortcuts.freechips.ready", new RequestShopWithSectionAction(section))
        {
            Tracked = "open_shop", Badge = isReady ? "!" : "", EndTs = isReady ? 0 : next.nextClaimingTs,
        };
    }
}
