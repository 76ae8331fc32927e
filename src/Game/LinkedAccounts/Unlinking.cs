namespace GinRummy.Game;

/// <summary>The player is sure that they want to unlink the account.</summary>
sealed record ConfirmFacebookVlLogoutAction : Action;

sealed record CancelFacebookVlLogoutAction : Action, IMayGoUnheard;

/// <summary>The account is no longer linked on this device. The server still knows who owns it.</summary>
sealed record FacebookVlDisconnectedAction : Action, IMayGoUnheard;

/// <summary>Asks whether to unlink the account.</summary>
sealed class LogoutPopup : PopupScreen<LogoutView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string LogoutConfirmation = "Popup_Settings_Logout_Confirmation"; }

sealed class LogoutView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    : YesNoView(canvas, "account.unlink", popup, events, new ConfirmFacebookVlLogoutAction(), new CancelFacebookVlLogoutAction());

sealed class FacebookVlLogoutCommand(FacebookService facebook) : ICommand<ConfirmFacebookVlLogoutAction>
{
    public void Execute(AppState state, ConfirmFacebookVlLogoutAction action) => facebook.Logout();
}

sealed class FacebookDisconnectedReducer : IReducer<FacebookDisconnectedAction>
{
    public AppState Reduce(AppState state, FacebookDisconnectedAction action) =>
        state with { thirdPartyConnections = state.thirdPartyConnections & ~ThirdPartyConnectFlags.Facebook };
}

sealed class FacebookDisconnectedCommand(ILocalStorage storage, IEventStreamDispatcher events) : ICommand<FacebookDisconnectedAction>
{
    public void Execute(AppState state, FacebookDisconnectedAction action)
    {
        storage.SetFacebookToken(null);
        events.Enqueue(new FacebookVlDisconnectedAction());
    }
}
