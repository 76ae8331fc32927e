namespace GinRummy.Game;

/// <summary>
/// A player as the game knows them: the one at this machine, or the opponent. All code that holds the same object sees its changes.
/// </summary>
sealed class UserProfile
{
    public string? serverUserId;

    /// <summary>Null for players without a name; they are shown as guests.</summary>
    public string? name;

    /// <summary>As the server stores it; see <see cref="AvatarHelper"/>.</summary>
    public string? avatarUrl;

    /// <summary>What customer service should know about the player.</summary>
    public string[]? customerServiceUserCategories;

    /// <summary>The server wants the player to choose their name and picture again.</summary>
    public bool shouldUpdateProfile;

    public PublicInventory? publicInventory;

    /// <summary>Where the pictures are, if that is known already.</summary>
    public ProfileUrls? profileUrls;

    public UserProfile() { }

    public UserProfile(string? serverUserId, ProfileResponseData? profile)
    {
        this.serverUserId = serverUserId;
        name = profile?.name is "" ? null : profile?.name;
        avatarUrl = profile?.avatarURL is "" ? null : profile?.avatarURL;
        shouldUpdateProfile = profile is OwnProfileData { shouldUpdateProfile: true };
    }
}

partial struct AppState
{
    /// <summary>The player at this machine.</summary>
    public UserProfile? userProfile;
}
