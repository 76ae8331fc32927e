namespace GinRummy.Game;

/// <summary>Explains what clubs are good for.</summary>
sealed class ClubsInfoPopup : PopupScreen<ClubsInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<OpenPopupAction, ClubsInfoReducer, TrackClubsInfoCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string ClubsInfo = "Popup_Clubs_Info"; }

sealed class ClubsInfoView
{
    public ClubsInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog(480);
        panel.AddTitle("clubs.scene.info.title");
        foreach (var (i, picture) in new[] { "Missions", "IconTrophySmall", "Search" }.Index())
        {
            var row = panel.AddPlace(100);
            row.Add<Image>("Panel").Show(Look.Field).Fill();
            row.Add<Image>("Light").Show(Look.Light).Size(60, 60).At(Corner.Left, 14);
            row.AddPicture(picture, 36).At(Corner.Left, 26);
            row.AddText($"clubs.scene.info.section.title.{i}", Look.OnTab, Corner.Left).Fill(90, 12, 12, 64);
            row.AddText($"clubs.scene.info.section.body.{i}", Look.Note, Corner.TopLeft).Fill(90, 38, 14, 8).Fit = new(Shrinks: true);
        }
        panel.AddButton("clubs.scene.info.button").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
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

sealed class TrackClubsInfoCommand(ITrackingService tracking) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => tracking.Track("Open_Info", 1, new() { ["feature"] = "clubs" });
}
