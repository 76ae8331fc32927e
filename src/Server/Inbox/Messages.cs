namespace GinRummy.Server;

/// <summary>News that waits in a player's inbox until they have seen it, such as a table that opened or a new friend.</summary>
sealed record Message(string Type, string MessageId, long CreationDate, Attribute[] Attributes);

sealed record Attribute(string Name, string Value);

partial class Player
{
    public List<Message> Inbox { get; set; } = [];
}

partial class World
{
    public Messages Messages => field ??= new(this);
}

/// <summary>Puts messages into the players' inboxes. Computer players get none.</summary>
sealed class Messages(World world)
{
    /// <summary>Adds a message, in place of an older one with the same id, and makes the player's client load it.</summary>
    public void Add(Player player, string type, string id, params Attribute[] attributes)
    {
        if (player.Computer != null) return;
        player.Inbox.RemoveAll(message => message.MessageId == id);
        player.Inbox.Add(new(type, id, world.Now, attributes));
        RefreshInbox(player);
    }

    /// <summary>Makes a player's client load their inbox. One push is enough, however many messages there are.</summary>
    public void RefreshInbox(Player player)
    {
        const string News = "inbox_message_added";
        if (player.Computer != null) return;
        player.Unseen.RemoveAll(push => push.Key == News);
        world.Pushes.Send(player, News, null);
    }
}

partial class Me
{
    public IEnumerable<Message> Inbox => visit.Player.Inbox;
}

partial class Mutation
{
    [Asked]
    public bool DeleteInboxMessages(string[]? messagesIds)
    {
        var player = visit.Player;
        foreach (var message in player.Inbox.FindAll(message => messagesIds?.Contains(message.MessageId) == true))
        {
            player.Inbox.Remove(message);
            // Whoever has met a new friend would be surprised to hear of them later.
            if (message.Type == Relations.NewFriend) Relations.ForgetNews(player, message.Attributes[0].Value);
        }
        return true;
    }
}
