namespace GinRummy.Game;

/// <summary>Blocks the settings until the account is linked, or the player has changed their mind.</summary>
sealed class BlockSettingsCommand(SettingsView view, LocalizationService texts, ITrackingService tracking)
    : ICommand<RequestThirdPartyVLConnectAction>, ICommand<ThirdPartyVLConnectCanceledAction>, ICommand<ThirdPartyVLConnectErrorAction>,
        ICommand<AccountThirdPartyConnectedAction>
{
    public void Execute(AppState state, RequestThirdPartyVLConnectAction action) => view.IsBlocked = true;

    public void Execute(AppState state, ThirdPartyVLConnectCanceledAction action)
    {
        Unblock(state);
        tracking.TrackCancelledLink(state.connectingThirdPartyType, ThirdPartyConnectEntryPoint.Settings);
    }

    public void Execute(AppState state, ThirdPartyVLConnectErrorAction action) => Unblock(state);
    public void Execute(AppState state, AccountThirdPartyConnectedAction action) => Unblock(state);

    void Unblock(AppState state)
    {
        texts.ShowConnections(state);
        view.ShowAccount(state);
        view.IsBlocked = false;
    }
}

/// <summary>When an account is unlinked, the picture that the player took from it is removed too.</summary>
sealed class FacebookVlDisconnectedCommand(LinkedPicture picture, LocalizationService texts, SceneService scenes)
    : ICommand<FacebookVlDisconnectedAction>
{
    public void Execute(AppState state, FacebookVlDisconnectedAction action)
    {
        texts.ShowConnections(state);
        picture.TakeOff(state.userProfile);
        scenes.ReloadCurrentScene();
    }
}
