namespace GinRummy.Game;

/// <summary>How the player likes to hold the cards.</summary>
static class MatchSettings
{
    public static readonly Setting<CardLayout> CardLayout = new("cardLayout");
    public static readonly Setting<bool> MeldProtection = new("meldProtectionEnabled");

    /// <summary>Whether the player has yet to be told how melds are locked.</summary>
    public static readonly Setting<bool> MeldProtectionTutorial = new("isMeldProtectionTutorialEnabled", true);
}

sealed class MatchSettingsReducer : IReducer<AppStartedAction>
{
    public AppState Reduce(AppState state, AppStartedAction action) => state with
    {
        cardLayout = action.remembered.Get(MatchSettings.CardLayout),
        isMeldProtectionEnabled = action.remembered.Get(MatchSettings.MeldProtection),
        isMeldProtectionTutorialEnabled = action.remembered.Get(MatchSettings.MeldProtectionTutorial),
    };
}

partial struct AppState
{
    public CardLayout cardLayout;
    public bool isMeldProtectionEnabled, isMeldProtectionTutorialEnabled;

    /// <summary>Whether melds can be locked at all.</summary>
    public readonly bool HasMeldProtection => featureFlags?.Contains("MeldProtection") == true;

    /// <summary>In the first game nothing is locked.</summary>
    public readonly bool IsMeldProtected => HasMeldProtection && isMeldProtectionEnabled && !match.isLesson;
}
