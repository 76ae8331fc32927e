namespace GinRummy.Game;

/// <summary>Messages have been added, removed or read.</summary>
sealed record AppInboxMessagesChangedAction : Action, IMayGoUnheard;

/// <summary>
/// Everything that the player can read in the inbox: the letters that the house sends, and messages that the game itself writes.
/// </summary>
sealed class AppInboxService(
    LetterService letters, InboxService notices, ILocalStorage storage, DateTimeProvider clock, IEventStreamDispatcher events)
    : IInitializable
{
    /// <summary>Which of the game's own messages were read. The messages are written again at each start.</summary>
    static readonly Setting<string> Read = new("readInboxMessages", "") { IsPlayers = true };

    List<AppInboxMessage> own = [];

    public void Initialize() => letters.onChanged.AddListener(Tell);

    void Tell() => events.Enqueue(new AppInboxMessagesChangedAction());

    /// <summary>The newest first, without those that have expired.</summary>
    public List<AppInboxMessage> GetAllMessages() =>
    [
        .. letters.messages.Concat(own)
            .Where(message => message.expirationTimestamp == 0 || !message.expirationTimestamp.ToDateTime().IsBefore(clock.Now))
            .OrderByDescending(message => message.deliveryTimestamp),
    ];

    public List<AppInboxMessage> GetUnreadMessages() => GetAllMessages().FindAll(message => !message.isRead);

    public AppInboxMessage? GetMessage(string? messageId) => GetAllMessages().Find(message => message.messageId == messageId);

    /// <summary>Replaces the game's own messages. Those that were there before stay read.</summary>
    /// <param name="reminders">Ids of messages that count as unread again.</param>
    public void SetOwnMessages(List<AppInboxMessage> messages, params string[] reminders)
    {
        foreach (var message in messages.Where(message => reminders.Contains(message.messageId))) MarkAsUnread(message);
        var read = storage.Get(Read).Split('\n');
        foreach (var message in messages) message.isRead = read.Contains(NameOf(message));
        if (messages.SequenceEqual(own)) return;
        own = messages;
        Tell();
    }

    void MarkAsUnread(AppInboxMessage message) =>
        storage.Set(Read, string.Join('\n', storage.Get(Read).Split('\n').Where(name => name != NameOf(message))));

    public void MarkAsRead(string messageId)
    {
        if (GetMessage(messageId) is not { isRead: false } message) return;
        message.isRead = true;
        if (own.Contains(message)) storage.Set(Read, string.Join('\n', own.Where(one => one.isRead).Select(NameOf)));
        else letters.MarkAsRead(message);
        Tell();
    }

    public void DeleteMessage(string messageId)
    {
        if (GetMessage(messageId) is not { } message) return;
        if (message.noticeId != null) notices.RemoveEntries(message.noticeId);
        if (!own.Remove(message)) letters.Delete(message);
        Tell();
    }

    /// <summary>Tells messages of the same kind apart by their time: a later one hasn't been read yet.</summary>
    static string NameOf(AppInboxMessage message) => $"{message.messageId} {message.deliveryTimestamp}";
}
