using System.Text.Json;

namespace GinRummy.Game;

/// <summary>The logins of linked accounts, as the game remembers them.</summary>
static class StoredLogins
{
    static readonly Setting<string?>
        FacebookToken = new("facebookToken") { IsSecret = true },
        AppleLoginData = new("appleLoginData") { IsSecret = true };

    /// <summary>The player to whom the accounts are linked.</summary>
    public static readonly Setting<string?> Owner = new("loginOwner");

    public static void SetFacebookToken(this ILocalStorage storage, FacebookAccessToken? token) =>
        storage.Set(FacebookToken, token == null ? null : JsonSerializer.Serialize(FacebookTokenStorageDTO.From(token)));

    public static FacebookAccessToken? GetFacebookToken(this ILocalStorage storage, DateTimeProvider clock)
    {
        try { return JsonSerializer.Deserialize<FacebookTokenStorageDTO?>(storage.Get(FacebookToken) ?? "null")?.Read(clock); }
        catch (JsonException) { return null; }
    }

    /// <summary>Remembers the login with Apple. Without a token the old login is forgotten.</summary>
    public static void SetAppleLoginData(this ILocalStorage storage, AppleConnectData data) =>
        storage.Set(AppleLoginData, data.token == null ? null : $"{data.userId},{data.token}");

    public static AppleConnectData GetAppleConnectData(this ILocalStorage storage) =>
        storage.Get(AppleLoginData)?.Split(',') is [var userId, var token, ..] ? new(userId, null, token) : default;
}

sealed class StoredLoginsReducer(ILocalStorage storage, DateTimeProvider clock) : IReducer<AppStartedAction>, IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, AppStartedAction action) =>
        state with { previousFacebookLoginData = new(storage.GetFacebookToken(clock)) };

    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        state.appleConnect = storage.GetAppleConnectData();
        if (state.appleConnect.userId != null) state.thirdPartyConnections |= ThirdPartyConnectFlags.Apple;
        return state;
    }
}

record struct AppleConnectData(string? userId, string? userName, string? token)
{
    /// <summary>Keeps the token out of every log.</summary>
    public override readonly string ToString() => $"login of {userId}";
}

sealed record FacebookAccessToken(
    string tokenString, string userId, DateTime expirationTime, string[] permissions, DateTime? lastRefresh, string? graphDomain)
{
    /// <summary>Keeps the token out of every log.</summary>
    public override string ToString() => $"token of {userId}";
}

/// <summary>A Facebook token as it is stored; the times in Unix seconds.</summary>
sealed record FacebookTokenStorageDTO(
    long expirationTime, long lastRefresh, string tokenString, string userId, string permissions, string? graphDomain)
{
    public static FacebookTokenStorageDTO From(FacebookAccessToken token) => new(
        Seconds(token.expirationTime), token.lastRefresh is { } refreshed ? Seconds(refreshed) : 0,
        token.tokenString, token.userId, string.Join(',', token.permissions), token.graphDomain);

    public FacebookAccessToken Read(DateTimeProvider clock)
    {
        return new(tokenString, userId, Time(expirationTime), permissions.Split(',', StringSplitOptions.RemoveEmptyEntries),
            Time(lastRefresh), graphDomain);

        DateTime Time(long seconds)
        {
            try { return DateTime.UnixEpoch.AddSeconds(seconds); }
            catch (ArgumentOutOfRangeException unreadable)
            {
                Log.Warn("Error loading Facebook Token: " + unreadable.Message);
                return clock.Now.AddDays(60);
            }
        }
    }

    static long Seconds(DateTime time) => (long)time.ToTimestamp().TotalSeconds;
}
