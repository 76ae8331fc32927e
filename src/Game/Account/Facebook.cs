namespace GinRummy.Game;

/// <summary>The player's linked account.</summary>
struct FacebookData
{
    public string? userId;

    /// <summary>The web address of the player's picture there.</summary>
    public string? avatarUrl;
}

/// <summary>The login that the game remembers from the last time.</summary>
record struct FacebookLoginData(FacebookAccessToken? facebookToken)
{
    public readonly IEnumerable<string>? permissions => facebookToken?.permissions;
}

partial struct AppState
{
    public FacebookData facebook;
    public FacebookLoginData previousFacebookLoginData;
}
