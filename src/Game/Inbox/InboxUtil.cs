using System.Text.RegularExpressions;

namespace GinRummy.Game;

/// <summary>Questions about the server's messages. Where an id may be a pattern, it counts wherever it occurs in the message's id.</summary>
static class InboxUtil
{
    public const string FriendshipAdded = "buddy:friendship:added";

    public static bool IsInInbox(List<Message>? inbox, string messageId, bool useRegex) => IsInInbox(inbox, messageId, useRegex, out _);

    public static bool IsInInbox(List<Message>? inbox, string messageId, bool useRegex, out int count)
    {
        count = (inbox ?? []).Count(message => Fits(message, messageId, useRegex));
        return count > 0;
    }

    public static void RemoveEntries(List<Message>? inbox, IReadOnlyCollection<string> ids, bool useRegex) =>
        inbox?.RemoveAll(message => ids.Any(id => Fits(message, id, useRegex)));

    static bool Fits(Message message, string id, bool useRegex) => useRegex ? Regex.IsMatch(message.messageId, id) : message.messageId == id;

    public static List<Message> GetEntriesByType(List<Message> inbox, string type) => inbox.FindAll(message => message.type == type);

    /// <summary>The first message of the type that says this.</summary>
    public static Message? GetEntriesByTypeAndAttributes(List<Message> inbox, string type, string key, string value) =>
        inbox.Find(message => message.type == type && message.attributes.Contains(new(key, value)));

    /// <summary>Who became a friend since the player last looked.</summary>
    public static List<string> GetNewBuddyIds(List<Message> inbox) =>
    [
        .. from message in GetEntriesByType(inbox, FriendshipAdded)
           let id = message.attributes.Find(attribute => attribute.name == "userId")?.value
           where id != null
           select id,
    ];
}
