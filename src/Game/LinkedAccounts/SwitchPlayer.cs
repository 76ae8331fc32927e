namespace GinRummy.Game;

/// <summary>The account belongs to another player of ours.</summary>
sealed record AccountNeedsOverwriteAction : Action;

sealed record ConfirmForceAccountAction : Action;

sealed record DeclineForceAccountAction : Action;

/// <summary>Asks whether to continue as the player to whom the account belongs.</summary>
sealed class ForceAccountPopup : PopupScreen<ForceAccountView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, DeclineForceAccountCommand>();
}

partial class PopupNames { public const string ForceAccount = "Popup_Settings_Confirmation"; }

sealed class ForceAccountView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    : YesNoView(canvas, "account.switch", popup, events, new ConfirmForceAccountAction(), new DeclineForceAccountAction());

sealed class AskForceAccountCommand(IPopupService popups) : ICommand<AccountNeedsOverwriteAction>
{
    public void Execute(AppState state, AccountNeedsOverwriteAction action) => popups.ShowSurely(PopupNames.ForceAccount);
}

/// <summary>The back key also means no. Otherwise the screen below would wait forever.</summary>
sealed class DeclineForceAccountCommand(Popup popup, IEventStreamDispatcher events) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        popup.Close();
        events.Enqueue(new DeclineForceAccountAction());
    }
}

/// <summary>The player continues as the one to whom the account belongs.</summary>
sealed class ForceAccountOverwriteReducer : IReducer<ConfirmForceAccountAction>
{
    public AppState Reduce(AppState state, ConfirmForceAccountAction action) => state with
    {
        thirdPartyConnections = ThirdPartyConnectFlags.None,
        appleConnect = state.connectingThirdPartyType == ThirdPartyConnectFlags.Apple ? state.appleConnect : default,
        connectionProgressState = ThirdPartyConnectionState.Connecting,
    };
}

sealed class ForceAccountOverwriteCommand(FacebookService facebook, ConnectFacebookAccountProcess connection)
    : ICommand<ConfirmForceAccountAction>
{
    public void Execute(AppState state, ConfirmForceAccountAction action)
    {
        if (state.connectingThirdPartyType != ThirdPartyConnectFlags.Facebook) facebook.Logout();
        connection.Execute(state.LoginToLink(facebook), force: true).Forget();
    }
}

/// <summary>The account to whose player the game has switched.</summary>
/// <param name="place">Where the former player began to link it.</param>
sealed record SwitchedAccount(ThirdPartyConnectFlags account, string? place, string? facebookId, AppleConnectData apple);

/// <summary>Goes on with the account that the former player began to link: next, its name and picture are copied.</summary>
sealed class SwitchedAccountReducer(SwitchedAccount? switched = null) : IReducer<AppSetupProcessCompleteAction>
{
    public AppState Reduce(AppState state, AppSetupProcessCompleteAction action)
    {
        if (switched == null || state.connectionProgressState == ThirdPartyConnectionState.NotAuthenticated) return state;
        state.connectionProgressState = ThirdPartyConnectionState.Connected;
        state.connectingThirdPartyType = switched.account;
        state.thirdPartyLoginEntryPoint = switched.place;
        state.facebook.userId = switched.facebookId;
        state.appleConnect = switched.apple;
        return state;
    }
}

partial struct AppState
{
    /// <summary>The account that is being linked. If another player is signed in now, it is theirs.</summary>
    public readonly SwitchedAccount? SwitchedAccount => connectionProgressState != ThirdPartyConnectionState.Connecting ? null
        : new(connectingThirdPartyType, thirdPartyLoginEntryPoint, facebook.userId, appleConnect);
}
