namespace GinRummy.Game;

/// <summary>
/// What the game remembers from one start to the next: the player's settings, who the player is, and what was seen already.
/// What was never set reads as none, 0 or "", unless said otherwise.
/// </summary>
interface ILocalStorage
{
    void SetMusicMuted(bool isMuted);
    bool GetMusicMuted();
    void SetSoundMuted(bool isMuted);
    bool GetSoundMuted();

    void SetCardLayout(CardLayout layout);
    CardLayout GetCardLayout();

    void SetMeldProtection(bool enabled);
    bool GetMeldProtection();

    /// <summary>Whether the tutorial may still be shown; at first it may.</summary>
    void SetMeldProtectionTutorialEnabled(bool isEnabled);
    bool IsMeldProtectionTutorialEnabled();

    /// <summary>At first <see cref="PerformanceMode.High"/>.</summary>
    void SetPerformanceMode(PerformanceMode mode);
    PerformanceMode GetPerformanceMode();

    void SetLastLeagueIdShown(string id);
    string? GetLastLeagueIdShown();
    void SetLastLeaguePosition(int position);
    int GetLastLeaguePosition();
    void SetLeagueChanges(int value);
    int GetLeagueChanges();

    void SetLastShownSpecialEventTimestamp(long timeStamp);
    long GetLastShownSpecialEventTimestamp();

    void SetLastStickerTab(string tab);
    string GetLastStickerTab();

    /// <summary>When the game last went to the background, in Unix seconds.</summary>
    void SetLastSessionTimestamp(long ts);
    long GetLastSessionTimestamp();

    bool GetIsTestAccount();

    bool HasPendingTrackingEvents();
    string GetPendingTrackingEvents();
    void SetPendingTrackingEvents(string events);
    void ClearPendingTrackingEvents();
    int GetNextTrackingEventId();
    void SetNextTrackingEventId(int id);

    bool HasPendingDevTrackingEvents();
    string GetPendingDevTrackingEvents();
    void SetPendingDevTrackingEvents(string events);
    void ClearPendingDevTrackingEvents();
    int GetNextDevTrackingEventId();
    void SetNextDevTrackingEventId(int id);

    void SetSelectedEnvironment(RuntimeConfigType env);
    RuntimeConfigType? GetSelectedEnvironment();

    /// <summary>An address that takes the place of the configured one.</summary>
    void SetBackendOverride(string baseUrl);
    string? GetBackendOverrideUrl();

    /// <summary>Takes whether to restore, and answers whether not to.</summary>
    void SetRestorePreviousUserDisabled(bool restoreUser);
    bool GetRestorePreviousUserDisabled();

    void SetCrmMessagesBlocked(bool blockCrm);
    bool GetCrmMessagesBlocked();

    void SetFacebookToken(FacebookAccessToken? fbAccessToken);
    FacebookAccessToken? GetFacebookToken();

    /// <summary>Without a token there is nothing to remember.</summary>
    void SetAppleLoginData(AppleConnectData data);
    AppleConnectData GetAppleConnectData();

    /// <summary>The login that goes along when the player signs in. Null: a guest's.</summary>
    void SetActiveThirdPartyToken(ThirdPartyTokenData? token);

    /// <summary>Forgets all this. The tokens of each client id stay, and so does what others keep under their own keys.</summary>
    void Clear();

    void Save();
}

/// <summary>30 or 60 frames a second.</summary>
enum PerformanceMode { Low, High }
