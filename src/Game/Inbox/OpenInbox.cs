namespace GinRummy.Game;

partial class SceneNames
{
    public const string AppInbox = "Inbox";
}

sealed record OpenAppInboxSceneAction : Action;
