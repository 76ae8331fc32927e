using System.Globalization;
using System.Text.Json;

namespace GinRummy.Framework;

/// <param name="RemoteUrl">Where tokens are issued: a full address, or a path within the backend.</param>
/// <param name="DeviceId">The name of this installation. Anybody who knows it can sign in as its player, so it is never logged.</param>
/// <param name="UserCheckUrl">Where the server says whether it knows a player of this device, if it does so at all.</param>
/// <param name="ServerKey">
/// Shows a server on this machine that a new player is the user whom it belongs to. Null: the server asks for no key.
/// </param>
public sealed record AuthenticationConfig(
    string RemoteUrl, string DeviceId, bool IsTestAccount, string UserCheckUrl = "", Func<string?>? ServerKey = null);

/// <summary>Asks the server for tokens, either as this device's guest or with the login of a linked account.</summary>
sealed class TokenRequests(
    AuthenticationConfig config, BackendConfig backend, WebRequests web, IAuthenticationStorage storage, IServerTimeService serverTime,
    ClientVersionService version, Device device, Stage stage)
{
    /// <summary>The limit for one request. The answer is short, and the player may be waiting for it.</summary>
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(15);

    static readonly string Env = TrackingUtility.GetPlatform().ToUpperInvariant();

    /// <param name="forceThirdPartyAccount">Signs in to the linked account, even if this device already has another player.</param>
    /// <returns>Null if the server didn't answer.</returns>
    public async Task<VelloranTokenParser.ParseResult?> Send(bool forceThirdPartyAccount, CancellationToken cancellation)
    {
        var request = Describe(forceThirdPartyAccount);
        Log.Info(
            $"Refresh request: {JsonSerializer.Serialize(request with { deviceId = "", deviceAndroidId = "", thirdPartyToken = "" })}");
        var response = await web.Send(Post(config.RemoteUrl, request) with { MaxRetries = 0, Timeout = Patience }, cancellation);
        if (!response.Success) return null;
        var result = VelloranTokenParser.Parse(response.Text, serverTime.Now);
        Log.Info($"Refresh response: {result.response?.status}");
        return result;
    }

    public async Task<bool> HasAccount()
    {
        if (config.UserCheckUrl == "") throw new ResponseException("UserCheckUrl is not specified");
        var response = await web.Send(Post(config.UserCheckUrl, new TokenRegisteredRequest(Env, config.DeviceId, storage.GetAndroidId() ?? "")));
        if (!response.Success) throw new ResponseException("Could not check for existence of user", response.StatusCode);
        return response.Text!.ToUpperInvariant() switch
        {
            "USER_FOUND" or "MULTIPLE_USERS_FOUND" => true,
            "NOTHING_FOUND" => false,
            var other => throw new ResponseException("CheckUserExistsForDeviceId Unexpected response : " + other),
        };
    }

    /// <param name="url">A full address, or a path within the backend.</param>
    WebRequest Post(string url, object body) => new(url.StartsWith("http", StringComparison.Ordinal) ? url : backend.BaseUrl + url)
    {
        Body = JsonSerializer.Serialize(body),
        Parameters = new Dictionary<string, string?> { ["guest_id"] = device.Id },
        Headers = config.ServerKey?.Invoke() is { } key ? new Dictionary<string, string> { ["X-Server-Key"] = key } : null,
    };

    Request Describe(bool forceThirdPartyAccount) => new(
        env: Env,
        deviceId: config.DeviceId,
        deviceAndroidId: storage.GetAndroidId() ?? "",
        thirdPartyProvider: storage.GetThirdPartyTokenProvider(),
        thirdPartyToken: storage.GetThirdPartyTokenString(),
        testAccount: config.IsTestAccount,
        forceThirdPartyAccount: forceThirdPartyAccount,
        clientVersion: version.GetClientVersion(),
        clientTrackingProperties: new(
            platform: TrackingUtility.GetPlatform(),
            platform_version: device.System,
            device_model: device.Model,
            device_type: TrackingUtility.GetDeviceType(device.Kind, stage.ScreenSize.Width, stage.ScreenSize.Height, stage.DotsPerInch),
            language: device.Language,
            time_zone: stage.Time.GetLocalNow().Offset.TotalSeconds.ToString(CultureInfo.InvariantCulture)));

    sealed record Request(
        string env, string deviceId, string deviceAndroidId, string thirdPartyProvider, string thirdPartyToken,
        bool testAccount, bool forceThirdPartyAccount, int clientVersion, ClientTrackingProperties clientTrackingProperties);

    sealed record TokenRegisteredRequest(string env, string deviceId, string deviceAndroidId);

    /// <param name="time_zone">Seconds ahead of UTC.</param>
    sealed record ClientTrackingProperties(
        string platform, string platform_version, string device_model, string device_type, string language, string time_zone);
}
