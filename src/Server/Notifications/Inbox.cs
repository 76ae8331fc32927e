namespace GinRummy.Server;

/// <summary>A short notice that waits until the player has seen it, such as a table that opened or a new friend.</summary>
sealed record Notice(string Type, string MessageId, long CreationDate, Attribute[] Attributes);

sealed record Attribute(string Name, string Value);

partial class Player
{
    public List<Notice> Inbox { get; set; } = [];
}

partial class Me
{
    public IEnumerable<Notice> Inbox => visit.Player.Inbox;
}

partial class Mutation
{
    [Asked]
    public bool DeleteInboxMessages(string[]? messagesIds)
    {
        visit.Player.Inbox.RemoveAll(notice => messagesIds?.Contains(notice.MessageId) == true);
        return true;
    }
}
