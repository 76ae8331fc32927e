namespace GinRummy.Game;

/// <summary>How the game sounds and moves, how the cards lie, and buttons for everything that is needed once in a while.</summary>
sealed class SettingsScene : SceneScreen<SettingsView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, SettingsSceneReadyCommand>()
        .AddCommand<BackButtonAction, BackCommand>()
        .Add<SetArchLayoutAction, CardLayoutReducer, StoreCardLayoutCommand>()
        .Add<SetStraightLayoutAction, CardLayoutReducer, StoreCardLayoutCommand>()
        .Add<SetMeldProtectionAction, SetMeldProtectionReducer, StoreMeldProtectionSettingsCommand>()
        .AddCommand<PerformanceSettingsChangedAction, ChangePerformanceModeCommand>()
        .AddCommand<PerformanceSettingsChangedAction, SetFrameRateCommand>()
        .AddCommand<TermsClickAction, ShowLegalPageCommand>()
        .AddCommand<PrivacyClickAction, ShowLegalPageCommand>()
        .AddCommand<ImprintClickAction, ShowLegalPageCommand>()
        .AddCommand<RequestThirdPartyVLConnectAction, BlockSettingsCommand>()
        .AddCommand<ThirdPartyVLConnectCanceledAction, BlockSettingsCommand>()
        .AddCommand<ThirdPartyVLConnectErrorAction, BlockSettingsCommand>()
        .AddCommand<AccountThirdPartyConnectedAction, BlockSettingsCommand>()
        .AddCommand<FacebookVlDisconnectedAction, FacebookVlDisconnectedCommand>()
        .AddCommand<RequestDebugAction, RequestDebugCommand>();

    protected override void Install(Bindings bindings) => bindings.AddTopBar(leadsBack: true);
}

sealed record TermsClickAction : Action;

sealed record PrivacyClickAction : Action;

sealed record ImprintClickAction : Action;

/// <summary>The version was tapped, which only testers do.</summary>
sealed record RequestDebugAction : Action;

sealed class SettingsSceneReadyCommand(SettingsView view, ILocalStorage storage) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        view.Show(state, storage.Get(BootSettings.PerformanceMode));
    }
}

sealed class ShowLegalPageCommand(Browser browser) : ICommand<TermsClickAction>, ICommand<PrivacyClickAction>, ICommand<ImprintClickAction>
{
    public void Execute(AppState state, TermsClickAction action) => browser.Open(state.legalConfig?.terms);
    public void Execute(AppState state, PrivacyClickAction action) => browser.Open(state.legalConfig?.privacy);
    public void Execute(AppState state, ImprintClickAction action) => browser.Open(state.legalConfig?.imprint);
}

sealed class RequestDebugCommand(RunTimeConfigService settings, SceneService scenes) : ICommand<RequestDebugAction>
{
    public void Execute(AppState state, RequestDebugAction action)
    {
        if (settings.CurrentConfig.allowDebug) scenes.Open(SceneNames.Debug);
    }
}
