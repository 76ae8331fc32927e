namespace GinRummy.Game;

/// <summary>The player wants to link an account.</summary>
/// <param name="thirdPartyLoginEntryPoint">One of <see cref="ThirdPartyConnectEntryPoint"/>.</param>
sealed record RequestThirdPartyVLConnectAction(
    ThirdPartyConnectFlags login, string thirdPartyLoginEntryPoint, IEnumerable<string>? additionalPermissions = null) : Action;

/// <summary>Where players begin to link an account. Our statistics use the same words.</summary>
static class ThirdPartyConnectEntryPoint
{
    public const string
        Settings = "settings", Onboarding = "onboarding", Profile = "profile", ProfileForcedUpdate = "profile_forced_update",
        Social = "social", Migration = "migration", TokenExpired = "token_expired", Campaign = "crm_campaign";

    /// <summary>Whether the player goes home once the account is linked, instead of back to where they began.</summary>
    public static bool EndsAtHome(string? place) => place is TokenExpired or ProfileForcedUpdate;
}

sealed record AppleLoginSuccessAction(AccountLogin login) : Action;

sealed record AppleLoginFailedAction(string error) : Action;

/// <summary>The player has signed in. The server hasn't agreed yet.</summary>
sealed record VLInitialThirdPartyConnectCompleteAction : Action, IMayGoUnheard;

/// <summary>The account is linked, and the player's document is here. It may be that of a different player than before.</summary>
sealed record AccountThirdPartyConnectedAction : Action;

sealed record AccountThirdPartyConnectionFailedAction : Action;

/// <summary>The server hasn't answered yet, and the player needn't wait any longer.</summary>
sealed record LinkingUnansweredAction : Action;

/// <summary>The player has changed their mind. <see cref="ThirdPartyVLConnectErrorAction"/> follows if they were signing in.</summary>
sealed record ThirdPartyVLConnectCanceledAction : Action, IMayGoUnheard;

/// <summary>The player hasn't signed in, for whatever reason.</summary>
sealed record ThirdPartyVLConnectErrorAction(string error) : Action, IMayGoUnheard;

sealed class StartThirdPartyVLConnectReducer : IReducer<RequestThirdPartyVLConnectAction>
{
    public AppState Reduce(AppState state, RequestThirdPartyVLConnectAction action) =>
        state with { connectingThirdPartyType = action.login, thirdPartyLoginEntryPoint = action.thirdPartyLoginEntryPoint };
}

sealed class StartThirdPartyVLConnectCommand(FacebookService facebook, AccountWindow window, IEventStreamDispatcher events)
    : ICommand<RequestThirdPartyVLConnectAction>
{
    public void Execute(AppState state, RequestThirdPartyVLConnectAction action)
    {
        if (action.login == ThirdPartyConnectFlags.Facebook) facebook.Connect(action.additionalPermissions).Forget();
        else if (action.login == ThirdPartyConnectFlags.Apple) ConnectApple().Forget();
    }

    async Task ConnectApple()
    {
        try
        {
            var login = await window.SignIn();
            events.Enqueue(login == null ? new AppleLoginFailedAction(FacebookService.LoginCancelled) : new AppleLoginSuccessAction(login));
        }
        catch (ResponseException error) { events.Enqueue(new AppleLoginFailedAction(error.Message)); }
    }
}

sealed class ThirdPartyConnectErrorCommand(IEventStreamDispatcher events)
    : ICommand<FacebookConnectErrorAction>, ICommand<AppleLoginFailedAction>
{
    public void Execute(AppState state, FacebookConnectErrorAction action) => Tell(action.error);
    public void Execute(AppState state, AppleLoginFailedAction action) => Tell(action.error);

    void Tell(string error)
    {
        if (error == FacebookService.LoginCancelled) events.Enqueue(new ThirdPartyVLConnectCanceledAction());
        else events.Enqueue(new ShowGenericErrorAction(AppError.AccountNotReached));
        events.Enqueue(new ThirdPartyVLConnectErrorAction(error));
    }
}

