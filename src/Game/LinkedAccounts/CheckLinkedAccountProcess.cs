using System.Text.Json;

namespace GinRummy.Game;

/// <summary>The remembered Facebook login is still valid.</summary>
sealed record FacebookTokenValidAction(FacebookAccessToken facebookAccessToken) : Action;

/// <summary>The linked player was deleted on another device, and this device has a new guest, who isn't linked.</summary>
sealed record LinkedPlayerGoneAction : Action;

/// <summary>
/// Finds out, while the game starts, whether the remembered Facebook login is still valid. The start goes on either way.
/// </summary>
sealed class CheckLinkedAccountProcess(
    FacebookService facebook, LoadFacebookDataProcess profile, ILocalStorage storage, Dispatcher dispatcher, DispatcherConfig boot,
    IEventStreamDispatcher events)
{
    public async Task Execute()
    {
        if (storage.Get(StoredLogins.Owner) is { } owner && owner != dispatcher.AppState.userProfile?.serverUserId)
        {
            storage.SetFacebookToken(null);
            storage.SetAppleLoginData(default);
            storage.Set(StoredLogins.Owner, null);
            events.Enqueue(new LinkedPlayerGoneAction());
            return;
        }
        if (dispatcher.AppState.previousFacebookLoginData.facebookToken is not { } token) return;
        facebook.SetAccessToken(token);
        var (loaded, failed) = (boot.Next<ThirdPartyDataLoadingCompleteAction>(), boot.Next<FacebookDataLoadingFailedAction>());
        profile.Execute().Forget();
        var refusal = await Task.WhenAny(loaded, failed) == failed && profile.graphResult is { } result ? Describe(result) : null;
        if (refusal != null) events.Enqueue(refusal);
        // Unless the account says that the login has ended, it stays linked.
        if (refusal is not { IsLoginOver: true }) events.Enqueue(new FacebookTokenValidAction(token));
        if (dispatcher.AppState.connectionProgressState == ThirdPartyConnectionState.NotAuthenticated)
            events.Enqueue(new AppSetupFailedAction(BootError.FacebookNotAuthenticated));
    }

    static FacebookRequestErrorAction Describe(FacebookGraphResult result)
    {
        if (result.error is not ("400 Bad Request" or "HTTP/1.1 400 Bad Request")) return new() { rawResult = result };
        FacebookError? error;
        try { error = Json.Read<FacebookAnswer>(result.rawResult ?? "")?.error; }
        catch (JsonException) { error = new(0, "None", "None"); }
        return new()
        {
            rawResult = result, httpError = 400, facebookErrorCode = error?.code ?? 0, type = error?.type,
            message = error?.message
        };
    }

    sealed record FacebookAnswer(FacebookError? error = null);

    sealed record FacebookError(int code = 0, string? type = null, string? message = null);
}

sealed class LinkedPlayerGoneReducer : IReducer<LinkedPlayerGoneAction>
{
    public AppState Reduce(AppState state, LinkedPlayerGoneAction action) =>
        state with { thirdPartyConnections = ThirdPartyConnectFlags.None, appleConnect = default, previousFacebookLoginData = default };
}

sealed class FacebookTokenValidReducer : IReducer<FacebookTokenValidAction>
{
    public AppState Reduce(AppState state, FacebookTokenValidAction action)
    {
        state.connectionProgressState = ThirdPartyConnectionState.Idle;
        state.thirdPartyConnections |= ThirdPartyConnectFlags.Facebook;
        state.previousFacebookLoginData.facebookToken = null;
        return state;
    }
}

/// <summary>If the login has ended, the account no longer counts as linked until the player signs in there again.</summary>
sealed class FacebookTokenInvalidReducer : IReducer<FacebookRequestErrorAction>
{
    public AppState Reduce(AppState state, FacebookRequestErrorAction action)
    {
        if (!action.IsLoginOver) return state;
        state.connectionProgressState = ThirdPartyConnectionState.NotAuthenticated;
        state.thirdPartyConnections &= ~ThirdPartyConnectFlags.Facebook;
        return state;
    }
}

/// <summary>
/// Copies the picture of the linked account, which may have changed. If it can't be loaded now, the old address stays, since unlinking the
/// account takes off the picture that it leads to.
/// </summary>
sealed class FacebookDataLoadingSilentLoginCompleteReducer : IReducer<ThirdPartyDataLoadingCompleteAction>
{
    public AppState Reduce(AppState state, ThirdPartyDataLoadingCompleteAction action)
    {
        if (string.IsNullOrEmpty(action.avatarUrl)) return state;
        if (AvatarHelper.IsFacebookAvatar(state.userProfile?.avatarUrl)) state.userProfile!.avatarUrl = action.avatarUrl;
        state.facebook.avatarUrl = action.avatarUrl;
        return state;
    }
}

sealed class FollowLinkedPictureCommand(InventoryService inventory) : ICommand<ThirdPartyDataLoadingCompleteAction>
{
    public void Execute(AppState state, ThirdPartyDataLoadingCompleteAction action) =>
        ProfileUtil.UpdateFacebookAvatarItemUrl(inventory, state);
}
