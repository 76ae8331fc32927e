namespace GinRummy.Game;

/// <summary>The help pages and the legal pages.</summary>
static class HelpInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<HelpshiftService>();
        bindings.Single<FeedbackShortcut>();
        bindings.Link("goto=helpshift", Follow);
        bindings.Link("goto=faq", Follow);
        bindings.Map(app => app
            .Add<UserDataReadyAction, HelpReducer, TagPlayerCommand>()
            .AddCommand<GiveFeedbackAction, GiveFeedbackCommand>()
            .AddCommand<RequestHelpAction, OpenHelpCommand>()
            .AddCommand<RequestHelpPageAction, OpenHelpCommand>()
            .AddCommand<OpenHelpshiftConversationAction, OpenHelpCommand>());
    }

    /// <summary>"publishid" is a page; without one, the help opens at its beginning. "tags" say what it is about.</summary>
    static Action Follow(ParsedDeeplink link)
    {
        var tags = link["tags"]?.Split(',') ?? [];
        return link["publishid"] is { Length: > 0 } page ? new RequestHelpPageAction(page, tags) : new RequestHelpAction(tags: tags);
    }
}

sealed class HelpReducer(RunTimeConfigService settings) : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        if (action.configuration.helpshift?.FAQs is { } pages)
            state.helpshiftConfig = pages.ConvertAll(page => page with { permalink = Page(page.permalink) });
        if (action.configuration.legal is { } legal)
            state.legalConfig = new(Page(legal.terms), Page(legal.privacy), Page(legal.fairPlay), Page(legal.imprint));
        return state;

        string? Page(string? address) => string.IsNullOrEmpty(address) ? null : settings.PageAt(address.Trim('"'));
    }
}

/// <summary>
/// Tells customer service about players who aren't automatically refunded the entry for a failed match, because they may ask for it.
/// </summary>
sealed class TagPlayerCommand(HelpshiftService help) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        if (!action.userData.autoRefundsForGamesEnabled) help.AddTags("auto refund blocked");
    }
}

sealed class OpenHelpCommand(HelpshiftService help, DeviceConfig device, RunTimeConfigService settings)
    : ICommand<RequestHelpAction>, ICommand<RequestHelpPageAction>, ICommand<OpenHelpshiftConversationAction>
{
    const string Conversation = "conversation";

    public void Execute(AppState state, RequestHelpAction action) =>
        Open(state, [.. state.userProfile?.customerServiceUserCategories ?? [], .. action.tags], $"{action.faqId}",
            page => page.clientId == $"{action.faqId}");

    public void Execute(AppState state, RequestHelpPageAction action)
    {
        if (action.publishId.Equals(Conversation, StringComparison.OrdinalIgnoreCase))
            Execute(state, new OpenHelpshiftConversationAction(action.tags));
        // Games that are too old get no list of the pages. So this one is known by its address.
        else if (action.publishId == device.forcedUpdateHelpshiftPublishId)
        {
            help.AddTags(action.tags);
            help.Open("page " + action.publishId, settings.PageAt(action.publishId));
        }
        else Open(state, action.tags, "page " + action.publishId, page => $"{page.helpshiftId}" == action.publishId);
    }

    public void Execute(AppState state, OpenHelpshiftConversationAction action) =>
        Open(state, action.tags, "a " + Conversation, page => page.clientId == $"{HelpSection.Root}");

    void Open(AppState state, IEnumerable<string> tags, string what, Predicate<HelpshiftFAQ> isMeant)
    {
        help.AddTags(tags);
        if (state.helpshiftConfig == null) Log.Warn("Missing helpshift config");
        else if (state.helpshiftConfig.Find(isMeant) is not { } page) Log.Warn("Missing section config for " + what);
        else
        {
            help.Login(state.userProfile);
            help.Open(what, page.permalink);
        }
    }
}
