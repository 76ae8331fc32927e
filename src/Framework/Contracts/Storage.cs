namespace GinRummy.Framework;

/// <summary>Small values that outlive the program, by key.</summary>
public interface IPreferenceStore
{
    void SetInt(string key, int value);
    int GetInt(string key, int defaultValue = 0);
    void SetFloat(string key, float value);
    float GetFloat(string key, float defaultValue = 0);
    void SetString(string key, string value);
    string GetString(string key, string defaultValue = "");
    bool HasKey(string key);
    void DeleteKey(string key);

    /// <summary>Deletes the game's settings. Keys that are known only to their owners stay.</summary>
    void DeleteAll();

    void Save();
}

/// <summary>What the sign-in remembers from one start to the next.</summary>
public interface IAuthenticationStorage
{
    void SetToken(IToken token);
    IToken? GetToken();
    bool HasToken();

    /// <summary>The version that the token was issued for; -1 for none.</summary>
    void SetClientVersion(int version);
    int GetClientVersion();

    /// <summary>"FB" or "APPLE", or "NONE" for players who sign in as guests.</summary>
    string GetThirdPartyTokenProvider();
    string GetThirdPartyTokenString();
    void ClearThirdPartyToken();

    /// <summary>
    /// The id by which the server finds the player who last played on this machine. Null if that player is to be forgotten.
    /// </summary>
    string? GetAndroidId();
}