partial record AppError
{
    public static readonly AppError AccountNotReached = new() { Text = "error.account" };
}

sealed class ThirdPartyConnectedReducer : IReducer<FacebookConnectedAction>, IReducer<AppleLoginSuccessAction>
{
    public AppState Reduce(AppState state, FacebookConnectedAction action)
    {
        state.facebook.userId = action.accessToken.userId;
        return Begin(state);
    }

    public AppState Reduce(AppState state, AppleLoginSuccessAction action) =>
        Begin(state with { appleConnect = new(action.login.id, action.login.name, action.login.token) });

    static AppState Begin(AppState state) => state with
    {
        connectionProgressState = ThirdPartyConnectionState.Connecting,
        nextScene = ThirdPartyConnectEntryPoint.EndsAtHome(state.thirdPartyLoginEntryPoint) ? SceneNames.Home : state.currentScene,
    };
}

/// <summary>Leads to the screen that links the account.</summary>
sealed class ConnectVLAccountToThirdPartyCommand(SceneService scenes, IEventStreamDispatcher events) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        events.Enqueue(new VLInitialThirdPartyConnectCompleteAction());
        scenes.Open(SceneNames.FacebookLogin, addToHistory: state.nextScene == state.currentScene);
    }
}

/// <summary>
/// Signs in to the game's server with the account. Only the server's own word says whether it is linked, so it is asked until it gives one,
/// even if the player has gone on.
/// </summary>
sealed class ConnectFacebookAccountProcess(
    Lazy<ITokenService> tokens, LocalStorage storage, LoadUserDataProcess userData, Mutations mutations, AnswerTimeout timeout,
    Toasts toasts, Stage stage, IEventStreamDispatcher events)
{
    /// <summary>Seconds until the server is asked again. It must be sooner than the game would sign in a guest instead.</summary>
    const float Pause = 1;

    /// <param name="force">The player to whom the account belongs replaces the one on this device.</param>
    public async Task Execute(ThirdPartyTokenData login, bool force)
    {
        // The server may have refused an earlier try while this one was beginning. The login is forgotten then.
        if (login.token == null) events.Enqueue(new AccountThirdPartyConnectionFailedAction());
        else
            try { await timeout.For(mutations.Once($"link {login.token} {force}", () => Link(login, force))); }
            catch (OperationCanceledException) { events.Enqueue(new LinkingUnansweredAction()); }
    }

    /// <summary>
    /// Players who have stopped waiting may be waiting again when the answer comes. If not, they can't be asked whether to switch to the
    /// account's player, and the linking has failed.
    /// </summary>
    async Task Link(ThirdPartyTokenData login, bool force)
    {
        string? status;
        while ((status = await SignIn(login, force)) == null) await stage.Delay(Pause);
        if (status == "SUCCESS")
        {
            await userData.Reload();
            events.Enqueue(new AccountThirdPartyConnectedAction());
            return;
        }
        var isWaiting = stage.Scenes[SceneNames.FacebookLogin] is { IsLeft: false };
        if (!isWaiting) toasts.Tell("patience.refused", Toast.LongSeconds);
        events.Enqueue(isWaiting && status == "ACCOUNTS_NOT_LINKABLE"
            ? new AccountNeedsOverwriteAction() : new AccountThirdPartyConnectionFailedAction());
    }

    /// <returns>What the server says, if it says anything.</returns>
    async Task<string?> SignIn(ThirdPartyTokenData login, bool force)
    {
        storage.SetActiveThirdPartyToken(login);
        // If the game ends before the answer is here, the next start has to know.
        await storage.SaveFirst();
        try { await tokens.Value.RefreshToken(force); }
        catch (RefreshTokenException refusal) { return refusal.TokenResponse?.status; }
        // If another sign-in was refused in the meantime, the login has been forgotten, and this one has signed in a guest.
        var isSignedIn = storage.GetThirdPartyTokenString() == login.token;
        // From now on the device is enough. The login would also link a new guest, if this player were deleted on another device.
        storage.SetActiveThirdPartyToken(null);
        return isSignedIn ? "SUCCESS" : null;
    }
}

