using System.Globalization;
using System.Text.Json;

namespace GinRummy.Game;

/// <inheritdoc cref="ILocalStorage"/>
/// <remarks>
/// Logins are encrypted. The client id is not: should the key ever be lost, the player signs in again and is still the same player.
/// </remarks>
sealed class LocalStorage(Preferences preferences, ClientId clientId, Device device)
    : ILocalStorage, IAuthenticationStorage, IPreferenceStore, IDisposable
{
    static readonly Setting<string?>
        ThirdPartyLoginToken = new("thirdPartyLoginToken") { IsSecret = true },
        ThirdPartyLoginType = new("thirdPartyLoginType"),
        AndroidId = new("AndroidId");

    static readonly Setting<int> LastClientVersion = new("lastClientVersion", -1);

    readonly Secrets secrets = new(preferences, device);

    public T Get<T>(Setting<T> setting)
    {
        if (!preferences.Has(setting.Key)) return setting.AtFirst!;
        var (text, type) = (setting.IsSecret ? secrets.Get(setting.Key) : preferences.GetText(setting.Key),
            Nullable.GetUnderlyingType(typeof(T)) ?? typeof(T));
        object? value =
            type == typeof(bool) ? preferences.GetInt(setting.Key) != 0
            : type == typeof(int) ? preferences.GetInt(setting.Key)
            : type == typeof(long) ? Number(text)
            : !type.IsEnum ? text
            : Enum.GetNames(type).Contains(text) ? Enum.Parse(type, text!) : default(T);
        return (T)value!;
    }

    public void Set<T>(Setting<T> setting, T value)
    {
        if (value == null) preferences.Delete(setting.Key);
        else if (setting.IsSecret) secrets.Set(setting.Key, $"{value}");
        else if (value is bool flag) preferences.Set(setting.Key, flag ? 1 : 0);
        else if (value is int number) preferences.Set(setting.Key, number);
        else preferences.Set(setting.Key, Convert.ToString(value, CultureInfo.InvariantCulture));
        Save();
    }

    public string? GetAndroidId()
    {
        if (Get(WorldSettings.IsPreviousPlayerForgotten)) return null;
        if (Get(AndroidId) == null) Set(AndroidId, device.Id);
        return Get(AndroidId);
    }

    public void SetClientVersion(int version) => Set(LastClientVersion, version);
    public int GetClientVersion() => Get(LastClientVersion);

    public bool HasToken() => secrets.Get("tokenData" + clientId.Value) != null;

    public void SetToken(IToken token)
    {
        var id = clientId.Value;
        secrets.Set("tokenData" + id, token.Data);
        secrets.Set("tokenAuthorization" + id, token.Authorization);
        secrets.Set("tokenLifetime" + id, token.Lifetime.ToString(CultureInfo.InvariantCulture));
        secrets.Set("tokenCreationTs" + id, token.CreationTs.ToString(CultureInfo.InvariantCulture));
        secrets.Set("tokenAccessTokenComponent" + id, JsonSerializer.Serialize(token.AccessToken));
        Save();
    }

    public IToken? GetToken()
    {
        var id = clientId.Value;
        if (secrets.Get("tokenData" + id) is not { } data) return null;
        _ = float.TryParse(secrets.Get("tokenLifetime" + id), CultureInfo.InvariantCulture, out var lifetime);
        return new Token(
            secrets.Get("tokenAuthorization" + id) ?? "", lifetime, data, Number(secrets.Get("tokenCreationTs" + id)),
            Claims(secrets.Get("tokenAccessTokenComponent" + id)));
    }

    static AccessToken? Claims(string? json)
    {
        try { return string.IsNullOrEmpty(json) ? null : JsonSerializer.Deserialize<AccessToken>(json); }
        catch (JsonException) { return null; }
    }

    public void SetActiveThirdPartyToken(ThirdPartyTokenData? token)
    {
        var isThere = !string.IsNullOrEmpty(token?.token);
        Set(ThirdPartyLoginToken, isThere ? token!.token : null);
        Set(ThirdPartyLoginType, isThere ? token!.id : null);
    }

    public string GetThirdPartyTokenProvider() => Get(ThirdPartyLoginType) ?? "NONE";
    public string GetThirdPartyTokenString() => Get(ThirdPartyLoginToken) ?? "";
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

    public void Clear()
    {
        foreach (var setting in Setting.All) preferences.Delete(setting.Key);
    }

    public void ForgetPlayer()
    {
        foreach (var setting in Setting.All.Where(setting => setting.IsPlayers)) preferences.Delete(setting.Key);
        Save();
    }

    public void Save() => preferences.SaveSoon();

    /// <summary>For what has to be on the disk before the game goes on.</summary>
    public Task SaveFirst() => Task.Run(preferences.Save);

    public void Dispose() => preferences.Save();

    static long Number(string? text) => long.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : 0;
}
