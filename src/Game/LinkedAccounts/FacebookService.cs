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
        string[] permissions = [.. DefaultPermissions.Union(additionalPermissions ?? []).Union(Token?.permissions ?? [])];
        try
        {
            if (Token == null || permissions.Except(Token.permissions).Any())
            {
                if (await window.SignIn() is not { } login)
                {
                    events.Enqueue(new FacebookConnectErrorAction(LoginCancelled));
                    return;
                }
                Token = new(login.token, login.id, clock.UtcNow.AddSeconds(login.expiresIn), permissions, clock.UtcNow, null);
            }
        }
        catch (ResponseException error)
        {
            events.Enqueue(new FacebookConnectErrorAction(error.Message));
            return;
        }
        events.Enqueue(new FacebookConnectedAction(Token));
    }

    public void Logout()
    {
        if (Token == null) return;
        Token = null;
        events.Enqueue(new FacebookDisconnectedAction());
    }
}