sealed class AccountLinkReducer : IReducer<AccountNeedsOverwriteAction>, IReducer<AccountThirdPartyConnectedAction>
{
    public AppState Reduce(AppState state, AccountNeedsOverwriteAction action) =>
        state with { connectionProgressState = ThirdPartyConnectionState.NeedsOverwrite };

    public AppState Reduce(AppState state, AccountThirdPartyConnectedAction action) => state with
    {
        connectionProgressState = ThirdPartyConnectionState.Idle,
        thirdPartyConnections = state.thirdPartyConnections | state.connectingThirdPartyType,
        previousFacebookLoginData = default,
    };
}

/// <summary>Keeps the login, so that the next start can ask the account whether it is still valid.</summary>
sealed class RememberLoginCommand(ILocalStorage storage, FacebookService facebook)
    : ICommand<AccountThirdPartyConnectedAction>, ICommand<NewUserIdAction>
{
    public void Execute(AppState state, AccountThirdPartyConnectedAction action) => Remember(state, state.userProfile?.serverUserId);

    /// <summary>The account's own player has been signed in. Their game begins with this login.</summary>
    public void Execute(AppState state, NewUserIdAction action)
    {
        if (state.SwitchedAccount != null) Remember(state, action.userId);
    }

    void Remember(AppState state, string? player)
    {
        storage.Set(StoredLogins.Owner, player);
        storage.SetFacebookToken(facebook.Token);
        storage.SetAppleLoginData(state.appleConnect);
    }
}

/// <summary>
/// Forgets the login of an account that isn't linked after all. Otherwise the game would go on signing in with it.
/// </summary>
sealed class ForgetLoginReducer : IReducer<DeclineForceAccountAction>, IReducer<AccountThirdPartyConnectionFailedAction>
{
    public AppState Reduce(AppState state, DeclineForceAccountAction action) => Forget(state);
    public AppState Reduce(AppState state, AccountThirdPartyConnectionFailedAction action) => Forget(state);

    static AppState Forget(AppState state) => state.IsNewLink(ThirdPartyConnectFlags.Apple) ? state with { appleConnect = default } : state;
}

sealed class ForgetLoginCommand(ILocalStorage storage, FacebookService facebook, IEventStreamDispatcher events)
    : ICommand<DeclineForceAccountAction>, ICommand<AccountThirdPartyConnectionFailedAction>
{
    public void Execute(AppState state, DeclineForceAccountAction action)
    {
        Forget(state);
        events.Enqueue(new ThirdPartyVLConnectCanceledAction());
    }

    public void Execute(AppState state, AccountThirdPartyConnectionFailedAction action) => Forget(state);

    void Forget(AppState state)
    {
        storage.SetAppleLoginData(state.appleConnect);
        if (state.IsNewLink(ThirdPartyConnectFlags.Facebook)) facebook.Logout();
        storage.SetActiveThirdPartyToken(null);
    }
}

partial struct AppState
{
    /// <summary>Whether the account was being linked for the first time.</summary>
    public readonly bool IsNewLink(ThirdPartyConnectFlags party) =>
        connectingThirdPartyType == party && !thirdPartyConnections.HasFlag(party);

    /// <summary>The login that is sent to the server to link the account.</summary>
    public readonly ThirdPartyTokenData LoginToLink(FacebookService facebook) =>
        connectingThirdPartyType == ThirdPartyConnectFlags.Apple
            ? new("APPLE", appleConnect.token) : new("FB", facebook.Token?.tokenString);
}
