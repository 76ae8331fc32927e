namespace GinRummy.Game;

/// <summary>The pages of the help, and the legal ones.</summary>
static class HelpInstaller
{
    public static void Install(Bindings bindings) => bindings.Map(Map);

    static void Map(DispatcherConfig app) => app.AddReducer<UserDataReadyAction, HelpReducer>();
}

sealed class HelpReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        state.helpshiftConfig = action.configuration.helpshift?.FAQs ?? state.helpshiftConfig;
        if (action.configuration.legal is { } legal)
            state.legalConfig = new(legal.terms?.Trim('"'), legal.privacy?.Trim('"'), legal.fairPlay?.Trim('"'), legal.imprint?.Trim('"'));
        return state;
    }
}
