namespace GinRummy.Game;

/// <summary>Stores what the game remembers from one start to the next.</summary>
interface ILocalStorage
{
    T Get<T>(Setting<T> setting);

    /// <summary>Stores a value. Null removes it, so that the default applies again.</summary>
    void Set<T>(Setting<T> setting, T value);

    /// <summary>Sets the login of another service that is used when the player signs in; null for a guest.</summary>
    void SetActiveThirdPartyToken(ThirdPartyTokenData? token);

    /// <summary>
    /// Forgets all settings. The tokens of each client id are kept, and so are values that others store under their own keys.
    /// </summary>
    void Clear();

    /// <summary>Forgets the settings that are about the player.</summary>
    void ForgetPlayer();
}

/// <param name="id">"FB" or "APPLE".</param>
sealed record ThirdPartyTokenData(string id, string? token);
