namespace GinRummy.Game;

/// <summary>Explains what clubs are good for.</summary>
sealed class ClubsInfoPopup() : InfoPopup<ClubsInfoView>("clubs")
{
    protected override void Map(DispatcherConfig config)
    {
        base.Map(config);
        config.AddReducer<OpenPopupAction, ClubsInfoReducer>();
    }
}

partial class PopupNames { public const string ClubsInfo = "Popup_Clubs_Info"; }

sealed class ClubsInfoView
{
    public ClubsInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("clubs.scene.info.title");
        foreach (var (i, picture) in new[] { "Missions", "IconTrophySmall", "Search" }.Index())
            panel.AddTopic(picture, $"clubs.scene.info.section.title.{i}", $"clubs.scene.info.section.body.{i}");
        panel.AddEnd("clubs.scene.info.button", popup.Close);
    }
}

sealed class ClubsInfoReducer : IReducer<OpenPopupAction>
{
    public AppState Reduce(AppState state, OpenPopupAction action)
    {
        state.clubsSceneData.openInfoPanel = false;
        return state;
    }
}
