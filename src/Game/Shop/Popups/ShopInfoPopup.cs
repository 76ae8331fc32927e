namespace GinRummy.Game;

/// <summary>Explains what is sold, and what for.</summary>
sealed class ShopInfoPopup : PopupScreen<ShopInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, TrackShopInfoCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string ShopInfo = "Popup_ShopInfo"; }

sealed class ShopInfoView
{
    static readonly (string Picture, string Section)[] parts =
    [
        ("ShopChips2", ShopSection.SoftCurrency), ("ShopGems2", ShopSection.HardCurrency), ("BoosterXp", ShopSection.Boosters),
        ("CardbackAmethyst", ShopSection.CardBacks), ("Vip", ShopSection.Subscription),
    ];

    public ShopInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("shopInfo.title");
        foreach (var (picture, section) in parts)
        {
            var row = panel.AddPlace(84);
            row.Add<Image>("Panel").Show(Look.Field).Fill();
            row.AddPicture(picture, 64).At(Corner.Left, 14);
            row.AddText($"shop.sectionName.{section}", Look.OnTab, Corner.Left).Fill(96, 12, 12, 50);
            row.AddText($"shopInfo.{section}", Look.Note, Corner.TopLeft).Fill(96, 36, 12, 6).Fit = new(Shrinks: true);
        }
        panel.AddButton("shopInfo.button").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }
}

sealed class TrackShopInfoCommand(ITrackingService tracking) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => tracking.Track("Open_Info", 1, new() { ["feature"] = "shop" });
}
