namespace GinRummy.Game;

/// <summary>Explains how players become friends, and what for.</summary>
sealed class SocialInfoPopup : PopupScreen<SocialInfoView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, TrackSocialInfoCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string SocialInfo = "Popup_SocialInfo"; }

sealed class SocialInfoView
{
    public SocialInfoView(SceneObject canvas, Popup popup)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle("friends.info.title");
        panel.AddReason("AddFriend", "friends.info.add");
        panel.AddReason("Fan", "friends.info.play");
        panel.AddReason("Friend", "friends.info.profile");
        panel.AddButton("friends.info.button").OnClick(popup.Close);
        panel.AddCloseButton().OnClick(popup.Close);
    }
}

sealed class TrackSocialInfoCommand(ITrackingService tracking) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action) => tracking.Track("Open_Info", 1, new() { ["feature"] = "social" });
}

static class Reasons
{
    /// <summary>A picture, and a line or two about it.</summary>
    public static void AddReason(this SceneObject panel, string picture, string text)
    {
        var row = panel.AddPlace(64);
        row.Add<Image>("Light").Show(Look.Light).Size(52, 52).At(Corner.Left);
        row.AddPicture(picture, 28).At(Corner.Left, 12);
        row.AddText(text, Look.Body, Corner.Left).Fill(70, 0, 0, 0).Fit = new(Shrinks: true);
    }
}
