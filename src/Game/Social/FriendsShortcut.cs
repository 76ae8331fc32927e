namespace GinRummy.Game;

/// <summary>Leads to the friends, with the same number as on the bottom bar.</summary>
sealed class FriendsShortcut(Stage stage, SocialBadge badge) : IHomeShortcut
{
    public string Name => "Friends";

    public HomeItem? Find(AppState state) => stage.Scenes.Knows(SceneNames.Social)
        ? new("Friend", "home.shortcuts.friends.label", "home.shortcuts.friends.note", new TakeShortcutAction(SceneNames.Social))
        {
            Tracked = "open_friends",
            Badge = $"{badge.Count(state)}",
        }
        : null;
}
