namespace GinRummy.Game;

/// <summary>Explains what things are good for, and how to come by them.</summary>
sealed class InventoryInfoPopup : PopupScreen<InventoryInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, TrackInventoryInfoCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string InventoryInfo = "Popup_InventoryInfo"; }

sealed class InventoryInfoView
{
    static readonly (string Picture, string Text)[] parts =
        [("CardbackRose", "use"), ("RewardTier04_Medium", "find"), ("ShopGems2", "buy"), ("BoosterXp", "boosters")];

    public InventoryInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("inventoryInfo.title");
        foreach (var (picture, text) in parts)
        {
            var row = panel.AddPlace(84);
            row.Add<Image>("Panel").Show(Look.Field).Fill();
            row.AddPicture(picture, 64).At(Corner.Left, 14);
            row.AddText($"inventoryInfo.{text}.title", Look.OnTab, Corner.Left).Fill(96, 12, 12, 50);
            row.AddText($"inventoryInfo.{text}", Look.Note, Corner.TopLeft).Fill(96, 36, 12, 6).Fit = new(Shrinks: true);
        }
        panel.AddButton("inventoryInfo.button").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }
}

sealed class TrackInventoryInfoCommand(ITrackingService tracking) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => tracking.Track("Open_Info", 1, new() { ["feature"] = "inventory" });
}
