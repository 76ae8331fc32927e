namespace GinRummy.Game;

/// <summary>The server's messages have been reloaded.</summary>
sealed record RefreshInboxAction(List<Message> inbox) : Action;

/// <summary>The server's messages to the player, until the player has seen them.</summary>
sealed class InboxService(Queries queries, Mutations mutations)
{
    static readonly Query<InboxData> Query = Document.Query<InboxData>("inbox");

    const string Delete = "mutation($ids:[String]){deleteInboxMessages(messagesIds:$ids)}";

    /// <summary>Ids of messages that the player has seen but that the server hasn't deleted yet.</summary>
    readonly HashSet<string> leaving = [];

    readonly Reload reload = new();

    public List<Message> messages { get; private set; } = [];

    /// <summary>Raised whenever the messages have been reloaded.</summary>
    public Signal onInboxUpdate { get; } = new();

    /// <summary>Stores the messages that came with another answer from the server.</summary>
    public void SetData(List<Message> list) => messages = list.FindAll(message => !leaving.Contains(message.messageId));

    /// <exception cref="ResponseException">The old messages stay.</exception>
    public Task UpdateInbox() => reload.Run(async () =>
    {
        SetData(await queries.Ask(new(Query), (InboxData data) => data.me?.inbox));
        onInboxUpdate.Invoke();
    });

    public Message? GetMessage(string messageId) => messages.Find(message => message.messageId == messageId);

    public bool HasMessage(string messageId) => GetMessage(messageId) != null;

    public List<Message> GetMessagesOf(string type) => messages.FindAll(message => message.type == type);

    /// <summary>Deletes messages that the player has seen.</summary>
    public void RemoveEntries(params string[] ids)
    {
        leaving.UnionWith(ids);
        SetData(messages);
        Remove(ids).Forget();
    }

    async Task Remove(string[] ids)
    {
        try { await mutations.Order(new(Delete, new { ids }), name: nameof(RemoveEntries)); }
        catch (ResponseException) { }
        finally { leaving.ExceptWith(ids); }
    }

    sealed record InboxData(InboxOwner? me);

    sealed record InboxOwner(List<Message>? inbox);
}

/// <summary>Reloads the messages, and tells the game.</summary>
sealed class UpdateInboxProcess(InboxService inbox, IEventStreamDispatcher events)
{
    public async Task Execute()
    {
        try { await inbox.UpdateInbox(); }
        catch (ResponseException) { return; }
        events.Enqueue(new RefreshInboxAction(inbox.messages));
    }
}
