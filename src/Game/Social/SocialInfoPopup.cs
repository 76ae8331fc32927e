namespace GinRummy.Game;

/// <summary>Explains how players become friends, and why it is worth it.</summary>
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
        var panel = canvas.AddDialog(480);
        panel.AddTitle("friends.info.title");
        panel.AddTopic("AddFriend", "friends.info.add.title", "friends.info.add");
        panel.AddTopic("Fan", "friends.info.play.title", "friends.info.play");
        panel.AddTopic("Friend", "friends.info.profile.title", "friends.info.profile");
        panel.AddEnd("friends.info.button", popup.Close);
    }
}

sealed class TrackSocialInfoCommand(ITrackingService tracking) : TrackInfoCommand(tracking, "social");
