namespace GinRummy.Game;

/// <summary>What the player has been shown. The server keeps them by name, for good.</summary>
enum OnboardingFlag
{
    BoosterOnboarding, ChestUpgrade, TableStakes, League, Home, Tutorial, Shop, Challenge, Inventory, Ftue, WinStreak, Oklahoma,
    SpecialEvent, ClubsMissionOnboarding, ClubsOnboarding, TutorialFinished, WelcomeGiftReceived, FirstRealGameFinished, FtueFinished,
    Collections, LoginPopupOnNextStart, LoginDone,
}

partial record VelloranUserData
{
    /// <summary>Names of <see cref="OnboardingFlag"/>s.</summary>
    public List<string>? onboardingFlags;
}
