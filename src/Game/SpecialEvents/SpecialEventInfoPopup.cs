namespace GinRummy.Game;

/// <summary>Explains how a tower is climbed.</summary>
sealed class SpecialEventInfoPopup : PopupScreen<SpecialEventInfoView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, ClosePopupCommand>();
}

/// <summary>Tells what is special about an event that has just opened.</summary>
sealed class SpecialEventIntroductionPopup : PopupScreen<SpecialEventIntroductionView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames
{
    public const string SpecialEventInfo = "Popup_SpecialEvent_Info", SpecialEventIntroduction = "Popup_SpecialEvent_Introduction";
}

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

sealed class SpecialEventIntroductionView
{
    public SpecialEventIntroductionView(SceneObject canvas, Popup popup, LocalizationService texts)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("specialEvent.title");
        foreach (var (i, picture) in new[] { "Mission_win", "Heart", "Gift" }.Index())
        {
            var (title, body) = (texts.Say($"specialEvent.scene.info.intro.section.title.{i}"),
                texts.Say($"specialEvent.scene.info.intro.section.body.{i}"));
            // An event may have less to say.
            if (title != "" && body != "") panel.AddTopic(picture, title, body);
        }
        panel.AddEnd("specialEvent.scene.info.button", popup.Close);
    }
}
