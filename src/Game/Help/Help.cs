namespace GinRummy.Game;

/// <summary>The player wants to write to us.</summary>
/// <param name="tags">Tell customer service what it is about.</param>
sealed class OpenHelpshiftConversationAction(params string[] tags) : Action
{
    public readonly string[] tags = tags;
}

/// <summary>The player wants to read a page of the help.</summary>
sealed class RequestHelpPageAction(string publishId, params string[] tags) : Action
{
    public readonly string publishId = publishId;
    public readonly string[] tags = tags;
}
