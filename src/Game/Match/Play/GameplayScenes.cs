namespace GinRummy.Game;

partial class SceneNames
{
    const string
        Gameplay1 = "Gameplay_T1", Gameplay2 = "Gameplay_T2", Gameplay3 = "Gameplay_T3", Gameplay4 = "Gameplay_T4",
        GameplayLeagues = "Gameplay_Special_Leagues";

    /// <summary>The scenes for matches, by the tier of the table.</summary>
    public static readonly string[] Gameplay = [Gameplay1, Gameplay2, Gameplay3, Gameplay4, GameplayLeagues];

    /// <summary>The scene for matches at tables of this tier.</summary>
    public static string GetGameplayScene(int tier) => Gameplay.ElementAtOrDefault(tier - 1) ?? Gameplay1;
}
