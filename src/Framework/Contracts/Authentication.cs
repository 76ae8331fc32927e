using R3;

namespace GinRummy.Framework;

/// <summary>Lends the player's access token to every call that needs it.</summary>
public interface IAuthenticationService
{
    /// <summary>
    /// Asks for a token, for one call. This may take a while, but never fails, and ends on the main thread. Disposing of the subscription
    /// before the loan is completed returns it.
    /// </summary>
    Observable<IAuthentication> Authenticate();
}

/// <summary>A token on loan. End it with <see cref="SetCompleted"/>, or with <see cref="SetRejected"/> if the server refused it.</summary>
public interface IAuthentication
{
    /// <summary>
    /// Done when the server refuses this token. By then, the next one has been asked for. Read this property again for each token.
    /// </summary>
    Task<IRejectedAuthentication> WhenRejected { get; }

    IToken Token { get; }
    void SetCompleted();
    void SetRejected();
}

public interface IRejectedAuthentication
{
    /// <summary>Delivers the loan once more, with the new token. Works once.</summary>
    void Retry();
}

/// <summary>Knows who is signed in.</summary>
public interface IAccountService
{
    /// <summary>The player's id on the server; null until it is known.</summary>
    IObservableProperty<string?> UserId { get; }

    /// <summary>Whether somebody has already played on this device.</summary>
    /// <exception cref="ResponseException">The server didn't say, or there is no address to ask.</exception>
    Task<bool> HasAccount();
}

public interface ITokenService
{
    /// <summary>
    /// Signs in again, after the player has linked or deleted an account. Without a network this waits until there is one.
    /// </summary>
    /// <param name="forceAccountLinking">The linked account replaces the player that this device has had so far.</param>
    /// <exception cref="RefreshTokenException">The server issued no new token. The game keeps trying.</exception>
    Task RefreshToken(bool forceAccountLinking);
}

/// <param name="tokenResponse">The server's answer, if there was one; its status tells the reason.</param>
public sealed class RefreshTokenException(bool forceAccountLinking, TokenResponse? tokenResponse)
    : Exception($"Error refreshing token (force FB: {forceAccountLinking}")
{
    public TokenResponse? TokenResponse => tokenResponse;
}

/// <summary>The server's answer to a sign-in.</summary>
/// <param name="status">"SUCCESS", "FORBIDDEN", "ACCOUNTS_NOT_LINKABLE" or "ERROR".</param>
public sealed record TokenResponse(string? status, RawToken? token);

/// <param name="expiresIn">In seconds.</param>
public sealed record RawToken(float expiresIn, string? tokenType, string? accessToken)
{
    /// <summary>Keeps the token out of every log.</summary>
    public override string ToString() => $"{tokenType} token";
}

public interface IToken
{
    string Data { get; }

    /// <summary>The kind of token, written before it in the "Authorization" header.</summary>
    string Authorization { get; }

    /// <summary>In seconds.</summary>
    float Lifetime { get; }

    /// <summary>In Unix seconds, like <see cref="InvalidAfter"/>.</summary>
    long CreationTs { get; }

    AccessToken? AccessToken { get; }
    long InvalidAfter { get; }

    /// <summary>The player's id on the server, if the token names it.</summary>
    string? ServerUserId { get; }
}

public sealed record Token(string Authorization, float Lifetime, string Data, long CreationTs, AccessToken? AccessToken) : IToken
{
    public long InvalidAfter => CreationTs + (long)Lifetime;
    public string? ServerUserId => AccessToken?.prn;

    /// <summary>Keeps the token out of every log.</summary>
    public override string ToString() => $"{Authorization} token";
}

/// <summary>What the server wrote into a token. Only <see cref="prn"/>, the player's id, matters to the game.</summary>
public sealed record AccessToken(string? fid, string? exp, string? rle, string? iss, string? prn, string? iat);
