namespace GinRummy.Game;

static class InboxInstaller
{
    public static void Install(Bindings bindings) => bindings.Push("inbox_message_added", _ => new RequestInboxAction());
}

partial class LocaleDataKeys { public const string AppInboxUnreadMessageCount = "appInbox.unreadMessageCount"; }
