namespace GinRummy.Game;

/// <summary>The opponent's name, picture and visible things have been loaded.</summary>
sealed record UserProfileLoadedAction(UserProfile profile) : Action;

/// <summary>The player's name and picture, as the server has them now.</summary>
/// <param name="wish">The name that the player wanted. The server may have changed it a little, or not have taken it at all.</param>
sealed record ProfileSavedAction(string? name, string? avatarUrl, string? wish) : Action
{
    /// <param name="before">The player's name until now.</param>
    public bool IsRefused(string? before) => (name ?? "") == (before ?? "") && (wish ?? "") != (before ?? "");
}

/// <summary>Everything that a player's profile page shows.</summary>
sealed record LoadPlayerProfileResponseUser : BuddyUserProfile
{
    /// <summary>"BLOCKED" if the player at this machine wants no challenges from this one.</summary>
    public string? challengeAuthorizationStatus;

    public PublicLeague? leagues;
    public PublicClubs? clubs;
    public PublicCollections? collections;
    public PlayerProfileStatisticsDTO[] statistics = [];
    public AchievementItemsDTO? achievementItems;
}

sealed record PublicLeague(string? divisionId = null, PublicLeaguePlace? divisionInstanceInfo = null);

sealed record PublicLeaguePlace(int position = 0);

/// <param name="status">"XP_LOCKED" while clubs are closed to the player.</param>
sealed record PublicClubs(string? status = null, PublicClubMembership? membership = null);

sealed record PublicClubMembership(ClubInfoDTO? clubInfo = null);

sealed record PublicCollections(AlbumOverviewDTO? currentAlbumOverview = null);

/// <summary>Asks the server about players, and has it change this one. Answers aren't cached, so each is fresh.</summary>
sealed class ProfileService(Queries queries, Mutations mutations, IEventStreamDispatcher events)
{
    static readonly Query<UsersData> Users = $$"""
        query ($userIds: [String]) {users(userIds: $userIds) { {{BuddyUserProfile.Fields}}
        publicInventory { {{PublicInventory.MeetingFields}} } } }
        """;

    static readonly Query<UserData> Profile = $$"""
        query ($userId:String!) {user(userId: $userId) { {{BuddyUserProfile.Fields}} buddyStatus onlineStatus
        xp {status {level total} } publicInventory { {{PublicInventory.Fields}} } challengeAuthorizationStatus
        leagues {divisionId divisionInstanceInfo {position} } clubs {status membership {clubInfo { {{ClubFields.Card}} } } }
        collections {currentAlbumOverview { {{AlbumOverviewDTO.Fields}} } } achievementItems { {{AchievementItemsDTO.Fields}} }
        statistics { {{PlayerProfileStatisticsDTO.Fields}} } }
        me {userId profile { {{ProfileResponseData.Fields}} } } }
        """;

    static readonly Mutation<ProfileResponseData> Update = """
        mutation($name:String, $url:String, $isFacebookConnectData:Boolean)
        {updateUserProfile(name: $name, avatarURL: $url, isFacebookConnectData: $isFacebookConnectData){name avatarURL} }
        """;
    static readonly Mutation<string> Delete = "mutation {deleteUser }";

    Task saving = Task.CompletedTask;

    /// <summary>
    /// Loads another player's public profile, which arrives as <see cref="UserProfileLoadedAction"/>. Without an answer they stay a guest.
    /// </summary>
    public async Task LoadUserWithAction(string serverUserId)
    {
        try
        {
            var users = await queries.Ask(new(Users, new { userIds = new[] { serverUserId } }), (UsersData data) => data.users);
            if (users.Find(user => user.userId == serverUserId) is { } user)
                events.Enqueue(new UserProfileLoadedAction(new(user.userId, user.profile) { publicInventory = user.publicInventory }));
        }
        catch (ResponseException) { }
    }

    /// <summary>
    /// Loads what a profile page shows. Players get their own name as they have chosen it: the server may hide some words from others.
    /// </summary>
    /// <exception cref="ResponseException">There is no such player, or no answer.</exception>
    public Task<LoadPlayerProfileResponseUser> LoadUserProfile(string playerId) =>
        queries.Ask(new(Profile, new { userId = playerId }), (UserData data) =>
            data.me?.userId == playerId && data.user != null ? data.user with { profile = data.me.profile } : data.user);

    /// <summary>
    /// Has the server store the player's name and picture, one change after another. What counts is the form in which it stores them.
    /// </summary>
    /// <exception cref="ResponseException">Both are as they were.</exception>
    public Task<ProfileSavedAction> SaveProfile(string name, string? avatarUrl, bool isFacebookConnect)
    {
        var task = Save(saving);
        saving = task;
        return task;

        async Task<ProfileSavedAction> Save(Task before)
        {
            await Task.WhenAny(before);
            var answer = await mutations.Ask(Update, new { name, url = avatarUrl ?? "", isFacebookConnectData = isFacebookConnect });
            var saved = new ProfileSavedAction(answer.name, answer.avatarURL, name);
            events.Enqueue(saved);
            return saved;
        }
    }

    /// <summary>Deletes the player for good.</summary>
    /// <exception cref="ResponseException">Nothing was deleted.</exception>
    public async Task DeletePlayerAccount()
    {
        var answer = await mutations.Ask(Delete);
        if (answer != "SUCCESS") throw new ResponseException("Delete player account returned " + answer, 200);
    }

    sealed record UsersData(List<BuddyUserProfile>? users);

    sealed record UserData(LoadPlayerProfileResponseUser? user, BuddyUserProfile? me);
}
