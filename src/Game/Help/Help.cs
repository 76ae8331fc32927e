namespace GinRummy.Game;

/// <summary>The player wants to write to us.</summary>
/// <param name="tags">Tell customer service what it is about.</param>
sealed record OpenHelpshiftConversationAction(params string[] tags) : Action;

/// <summary>The player wants to read a page of the help.</summary>
sealed record RequestHelpPageAction(string publishId, params string[] tags) : Action;
