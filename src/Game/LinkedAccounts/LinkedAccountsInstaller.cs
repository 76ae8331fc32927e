namespace GinRummy.Game;

static class LinkedAccountsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Transient<CheckLinkedAccountProcess>();
        bindings.Map(app => app.AddReducer<AppStartedAction, StoredLoginsReducer>());
    }

    /// <summary>What counts while the game starts.</summary>
    public static void MapStart(DispatcherConfig boot) => boot
        .AddReducer<SceneReadyAction, StoredLoginsReducer>()
        .AddReducer<FacebookTokenValidAction, FacebookTokenValidReducer>()
        .AddReducer<FacebookRequestErrorAction, FacebookTokenInvalidReducer>()
        .Add<ThirdPartyDataLoadingCompleteAction, FacebookDataLoadingSilentLoginCompleteReducer, FollowLinkedPictureCommand>()
        .AddCommand<AppSetupProcessCompleteAction, ShowConnectionStatesCommand>();
}

/// <summary>Lets texts say which accounts are linked.</summary>
sealed class ShowConnectionStatesCommand(LocalizationService texts) : ICommand<AppSetupProcessCompleteAction>
{
    public void Execute(AppState state, AppSetupProcessCompleteAction action)
    {
        Set(LocaleDataKeys.FacebookConnectionState, ThirdPartyConnectFlags.Facebook);
        Set(LocaleDataKeys.AppleConnectionState, ThirdPartyConnectFlags.Apple);

        void Set(string id, ThirdPartyConnectFlags party) => texts.SetLocaleData(id, state.thirdPartyConnections.HasFlag(party) ? "connected" : "disconnected");
    }
}

partial class LocaleDataKeys
{
    public const string FacebookConnectionState = "facebookConnectionState", AppleConnectionState = "appleConnectionState";
}
