namespace GinRummy.Game;

/// <summary>The pages of the help, and the legal ones.</summary>
static class HelpInstaller
{
    public static void Install(Bindings bindings) => bindings.Map(Map);

    static void Map(DispatcherConfig app) => app.AddReducer<UserDataReadyAction, HelpReducer>();
}

sealed class HelpReducer(RunTimeConfigService settings) : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        state.helpshiftConfig = action.configuration.helpshift?.FAQs ?? state.helpshiftConfig;
        if (action.configuration.legal is { } legal)
            state.legalConfig = new(Page(legal.terms), Page(legal.privacy), Page(legal.fairPlay), Page(legal.imprint));
        return state;

        string? Page(string? address) => string.IsNullOrEmpty(address) ? null : settings.PageAt(address.Trim('"'));
    }
}
