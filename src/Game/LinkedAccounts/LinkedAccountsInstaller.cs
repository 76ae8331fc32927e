namespace GinRummy.Game;

/// <summary>Outside accounts, through which players get back to their game on another device.</summary>
static class LinkedAccountsInstaller
{
    /// <summary>The scenes in which a link may ask the player to link an account.</summary>
    static readonly string[] AskingScenes =
    [
        SceneNames.Home, SceneNames.Shop, SceneNames.Social, SceneNames.AppInbox, SceneNames.Inventory, SceneNames.TableSelection,
        SceneNames.Leagues, SceneNames.Missions, SceneNames.Challenges, SceneNames.PlayerProfile,
    ];

    public static void Install(Bindings bindings)
    {
        bindings.Single<AccountWindow>();
        bindings.Single<FacebookService>();
        bindings.Single<LoadFacebookDataProcess>();
        bindings.Single<LinkedPicture>();
        bindings.Transient<CheckLinkedAccountProcess>();
        bindings.Transient<ConnectFacebookAccountProcess>();
        bindings.Screen<LinkingScene>(SceneNames.FacebookLogin);
        bindings.Screen<LoginExpiredScene>(SceneNames.FacebookReauthenticate, SceneKind.OpensByName | SceneKind.EndsStart);
        bindings.Screen<ProfileUpdateScene>(SceneNames.PlayerProfileForcedUpdate, SceneKind.OpensByName | SceneKind.EndsStart);
        bindings.Screen<AccountPopup>(PopupNames.AccountWindow);
        bindings.Screen<ForceAccountPopup>(PopupNames.ForceAccount);
        bindings.Screen<LogoutPopup>(PopupNames.LogoutConfirmation);
        bindings.Instance(new SceneWhenDue(SceneNames.FacebookReauthenticate,
            state => state.connectionProgressState == ThirdPartyConnectionState.NotAuthenticated));
        bindings.Instance(new SceneWhenDue(SceneNames.PlayerProfileForcedUpdate, state => state.userProfile?.shouldUpdateProfile == true));
        bindings.Link("action=fbconnect", _ => new FacebookConnectDeeplinkAction(), AskingScenes);
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddReducer<AppStartedAction, StoredLoginsReducer>()
        .AddCommand<NewUserIdAction, RememberLoginCommand>()
        .AddCommand<FacebookConnectDeeplinkAction, FacebookConnectDeeplinkCommand>()
        .Add<RequestThirdPartyVLConnectAction, StartThirdPartyVLConnectReducer, StartThirdPartyVLConnectCommand>()
        .Add<FacebookConnectedAction, ThirdPartyConnectedReducer, ConnectVLAccountToThirdPartyCommand>()
        .Add<AppleLoginSuccessAction, ThirdPartyConnectedReducer, ConnectVLAccountToThirdPartyCommand>()
        .AddCommand<FacebookConnectErrorAction, ThirdPartyConnectErrorCommand>()
        .AddCommand<AppleLoginFailedAction, ThirdPartyConnectErrorCommand>()
        .AddReducer<AccountNeedsOverwriteAction, AccountLinkReducer>()
        .Add<AccountThirdPartyConnectedAction, AccountLinkReducer, RememberLoginCommand>()
        .AddCommand<AccountThirdPartyConnectedAction, ShowConnectionStatesCommand>()
        .Add<ConfirmForceAccountAction, ForceAccountOverwriteReducer, ForceAccountOverwriteCommand>()
        .Add<DeclineForceAccountAction, ForgetLoginReducer, ForgetLoginCommand>()
        .Add<AccountThirdPartyConnectionFailedAction, ForgetLoginReducer, ForgetLoginCommand>()
        .AddCommand<ConfirmFacebookVlLogoutAction, FacebookVlLogoutCommand>()
        .Add<FacebookDisconnectedAction, FacebookDisconnectedReducer, FacebookDisconnectedCommand>()
        .AddCommand<FacebookRequestErrorAction, ResetFacebookAccessTokenCommand>();

    /// <summary>Adds the part of the game's start that deals with linked accounts.</summary>
    public static void MapStart(DispatcherConfig boot) => boot
        .AddReducer<SceneReadyAction, StoredLoginsReducer>()
        .AddReducer<LinkedPlayerGoneAction, LinkedPlayerGoneReducer>()
        .AddReducer<FacebookTokenValidAction, FacebookTokenValidReducer>()
        .AddReducer<FacebookRequestErrorAction, FacebookTokenInvalidReducer>()
        .Add<ThirdPartyDataLoadingCompleteAction, FacebookDataLoadingSilentLoginCompleteReducer, FollowLinkedPictureCommand>()
        .Add<AppSetupProcessCompleteAction, SwitchedAccountReducer, ShowConnectionStatesCommand>();
}

/// <summary>A link asks the player to link an account.</summary>
sealed record FacebookConnectDeeplinkAction : Action;

sealed class FacebookConnectDeeplinkCommand(IEventStreamDispatcher events) : ICommand<FacebookConnectDeeplinkAction>
{
    public void Execute(AppState state, FacebookConnectDeeplinkAction action)
    {
        if (AccountLinking.IsOpen(state))
            events.Enqueue(new RequestThirdPartyVLConnectAction(ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.Campaign));
    }
}

/// <summary>Forgets the login once the account says that it has ended.</summary>
sealed class ResetFacebookAccessTokenCommand(FacebookService facebook) : ICommand<FacebookRequestErrorAction>
{
    public void Execute(AppState state, FacebookRequestErrorAction action)
    {
        if (action.IsLoginOver) facebook.SetAccessToken(null);
    }
}

sealed class ShowConnectionStatesCommand(LocalizationService texts) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => texts.ShowConnections(state);
}

static class ConnectionTexts
{
    /// <summary>Lets texts say which accounts are linked.</summary>
    public static void ShowConnections(this LocalizationService texts, AppState state)
    {
        texts.SetLocaleData(
            (LocaleDataKeys.FacebookConnectionState, Say(ThirdPartyConnectFlags.Facebook)),
            (LocaleDataKeys.AppleConnectionState, Say(ThirdPartyConnectFlags.Apple)),
            (LocaleDataKeys.FriendsAreLinked, state.thirdPartyConnections.HasFlag(ThirdPartyConnectFlags.Facebook)));

        string Say(ThirdPartyConnectFlags party) => state.thirdPartyConnections.HasFlag(party) ? "connected" : "disconnected";
    }
}

partial class LocaleDataKeys
{
    public const string
        FacebookConnectionState = "facebookConnectionState",
        AppleConnectionState = "appleConnectionState",
        FriendsAreLinked = "social.buddies.facebookConnected",
        LinkedParty = "thirdPartyConnecting",
        LinkingProgress = "facebookLoginProgress";
}
