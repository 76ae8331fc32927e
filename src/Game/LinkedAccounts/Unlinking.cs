namespace GinRummy.Game;

/// <summary>The player is sure that they want to unlink the account.</summary>
sealed record ConfirmFacebookVlLogoutAction : Action;

sealed record CancelFacebookVlLogoutAction : Action, IMayGoUnheard;

/// <summary>The account is no longer linked on this device. The server still knows who owns it.</summary>
sealed record FacebookVlDisconnectedAction : Action, IMayGoUnheard;

/// <summary>Asks whether to continue as the player to whom the account belongs.</summary>
sealed class ForceAccountPopup : PopupScreen<ForceAccountView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, DeclineForceAccountCommand>();
}

/// <summary>Asks whether to unlink the account.</summary>
sealed class LogoutPopup : PopupScreen<LogoutView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames
{
    public const string ForceAccount = "Popup_Settings_Confirmation", LogoutConfirmation = "Popup_Settings_Logout_Confirmation";
}

sealed class ForceAccountView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    : YesNoView(canvas, "account.switch", popup, events, new ConfirmForceAccountAction(), new DeclineForceAccountAction());

sealed class LogoutView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    : YesNoView(canvas, "account.unlink", popup, events, new ConfirmFacebookVlLogoutAction(), new CancelFacebookVlLogoutAction());

/// <summary>A question with two answers. Either answer first closes the popup.</summary>
abstract class YesNoView
{
    /// <param name="question">The beginning of the keys of its texts.</param>
    protected YesNoView(SceneObject canvas, string question, Popup popup, IEventStreamDispatcher events, Action yes, Action no)
    {
        var panel = canvas.AddDialog();
        panel.AddTitle(question + ".title");
        panel.AddBody(question + ".body");
        var (decline, confirm) = panel.AddChoice(question + ".no", question + ".yes");
        decline.OnClick(() => Answer(no));
        confirm.OnClick(() => Answer(yes));

        void Answer(Action answer)
        {
            popup.Close();
            events.Enqueue(answer);
        }
    }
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
