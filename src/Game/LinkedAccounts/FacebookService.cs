namespace GinRummy.Game;

/// <summary>The player has signed in to the account that is to be linked.</summary>
sealed record FacebookConnectedAction(FacebookAccessToken accessToken) : Action;

/// <summary>The player hasn't signed in: they have changed their mind, or something went wrong.</summary>
sealed record FacebookConnectErrorAction(string error) : Action;

/// <summary>The game has forgotten the login.</summary>
sealed record FacebookDisconnectedAction : Action;

/// <summary>Knows whether the player is signed in to their outside account, and lets them sign in and out.</summary>
sealed class FacebookService(AccountWindow window, DateTimeProvider clock, IEventStreamDispatcher events)
{
    public const string LoginCancelled = "Login cancelled";

    static readonly string[] DefaultPermissions = ["public_profile", "user_friends"];

    public FacebookAccessToken? Token { get; private set; }

    public void SetAccessToken(FacebookAccessToken? token) => Token = token;

    /// <summary>
    /// Lets the player sign in. If they are already signed in and have granted these permissions, they aren't asked again.
    /// </summary>
    public async Task Connect(IEnumerable<string>? additionalPermissions)
    {
        var error = await Ask(additionalPermissions);
        if (error != null) Log.Warn("OnFbLoginError: " + error);
        events.Enqueue(error == null ? new FacebookConnectedAction(Token!) : new FacebookConnectErrorAction(error));
    }

    /// <summary>Asks a player whose account is linked to let the game know more about them.</summary>
    /// <returns>Why they haven't; null: the game has all these permissions.</returns>
    public async Task<string?> AddPermissions(IEnumerable<string> permissions) =>
        Token == null ? "no access token" : await Ask(permissions, Token.userId);

    public bool HasPermissions(IEnumerable<string>? permissions) => Token != null && permissions?.Except(Token.permissions).Any() != true;

    /// <param name="account">The account that has to be the same as before, if it matters.</param>
    async Task<string?> Ask(IEnumerable<string>? additional, string? account = null)
    {
        string[] permissions = [.. DefaultPermissions.Union(additional ?? []).Union(Token?.permissions ?? [])];
        if (HasPermissions(permissions)) return null;
        try
        {
            if (await window.SignIn() is not { } login) return LoginCancelled;
            if (account != null && login.id != account) return "another account";
            Token = new(login.token, login.id, clock.UtcNow.AddSeconds(login.expiresIn), permissions, clock.UtcNow, null);
            return null;
        }
        catch (ResponseException error) { return error.Message; }
    }

    public void Logout()
    {
        if (Token == null) return;
        Token = null;
        events.Enqueue(new FacebookDisconnectedAction());
    }
}
