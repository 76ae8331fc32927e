namespace GinRummy.Game;

/// <summary>Names of experiments and switches that the server may turn on for a player.</summary>
static class FeatureFlags
{
    public const string
        ChestAwareness = "ChestAwareness",
        LeaguePositionChangedNotification = "LeaguePositionChangedNotification",
        FacebookLogin = "FacebookLogin",
        MeldProtection = "MeldProtection",
        CustomizeCardback = "CustomizeCardback",
        Missions = "FEATURE_MISSIONS_ENABLED",
        Social = "Social",
        IosNotificationBadgeReset = "IosNotificationBadgeReset",
        FeedbackButton = "FeedbackButton",
        ShowTableSelectionPrize = "ShowTableSelectionPrize",
        DisableMissedChestInboxMessage = "DisableMissedChestInboxMessage",
        AdsConsent = "ADS_CONSENT_FEATURE_ENABLED",
        AndroidStoreRatingFlow = "ANDROID_IN_STORE_RATING",
        TableGameModeIndicatorDisabled = "TABLE_GAME_MODE_INDICATOR_DISABLED",
        InviteFriendsPopupEnabled = "INVITE_FRIENDS_POPUP_ENABLED",
        CollectionJokersEnabled = "FEATURE_COLLECTION_JOKERS_ENABLED";
}
