namespace GinRummy.Game;

/// <summary>Explains how a tower is climbed.</summary>
sealed class SpecialEventInfoPopup : PopupScreen<SpecialEventInfoView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, ClosePopupCommand>();
}

/// <summary>Tells what is special about an event that has just opened.</summary>
sealed class SpecialEventIntroductionPopup : PopupScreen<SpecialEventInfoView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames
{
    public const string SpecialEventInfo = "Popup_SpecialEvent_Info", SpecialEventIntroduction = "Popup_SpecialEvent_Introduction";
}

sealed class SpecialEventInfoView
{
    static readonly string[] Pictures = ["Mission_win", "Heart", "Gift"];

    public SpecialEventInfoView(SceneObject canvas, Popup popup, LocalizationService texts)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("specialEvent.title");
        var topics = canvas.Scene.Name == PopupNames.SpecialEventIntroduction ? Read("specialEvent.scene.info.intro.section") : [];
        // An event without anything special explains how all towers are climbed.
        if (topics.Length == 0) topics = Read("specialEvent.scene.info.section");
        foreach (var (picture, title, body) in topics) panel.AddTopic(picture, title, body);
        panel.AddEnd("specialEvent.scene.info.button", popup.Close);

        (string Picture, string Title, string Body)[] Read(string key) =>
            [.. from topic in Pictures.Index()
                let title = texts.Say($"{key}.title.{topic.Index}")
                let body = texts.Say($"{key}.body.{topic.Index}")
                where title != "" && body != ""
                select (topic.Item, title, body)];
    }
}
