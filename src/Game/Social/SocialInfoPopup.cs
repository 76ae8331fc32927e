namespace GinRummy.Game;

/// <summary>Explains how players become friends, and why it is worth it.</summary>
sealed class SocialInfoPopup() : InfoPopup<SocialInfoView>("social");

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
