using System.Globalization;
using System.Text.Json;

namespace GinRummy.Game;

/// <inheritdoc cref="ILocalStorage"/>
/// <remarks>
/// Logins are encrypted. The client id is not: should the key ever be lost, the player signs in again and is still the same player.
/// </remarks>
sealed class LocalStorage(Preferences preferences, ClientId clientId, Device device, DateTimeProvider clock)
    : ILocalStorage, IAuthenticationStorage, IPreferenceStore, IDisposable
{
    readonly Secrets secrets = new(preferences, device);

    public void SetMusicMuted(bool isMuted) => Keep(Keys.MusicMuted, isMuted ? 0 : 1);
    public bool GetMusicMuted() => preferences.GetInt(Keys.MusicMuted, 1) == 0;
    public void SetSoundMuted(bool isMuted) => Keep(Keys.SoundMuted, isMuted ? 0 : 1);
    public bool GetSoundMuted() => preferences.GetInt(Keys.SoundMuted, 1) == 0;

    public void SetCardLayout(CardLayout layout) => Keep(Keys.CardLayout, layout.ToString());
    public CardLayout GetCardLayout() => Named<CardLayout>(preferences.GetText(Keys.CardLayout)) ?? CardLayout.Straight;

    public void SetMeldProtection(bool enabled) => Keep(Keys.MeldProtectionEnabled, enabled ? 1 : 0);
    public bool GetMeldProtection() => preferences.GetInt(Keys.MeldProtectionEnabled) == 1;
    public void SetMeldProtectionTutorialEnabled(bool isEnabled) => Keep(Keys.IsMeldProtectionTutorialEnabled, isEnabled ? 1 : 0);
    public bool IsMeldProtectionTutorialEnabled() => preferences.GetInt(Keys.IsMeldProtectionTutorialEnabled, 1) == 1;

    public void SetPerformanceMode(PerformanceMode mode) => Keep(Keys.PerformanceMode, mode.ToString());
    public PerformanceMode GetPerformanceMode() =>
        Named<PerformanceMode>(preferences.GetText(Keys.PerformanceMode, nameof(PerformanceMode.High))) ?? PerformanceMode.Low;

    public void SetLastLeagueIdShown(string id) => Keep(Keys.LastLeagueIdShown, id);
    public string? GetLastLeagueIdShown() => TextOrNull(Keys.LastLeagueIdShown);
    public void SetLastLeaguePosition(int position) => Keep(Keys.LastLeaguePosition, position);
    public int GetLastLeaguePosition() => preferences.GetInt(Keys.LastLeaguePosition);
    public void SetLeagueChanges(int value) => Keep(Keys.LeagueChanges, value);
    public int GetLeagueChanges() => preferences.GetInt(Keys.LeagueChanges);

    public void SetLastShownSpecialEventTimestamp(long timeStamp) => Keep(Keys.LastShownSpecialEventIntroTs, Text(timeStamp));
    public long GetLastShownSpecialEventTimestamp() => Number(preferences.GetText(Keys.LastShownSpecialEventIntroTs));

    public void SetLastStickerTab(string tab) => Keep(Keys.StickerLastTab, tab);
    public string GetLastStickerTab() => preferences.GetText(Keys.StickerLastTab);

    public void SetLastSessionTimestamp(long ts) => Keep(Keys.SessionTimestamp, Text(ts));
    public long GetLastSessionTimestamp() => Number(preferences.GetText(Keys.SessionTimestamp));

    public void SetIsTestAccount() => preferences.Set(Keys.IsTestAccount, 1);
    public bool GetIsTestAccount() => preferences.GetInt(Keys.IsTestAccount) == 1;

    public bool HasPendingTrackingEvents() => preferences.Has(Keys.PendingTrackingEvents);
    public string GetPendingTrackingEvents() => preferences.GetText(Keys.PendingTrackingEvents);
    public void SetPendingTrackingEvents(string events) => preferences.Set(Keys.PendingTrackingEvents, events);
    public void ClearPendingTrackingEvents() => preferences.Delete(Keys.PendingTrackingEvents);
    public int GetNextTrackingEventId() => preferences.GetInt(Keys.NextTrackingEventId);
    public void SetNextTrackingEventId(int id) => preferences.Set(Keys.NextTrackingEventId, id);

    public bool HasPendingDevTrackingEvents() => preferences.Has(Keys.PendingDevTrackingEvents);
    public string GetPendingDevTrackingEvents() => preferences.GetText(Keys.PendingDevTrackingEvents);
    public void SetPendingDevTrackingEvents(string events) => preferences.Set(Keys.PendingDevTrackingEvents, events);
    public void ClearPendingDevTrackingEvents() => preferences.Delete(Keys.PendingDevTrackingEvents);
    public int GetNextDevTrackingEventId() => preferences.GetInt(Keys.NextDevTrackingEventId);
    public void SetNextDevTrackingEventId(int id) => preferences.Set(Keys.NextDevTrackingEventId, id);

    public void SetSelectedEnvironment(RuntimeConfigType env) => Keep(Keys.RuntimeConfigType, env.ToString());
    public RuntimeConfigType? GetSelectedEnvironment() => Named<RuntimeConfigType>(preferences.GetText(Keys.RuntimeConfigType));
    public void SetBackendOverride(string baseUrl) => Keep(Keys.BackendOverride, baseUrl);
    public string? GetBackendOverrideUrl() => TextOrNull(Keys.BackendOverride);

    public void SetRestorePreviousUserDisabled(bool restoreUser) => Keep(Keys.RestorePreviousUserDisabled, restoreUser ? 0 : 1);
    public bool GetRestorePreviousUserDisabled() => preferences.GetInt(Keys.RestorePreviousUserDisabled) != 0;
    public void SetCrmMessagesBlocked(bool blockCrm) => Keep(Keys.CrmBlocked, blockCrm ? 0 : 1);
    public bool GetCrmMessagesBlocked() => preferences.GetInt(Keys.CrmBlocked, 1) == 0;

    public string? GetAndroidId()
    {
        if (GetRestorePreviousUserDisabled()) return null;
        if (!preferences.Has(Keys.AndroidId)) Keep(Keys.AndroidId, device.Id);
        return preferences.GetText(Keys.AndroidId);
    }

    public void SetToken(IToken token) => SetTokenForClientId(clientId.Value, token);
    public IToken? GetToken() => GetTokenForClientId(clientId.Value);
    public bool HasToken() => HasTokenForClientId(clientId.Value);
    public void SetClientVersion(int version) => Keep(Keys.LastClientVersion, version);
    public int GetClientVersion() => preferences.GetInt(Keys.LastClientVersion, -1);

    public bool HasTokenForClientId(string clientId) => secrets.Get(Keys.TokenData + clientId) != null;

    public void SetTokenForClientId(string clientId, IToken token)
    {
        secrets.Set(Keys.TokenData + clientId, token.Data);
        secrets.Set(Keys.TokenAuthorization + clientId, token.Authorization);
        secrets.Set(Keys.TokenLifetime + clientId, token.Lifetime.ToString(CultureInfo.InvariantCulture));
        secrets.Set(Keys.TokenCreationTs + clientId, Text(token.CreationTs));
        secrets.Set(Keys.TokenAccessTokenComponent + clientId, JsonSerializer.Serialize(token.AccessToken));
        Save();
    }

    public IToken? GetTokenForClientId(string clientId)
    {
        if (secrets.Get(Keys.TokenData + clientId) is not { } data) return null;
        _ = float.TryParse(secrets.Get(Keys.TokenLifetime + clientId), CultureInfo.InvariantCulture, out var lifetime);
        return new Token(
            secrets.Get(Keys.TokenAuthorization + clientId) ?? "", lifetime, data, Number(secrets.Get(Keys.TokenCreationTs + clientId)),
            Record<AccessToken>(secrets.Get(Keys.TokenAccessTokenComponent + clientId)));
    }

    public void SetFacebookToken(FacebookAccessToken? fbAccessToken) =>
        KeepSecret(Keys.FacebookToken, fbAccessToken == null ? null : JsonSerializer.Serialize(FacebookTokenStorageDTO.From(fbAccessToken)));

    public FacebookAccessToken? GetFacebookToken() => Record<FacebookTokenStorageDTO>(secrets.Get(Keys.FacebookToken))?.Read(clock);

    public void SetAppleLoginData(AppleConnectData data) =>
        KeepSecret(Keys.AppleLoginData, data.token == null ? null : $"{data.userId},{data.token}");

    public AppleConnectData GetAppleConnectData() =>
        secrets.Get(Keys.AppleLoginData)?.Split(',') is [var userId, var token, ..] ? new(userId, null, token) : default;

    public void SetActiveThirdPartyToken(ThirdPartyTokenData? token)
    {
        var isThere = !string.IsNullOrEmpty(token?.token);
        KeepSecret(Keys.ThirdPartyLoginToken, isThere ? token!.token : null);
        Keep(Keys.ThirdPartyLoginType, isThere ? token!.id : null);
    }

    public string GetThirdPartyTokenProvider() => preferences.GetText(Keys.ThirdPartyLoginType, "NONE");
    public string GetThirdPartyTokenString() => secrets.Get(Keys.ThirdPartyLoginToken) ?? "";
    public void ClearThirdPartyToken() => SetActiveThirdPartyToken(null);

    public void SetInt(string key, int value) => preferences.Set(key, value);
    public int GetInt(string key, int defaultValue = 0) => preferences.GetInt(key, defaultValue);
    public void SetFloat(string key, float value) => preferences.Set(key, value);
    public float GetFloat(string key, float defaultValue = 0) => preferences.GetFloat(key, defaultValue);
    public void SetString(string key, string value) => preferences.Set(key, value);
    public string GetString(string key, string defaultValue = "") => preferences.GetText(key, defaultValue);
    public bool HasKey(string key) => preferences.Has(key);
    public void DeleteKey(string key) => preferences.Delete(key);
    public void DeleteAll() => Clear();

    public void Clear() => Keys.All.ForEach(preferences.Delete);

    public void Save() => preferences.Save();

    public void Dispose() => Save();

    void Keep(string key, int value)
    {
        preferences.Set(key, value);
        Save();
    }

    void Keep(string key, string? value)
    {
        if (value == null) preferences.Delete(key);
        else preferences.Set(key, value);
        Save();
    }

    void KeepSecret(string key, string? value)
    {
        if (value == null) preferences.Delete(key);
        else secrets.Set(key, value);
        Save();
    }

    string? TextOrNull(string key) => preferences.Has(key) ? preferences.GetText(key) : null;

    static string Text(long number) => number.ToString(CultureInfo.InvariantCulture);
    static long Number(string? text) => long.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : 0;
    static T? Named<T>(string name) where T : struct, Enum => Enum.GetNames<T>().Contains(name) ? Enum.Parse<T>(name) : null;

    static T? Record<T>(string? json) where T : class
    {
        try
        {
            return string.IsNullOrEmpty(json) ? null : JsonSerializer.Deserialize<T>(json);
        }
        catch (JsonException)
        {
            return null;
        }
    }

    static class Keys
    {
        /// <summary>What <see cref="Clear"/> deletes. The first is of earlier versions.</summary>
        public static readonly List<string> All = ["completeVipMissionSeen"];

        public static readonly string
            TokenData = Add("tokenData"),
            TokenAuthorization = Add("tokenAuthorization"),
            TokenLifetime = Add("tokenLifetime"),
            TokenCreationTs = Add("tokenCreationTs"),
            TokenAccessTokenComponent = Add("tokenAccessTokenComponent"),
            MusicMuted = Add("musicMuted"),
            SoundMuted = Add("soundMuted"),
            MeldProtectionEnabled = Add("meldProtectionEnabled"),
            CardLayout = Add("cardLayout"),
            LastLeagueIdShown = Add("lastLeagueIdShown"),
            LastLeaguePosition = Add("lastLeaguePosition"),
            LeagueChanges = Add("leagueChanges"),
            PendingTrackingEvents = Add("pendingTrackingEvents"),
            NextTrackingEventId = Add("nextTrackingEventId"),
            PendingDevTrackingEvents = Add("pendingDevTrackingEvents"),
            NextDevTrackingEventId = Add("nextDevTrackingEventId"),
            IsTestAccount = Add("isTestAccount"),
            IsMeldProtectionTutorialEnabled = Add("isMeldProtectionTutorialEnabled"),
            LastClientVersion = Add("lastClientVersion"),
            RuntimeConfigType = Add("runtimeConfigType"),
            BackendOverride = Add("backendOverride"),
            StickerLastTab = Add("stickerLastTab"),
            SessionTimestamp = Add("sessionTimestamp"),
            FacebookToken = Add("facebookToken"),
            AppleLoginData = Add("appleLoginData"),
            ThirdPartyLoginToken = Add("thirdPartyLoginToken"),
            ThirdPartyLoginType = Add("thirdPartyLoginType"),
            LastShownSpecialEventIntroTs = Add("lastShownSpecialEventIntroTs"),
            AndroidId = Add("AndroidId"),
            RestorePreviousUserDisabled = Add("RestorePreviousUserDisabled"),
            PerformanceMode = Add("PerformanceMode"),
            CrmBlocked = Add("CrmBlocked");

        static string Add(string key)
        {
            All.Add(key);
            return key;
        }
    }
}
