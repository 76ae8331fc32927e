namespace GinRummy.Game;

/// <summary>Explains the albums on one page, to players who have been shown around.</summary>
sealed class CollectionsInfoPopup : PopupScreen<CollectionsInfoView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, ClosePopupCommand>();
}

sealed class CollectionsInfoView
{
    public CollectionsInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("collections.info.title");
        foreach (var (i, picture) in new[] { "PackTraveller", "AlbumGrandTour", "Duplicates" }.Index())
            panel.AddTopic(picture, $"collections.info.section.title.{i}", $"collections.info.section.body.{i}");
        panel.AddEnd("collections.info.button", popup.Close);
    }
}
