namespace GinRummy.Game;

/// <summary>The names of all full scenes.</summary>
static class SceneNames
{
    public const string
        Main = "Main",
        Gameplay_T1 = "Gameplay_T1",
        Gameplay_T2 = "Gameplay_T2",
        Gameplay_T3 = "Gameplay_T3",
        Gameplay_T4 = "Gameplay_T4",
        GamePlay_T5 = "Gameplay_Special_Leagues",
        Matchmaking = "Matching_4",
        FacebookReauthenticate = "FacebookLogin_Expired",
        PlayerProfile = "PlayerProfile_achievements",
        Home = "Home",
        HomeOnboarding = "Home_Onboarding_v3",
        TableSelection = "TableSelection",
        TableSelectionOnboarding = "TableSelection_Onboarding",
        Leagues = "LeaguesMain",
        LeaguesOnboarding = "LeaguesMain_Onboarding",
        Shop = "Shop",
        Inventory = "Inventory",
        Social = "Social",
        Tutorial = "Tutorial",
        Result = "Result_3",
        ResultOnboarding = Result,
        Missions = "Missions_v3",
        BoosterOnboarding = "BoosterOnboarding_newOnboarding",
        Boot = "Boot_Beta",
        FacebookLogin = "FacebookLogin",
        PlayerProfileForcedUpdate = "PlayerProfileForcedUpdate",
        OpponentProfile = "OpponentProfile_achievements",
        Challenges = "Challenge_v2",
        PlayerMigration = "PlayerMigration",
        AppInbox = "Inbox",
        Settings = "Settings",
        SpecialEvent = "SpecialEvent",
        DailyBonus = "DailyBonus",
        Clubs = "Clubs",
        ClubProfile = "ClubProfile",
        CollectionsAlbums = "Collections_Albums",
        CollectionsItems = "Collections_InsideCollection",
        CollectionsPreviousCollection = "Collections_InsideOldAlbum",
        Test = "TestScene";

    /// <summary>The card table for a tier of stakes.</summary>
    public static string GetGameplayScene(int tier) => tier switch
    {
        2 => Gameplay_T2,
        3 => Gameplay_T3,
        4 => Gameplay_T4,
        5 => GamePlay_T5,
        _ => Gameplay_T1,
    };

    /// <summary>The league table doesn't count: players there stay reachable for everything that waits during a match.</summary>
    public static bool IsGameplayScene(string name) => name is Gameplay_T1 or Gameplay_T2 or Gameplay_T3 or Gameplay_T4;
}
