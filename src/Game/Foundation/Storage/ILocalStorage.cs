namespace GinRummy.Game;

/// <summary>What the game remembers from one start to the next.</summary>
interface ILocalStorage
{
    T Get<T>(Setting<T> setting);

    /// <summary>Stores a value. Null forgets it, so that the default counts again.</summary>
    void Set<T>(Setting<T> setting, T value);

    /// <summary>The login that goes along when the player signs in. Null: a guest's.</summary>
    void SetActiveThirdPartyToken(ThirdPartyTokenData? token);

    /// <summary>Forgets all settings. The tokens of each client id stay, and so does what others keep under their own keys.</summary>
    void Clear();
}

/// <param name="id">"FB" or "APPLE".</param>
sealed record ThirdPartyTokenData(string id, string? token);
