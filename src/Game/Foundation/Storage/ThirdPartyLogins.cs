namespace GinRummy.Game;

/// <param name="id">"FB" or "APPLE".</param>
sealed record ThirdPartyTokenData(string id, string? token);

record struct AppleConnectData(string? userId, string? userName, string? token);

sealed record FacebookAccessToken(
    string tokenString, string userId, DateTime expirationTime, string[] permissions, DateTime? lastRefresh, string? graphDomain);

/// <summary>A Facebook token as it is stored; the times in Unix seconds.</summary>
sealed record FacebookTokenStorageDTO(
    long expirationTime, long lastRefresh, string tokenString, string userId, string permissions, string? graphDomain)
{
    public static FacebookTokenStorageDTO From(FacebookAccessToken token) => new(
        Seconds(token.expirationTime), token.lastRefresh is { } refreshed ? Seconds(refreshed) : 0,
        token.tokenString, token.userId, string.Join(',', token.permissions), token.graphDomain);

    public FacebookAccessToken Read(DateTimeProvider clock)
    {
        string? error = null;
        var token = new FacebookAccessToken(
            tokenString, userId, Time(expirationTime), permissions.Split(',', StringSplitOptions.RemoveEmptyEntries), Time(lastRefresh), graphDomain);
        if (error != null) Log.Warn("Error loading Facebook Token: " + error);
        return token;

        DateTime Time(long seconds)
        {
            try
            {
                return DateTime.UnixEpoch.AddSeconds(seconds);
            }
            catch (ArgumentOutOfRangeException unreadable)
            {
                error = unreadable.Message;
                return clock.Now.AddDays(60);
            }
        }
    }

    static long Seconds(DateTime time) => (long)time.ToTimestamp().TotalSeconds;
}
