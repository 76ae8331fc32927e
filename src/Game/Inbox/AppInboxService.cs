namespace GinRummy.Game;

/// <summary>Letters have been added, removed or read.</summary>
sealed record AppInboxMessagesChangedAction : Action, IMayGoUnheard;

/// <summary>
/// Everything that the player can read in the inbox: the letters that the house sends, and those that the game itself writes.
/// </summary>
sealed class AppInboxService(
    LetterService letters, InboxService messages, ILocalStorage storage, DateTimeProvider clock, IEventStreamDispatcher events)
    : IInitializable
{
    /// <summary>Which of the game's own letters were read. They are written again at each start.</summary>
    static readonly Setting<string> Read = new("readInboxMessages", "") { IsPlayers = true };

    List<Letter> own = [];

    public void Initialize() => letters.onChanged.AddListener(Tell);

    void Tell() => events.Enqueue(new AppInboxMessagesChangedAction());

    /// <summary>The newest first, without those that have expired.</summary>
    public List<Letter> GetAllMessages() =>
    [
        .. letters.All.Concat(own)
            .Where(letter => letter.expirationTimestamp == 0 || !letter.expirationTimestamp.ToDateTime().IsBefore(clock.Now))
            .OrderByDescending(letter => letter.deliveryTimestamp),
    ];

    public List<Letter> GetUnreadMessages() => GetAllMessages().FindAll(letter => !letter.isRead);

    public Letter? GetMessage(string? id) => GetAllMessages().Find(letter => letter.id == id);

    /// <summary>Replaces the game's own letters. Those that were there before stay read.</summary>
    /// <param name="reminders">Ids of letters that count as unread again.</param>
    public void SetOwnLetters(List<Letter> written, params string[] reminders)
    {
        foreach (var letter in written.Where(letter => reminders.Contains(letter.id))) MarkAsUnread(letter);
        var read = storage.Get(Read).Split('\n');
        foreach (var letter in written) letter.isRead = read.Contains(NameOf(letter));
        if (written.SequenceEqual(own)) return;
        own = written;
        Tell();
    }

    void MarkAsUnread(Letter letter) =>
        storage.Set(Read, string.Join('\n', storage.Get(Read).Split('\n').Where(name => name != NameOf(letter))));

    public void MarkAsRead(string id)
    {
        if (GetMessage(id) is not { isRead: false } letter) return;
        letter.isRead = true;
        if (own.Contains(letter)) storage.Set(Read, string.Join('\n', own.Where(one => one.isRead).Select(NameOf)));
        else letters.MarkAsRead(letter);
        Tell();
    }

    public void DeleteMessage(string id)
    {
        if (GetMessage(id) is not { } letter) return;
        if (letter.messageId != null) messages.RemoveEntries(letter.messageId);
        if (!own.Remove(letter)) letters.Delete(letter);
        Tell();
    }

    /// <summary>Tells letters of the same kind apart by their time: a later one hasn't been read yet.</summary>
    static string NameOf(Letter letter) => $"{letter.id} {letter.deliveryTimestamp}";
}
