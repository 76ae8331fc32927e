namespace GinRummy.Game;

/// <summary>The game has started and read what it remembers.</summary>
sealed record AppStartedAction : Action
{
    public string? appVersion, clientId, advertisingId, vendorId;
    public bool trackingEnabled, musicMuted, soundMuted;
    public bool isMeldProtectionEnabled, isMeldProtectionTutorialEnabled;
    public CardLayout cardLayout;
    public int leaguePositionInLastSession, leagueChanges;
    public FacebookAccessToken? facebookAccessToken;
}

sealed class AppStartedReducer : IReducer<AppStartedAction>
{
    public AppState Reduce(AppState state, AppStartedAction action)
    {
        state.version = action.appVersion;
        state.advertisingId = action.advertisingId;
        state.vendorId = action.vendorId;
        state.trackingEnabled = action.trackingEnabled;
        state.musicMuted = action.musicMuted;
        state.soundMuted = action.soundMuted;
        state.isMeldProtectionEnabled = action.isMeldProtectionEnabled;
        state.isMeldProtectionTutorialEnabled = action.isMeldProtectionTutorialEnabled;
        state.cardLayout = action.cardLayout;
        state.leaguePositionInLastSession = action.leaguePositionInLastSession;
        state.leagueChanges = action.leagueChanges;
        state.previousFacebookLoginData = new(action.facebookAccessToken);
        return state;
    }
}

partial struct AppState
{
    public string? advertisingId, vendorId;
    public bool trackingEnabled;
    public bool isMeldProtectionEnabled, isMeldProtectionTutorialEnabled;
    public CardLayout cardLayout;

    /// <summary>After so many seconds in the background the game must start anew.</summary>
    public long backgroundRefreshTimeout;
}
