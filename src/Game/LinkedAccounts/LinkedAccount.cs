namespace GinRummy.Game;

/// <summary>Outside accounts that players can link, to continue their game on another device.</summary>
[Flags]
enum ThirdPartyConnectFlags { None = 0, Facebook = 1, Apple = 2 }

enum ThirdPartyConnectionState { Idle, Connecting, Connected, NotAuthenticated, NeedsOverwrite }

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
    /// <summary>How far the linking of an account has come.</summary>
    public ThirdPartyConnectionState connectionProgressState;

    /// <summary>The accounts that are linked.</summary>
    public ThirdPartyConnectFlags thirdPartyConnections;

    /// <summary>The account that is being linked, or was last.</summary>
    public ThirdPartyConnectFlags connectingThirdPartyType;

    /// <summary>Where the player began to link it; see <see cref="ThirdPartyConnectEntryPoint"/>.</summary>
    public string? thirdPartyLoginEntryPoint;

    public FacebookData facebook;
    public FacebookLoginData previousFacebookLoginData;
    public AppleConnectData appleConnect;
}

/// <summary>The player's name and picture have arrived from the linked account.</summary>
sealed record ThirdPartyDataLoadingCompleteAction(string? avatarUrl, string? name) : Action;

sealed record FacebookDataLoadingFailedAction(string? error) : Action;

/// <summary>What Facebook answered.</summary>
sealed record FacebookGraphResult(string? error, string? rawResult);

/// <summary>Facebook has refused a request.</summary>
sealed record FacebookRequestErrorAction : Action
{
    public FacebookGraphResult? rawResult;
    public int httpError, facebookErrorCode;
    public string? message, type;

    /// <summary>The login has ended, and the player has to sign in there again.</summary>
    public bool IsLoginOver => type == "OAuthException";
}

partial class SceneNames
{
    public const string FacebookLogin = "FacebookLogin", FacebookReauthenticate = "FacebookLogin_Expired";
}

/// <summary>The server decides whether players are offered the chance to link an account.</summary>
static class AccountLinking
{
    const string Feature = "FacebookLogin";

    public static bool IsOffered(AppState state) => state.featureFlags?.Contains(Feature) == true;

    /// <summary>The player can link an account, and hasn't.</summary>
    public static bool IsOpen(AppState state) => IsOffered(state) && !state.thirdPartyConnections.HasFlag(ThirdPartyConnectFlags.Facebook);
}
