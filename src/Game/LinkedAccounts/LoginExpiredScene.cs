namespace GinRummy.Game;

/// <summary>The login of the linked account has ended: the player signs in there again, or continues as a guest.</summary>
sealed class LoginExpiredScene : SceneScreen<LoginExpiredView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<FacebookConnectTriggeredAction, SignInAgainCommand>()
        .AddCommand<ThirdPartyVLConnectCanceledAction, SignInAgainCommand>()
        .AddCommand<ThirdPartyVLConnectErrorAction, SignInAgainCommand>()
        .Add<ReauthenticateGuestAction, ReauthenticateGuestReducer, GoOnAsGuestCommand>();
}

sealed record FacebookConnectTriggeredAction : Action;

sealed record ReauthenticateGuestAction : Action;

sealed class LoginExpiredView
{
    readonly Button signIn, guest;

    public LoginExpiredView(SceneObject canvas, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Night);
        var panel = canvas.AddColumn(16).Size(400, 560);
        var place = panel.AddPlace(220);
        place.Add<Image>("Rays").Show(Festive.Rays).Size(420, 420).Object.Opacity = 0.35f;
        place.AddPicture("Account", 170);
        panel.AddTitle("account.expired.title");
        panel.AddBody("account.expired.body");
        panel.AddPlace(16);
        signIn = panel.AddButton("account.expired.again").OnClick(() => events.Enqueue(new FacebookConnectTriggeredAction()));
        guest = panel.AddButton("account.expired.guest", ButtonKind.Quiet).OnClick(() => events.Enqueue(new ReauthenticateGuestAction()));
    }

    public void SetBusy(bool isBusy)
    {
        signIn.SetBusy(isBusy);
        guest.Interactable = !isBusy;
    }
}

sealed class SignInAgainCommand(LoginExpiredView view, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<FacebookConnectTriggeredAction>, ICommand<ThirdPartyVLConnectCanceledAction>, ICommand<ThirdPartyVLConnectErrorAction>
{
    public void Execute(AppState state, FacebookConnectTriggeredAction action)
    {
        view.SetBusy(true);
        events.Enqueue(new RequestThirdPartyVLConnectAction(
            ThirdPartyConnectFlags.Facebook, ThirdPartyConnectEntryPoint.TokenExpired, state.previousFacebookLoginData.permissions));
    }

    public void Execute(AppState state, ThirdPartyVLConnectCanceledAction action) => tracking.TrackRefusedLogin();

    public void Execute(AppState state, ThirdPartyVLConnectErrorAction action) => view.SetBusy(false);
}

sealed class ReauthenticateGuestReducer : IReducer<ReauthenticateGuestAction>
{
    public AppState Reduce(AppState state, ReauthenticateGuestAction action)
    {
        state.previousFacebookLoginData = default;
        state.connectionProgressState = ThirdPartyConnectionState.NotAuthenticated;
        state.thirdPartyConnections &= ~ThirdPartyConnectFlags.Facebook;
        return state;
    }
}

sealed class GoOnAsGuestCommand(LinkedPicture picture, ILocalStorage storage, FacebookService facebook, SceneService scenes,
    ITrackingService tracking)
    : ICommand<ReauthenticateGuestAction>
{
    public void Execute(AppState state, ReauthenticateGuestAction action)
    {
        storage.SetFacebookToken(null);
        facebook.SetAccessToken(null);
        picture.TakeOff(state.userProfile);
        tracking.TrackRefusedLogin();
        scenes.Open(SceneNames.Home, addToHistory: false);
    }
}
