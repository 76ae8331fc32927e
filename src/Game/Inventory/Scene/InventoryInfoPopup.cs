namespace GinRummy.Game;

/// <summary>Explains what things are good for, and how to get them.</summary>
sealed class InventoryInfoPopup() : InfoPopup<InventoryInfoView>("inventory");

partial class PopupNames { public const string InventoryInfo = "Popup_InventoryInfo"; }

sealed class InventoryInfoView
{
    static readonly (string Picture, string Name)[] Topics =
        [("CardbackRose", "use"), ("RewardTier04_Medium", "find"), ("ShopGems2", "buy"), ("BoosterXp", "boosters")];

    public InventoryInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("inventoryInfo.title");
        foreach (var (picture, topic) in Topics) panel.AddTopic(picture, $"inventoryInfo.{topic}.title", $"inventoryInfo.{topic}");
        panel.AddEnd("inventoryInfo.button", popup.Close);
    }
}
