namespace GinRummy.Game;

/// <summary>Leads to the friends, and counts the invitations that wait for an answer.</summary>
sealed class FriendsShortcut(Stage stage) : IHomeShortcut
{
    public string Name => "Friends";

    public HomeItem? Find(AppState state) => stage.Scenes.Knows(SceneNames.Social)
        ? new("Friend", "home.shortcuts.friends.label", "home.shortcuts.friends.note", new TakeShortcutAction(SceneNames.Social))
        {
            Tracked = "open_friends",
            Badge = $"{state.receivedInvitations?.Count}",
        }
        : null;
}
