namespace GinRummy.Game;

/// <summary>Explains how a tower is climbed.</summary>
sealed class SpecialEventInfoPopup : PopupScreen<SpecialEventInfoView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string SpecialEventInfo = "Popup_SpecialEvent_Info"; }

sealed class SpecialEventInfoView
{
    public SpecialEventInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("specialEvent.title");
        foreach (var (i, picture) in new[] { "Mission_win", "Heart", "Gift" }.Index())
            panel.AddTopic(picture, $"specialEvent.scene.info.section.title.{i}", $"specialEvent.scene.info.section.body.{i}");
        panel.AddEnd("specialEvent.scene.info.button", popup.Close);
    }
}
