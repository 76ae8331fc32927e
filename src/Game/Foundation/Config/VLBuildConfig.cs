namespace GinRummy.Game;

/// <summary>
/// Which build of the game this is, from assets/settings. Builds of type "store" are for players; all others have tools for testers.
/// </summary>
sealed record VLBuildConfig
{
    public string buildNumber = "1", buildType = "";

    /// <summary>Whether this build is for players. In all others, a tester first chooses the world to play in.</summary>
    public bool IsForPlayers => buildType.ToLowerInvariant() is "store" or "hockey_live";

    /// <summary>Whether this build is for user tests, in which people are watched while they play.</summary>
    public bool IsForUserTests => buildType == "user_test";

    public static VLBuildConfig Read() => ConfigFiles.Read<VLBuildConfig>(nameof(VLBuildConfig));
}
