namespace GinRummy.Game;

/// <summary>A player as the game knows them: the own player, or the opponent. Everybody who holds one sees its changes.</summary>
sealed class UserProfile
{
    public string? serverUserId;

    /// <summary>Null for players without a name; they are shown as guests.</summary>
    public string? name;

    /// <summary>As the server stores it; see <see cref="AvatarHelper"/>.</summary>
    public string? avatarUrl;

    /// <summary>What customer service should know about the own player.</summary>
    public string[]? customerServiceUserCategories;

    /// <summary>The server wants the own player to choose name and picture anew.</summary>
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
