namespace GinRummy.Game;

/// <summary>Explains what the shop sells, and what it is good for.</summary>
sealed class ShopInfoPopup() : InfoPopup<ShopInfoView>("shop");

partial class PopupNames { public const string ShopInfo = "Popup_ShopInfo"; }

sealed class ShopInfoView
{
    static readonly (string Picture, string Section)[] Topics =
    [
        ("ShopChips2", ShopSection.SoftCurrency), ("ShopGems2", ShopSection.HardCurrency), ("BoosterXp", ShopSection.Boosters),
        ("CardbackAmethyst", ShopSection.CardBacks), ("Vip", ShopSection.Subscription),
    ];

    public ShopInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("shopInfo.title");
        foreach (var (picture, section) in Topics) panel.AddTopic(picture, $"shop.sectionName.{section}", $"shopInfo.{section}");
        panel.AddEnd("shopInfo.button", popup.Close);
    }
}
