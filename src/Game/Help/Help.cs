namespace GinRummy.Game;

/// <summary>The player wants to write to us.</summary>
/// <param name="tags">Tell customer service what it is about.</param>
sealed record OpenHelpshiftConversationAction(params string[] tags) : Action;

/// <summary>The player wants to read a page of the help.</summary>
sealed record RequestHelpPageAction(string publishId, params string[] tags) : Action;

sealed record HelpshiftConfig { public List<HelpshiftFAQ>? FAQs; }

sealed record HelpshiftFAQ
{
    public string clientId = "";
    public int helpshiftId;
    public string? permalink;
}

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
