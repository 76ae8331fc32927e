namespace GinRummy.Game;

/// <summary>News from the server that waits until the player has seen it.</summary>
sealed record Message
{
    public string type = "", messageId = "";
    public long creationDate;
    public List<MessageAttributes> attributes = [];
}

sealed record MessageAttributes(string name = "", string? value = null);

/// <summary>Asks for the messages to be reloaded.</summary>
sealed record RequestInboxAction : Action;

partial record VelloranUserData
{
    [Asks("type messageId creationDate attributes {name value}")]
    public List<Message> inbox = [];
}

partial record GameResult { public List<Message> inbox = []; }
