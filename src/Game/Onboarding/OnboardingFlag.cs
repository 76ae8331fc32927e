namespace GinRummy.Game;

/// <summary>The introductions that the player has seen. The server stores their names permanently, so they can't change.</summary>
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
