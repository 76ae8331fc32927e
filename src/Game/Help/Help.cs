namespace GinRummy.Game;

/// <summary>A part of the help. The server says which page it is on.</summary>
enum HelpSection { Root, ShopError }

/// <summary>The player wants to read the help.</summary>
/// <param name="tags">Tell customer service what it is about, besides who the player is.</param>
sealed record RequestHelpAction(HelpSection faqId = HelpSection.Root, params string[] tags) : Action;

/// <summary>The player wants to read a page of the help.</summary>
/// <param name="publishId">The page's number, or "conversation" to write to us.</param>
sealed record RequestHelpPageAction(string publishId, params string[] tags) : Action;

/// <summary>The player wants to write to us.</summary>
/// <param name="tags">Tell customer service what it is about.</param>
sealed record OpenHelpshiftConversationAction(params string[] tags) : Action;

sealed record HelpshiftConfig { public List<HelpshiftFAQ>? FAQs; }

/// <param name="clientId">One of <see cref="HelpSection"/>.</param>
/// <param name="permalink">Its page on the web.</param>
sealed record HelpshiftFAQ(string clientId = "", int helpshiftId = 0, string? permalink = null);

/// <summary>Addresses of the legal pages.</summary>
sealed record LegalConfig(string? terms = null, string? privacy = null, string? fairPlay = null, string? imprint = null);

partial record VelloranConfiguration
{
    public HelpshiftConfig? helpshift;
    public LegalConfig? legal;
}

partial struct AppState
{
    public List<HelpshiftFAQ>? helpshiftConfig;
    public LegalConfig? legalConfig;
}
