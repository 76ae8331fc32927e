namespace GinRummy.Game;

/// <summary>What the game remembers from one start to the next.</summary>
interface ILocalStorage
{
    T Get<T>(Setting<T> setting);

    /// <summary>Null: as if it had never been set.</summary>
    void Set<T>(Setting<T> setting, T value);

    void SetFacebookToken(FacebookAccessToken? fbAccessToken);
    FacebookAccessToken? GetFacebookToken();

    /// <summary>Without a token there is nothing to remember.</summary>
    void SetAppleLoginData(AppleConnectData data);
    AppleConnectData GetAppleConnectData();

    /// <summary>The login that goes along when the player signs in. Null: a guest's.</summary>
    void SetActiveThirdPartyToken(ThirdPartyTokenData? token);

    /// <summary>Forgets all this. The tokens of each client id stay, and so does what others keep under their own keys.</summary>
    void Clear();
}
