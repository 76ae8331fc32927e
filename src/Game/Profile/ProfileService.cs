namespace GinRummy.Game;

/// <summary>The opponent's name, picture and visible things have come.</summary>
sealed record UserProfileLoadedAction(UserProfile profile) : Action;

/// <summary>Everything that a player's profile page shows.</summary>
sealed record LoadPlayerProfileResponseUser
{
    public string userId = "";

    /// <summary>See <see cref="BuddyUserProfile"/> for this and the online status.</summary>
    public string? buddyStatus, onlineStatus;

    /// <summary>"BLOCKED" if the player wants no challenges from this one.</summary>
    public string? challengeAuthorizationStatus;

    public ProfileResponseData? profile;
    public PublicInventory? publicInventory;
    public XpData? xp;
    public LeagueDataResponseLeague? leagues;
    public ClubsMainDTO? clubs;
    public CollectionsDTO? collections;
    public PlayerProfileStatisticsDTO[] statistics = [];
    public AchievementItemsDTO? achievementItems;
}

/// <summary>Asks the server about players and tells it about the own one. It keeps nothing, so every answer is fresh.</summary>
sealed class ProfileService(IGraphQlService backend, Changes changes, IEventStreamDispatcher events)
{
    static readonly string Users = """
        query ($userIds: [String]) {users(userIds: $userIds) {userId profile {name avatarURL }publicInventory {activeCardback
         {type amount clientConfig name }activeAvatar {clientConfig }activeAvatarFrame {clientConfig }}}}
        """.ReplaceLineEndings("");

    static readonly string Profile = """
        query ($userId:String!) {user(userId: $userId) {collections { currentAlbumOverview { albumId itemsMaxCount
         itemsOwnedCount clientProperties { name value } } } achievementItems { avatarFramesPermanent { item { name
         clientConfig type } itemCounter } avatarFramesTemporary { item { name clientConfig type } itemCounter } cardbacks {
         item { name clientConfig type } itemCounter } tableBackgrounds { item { name clientConfig type } itemCounter } }
         userId profile {name avatarURL }buddyStatus challengeAuthorizationStatus onlineStatus publicInventory
         {activeCardback {type amount clientConfig name }activeAvatar {clientConfig }activeAvatarFrame {clientConfig
         }activeIngameBackground {name clientConfig }}xp {status {level total }}leagues {divisionId divisionInstanceInfo
         {position }}clubs { status membership { clubInfo { clubId currentMemberAmount maxMembers name emblem { color shape
         symbol } } } } statistics { category statsList { name value } } }}
        """.ReplaceLineEndings("");

    const string
        Update = "mutation($name:String, $url:String, $isFacebookConnectData:Boolean)" +
            "{updateUserProfile(name: $name, avatarURL: $url, isFacebookConnectData: $isFacebookConnectData){name\navatarURL} }",
        Delete = "mutation {deleteUser }";

    /// <summary>Brings another player's public profile as <see cref="UserProfileLoadedAction"/>. Without an answer they stay a guest.</summary>
    public async Task LoadUserWithAction(string serverUserId)
    {
        try
        {
            var users = await backend.Ask(new(Users, new { userIds = new[] { serverUserId } }), (UsersData data) => data.users);
            if (users.Find(user => user.userId == serverUserId) is { } user)
                events.Enqueue(new UserProfileLoadedAction(new(user.userId, user.profile) { publicInventory = user.publicInventory }));
        }
        catch (ResponseException) { }
    }

    /// <exception cref="ResponseException">There is no such player, or no answer.</exception>
    public Task<LoadPlayerProfileResponseUser> LoadUserProfile(string playerId) =>
        backend.Ask(new(Profile, new { userId = playerId }), (UserData data) => data.user);

    /// <summary>Stores the own name and picture; the next document brings them back.</summary>
    public void SaveProfile(string? name, string? avatarUrl, bool isFacebookConnect) => backend.MakePrivateRequest(new GraphQlRequest(
        Update, new { name = name ?? "", url = avatarUrl ?? "", isFacebookConnectData = isFacebookConnect })).Forget();

    /// <summary>Deletes the player for good.</summary>
    /// <exception cref="ResponseException">Nothing was deleted.</exception>
    public async Task DeletePlayerAccount()
    {
        var answer = await changes.Ask(new(Delete), (DeleteData data) => data.deleteUser);
        if (answer != "SUCCESS") throw new ResponseException("Delete player account returned " + answer, 200);
    }

    sealed record UsersData(List<BuddyUserProfile>? users);

    sealed record UserData(LoadPlayerProfileResponseUser? user);

    sealed record DeleteData(string? deleteUser);
}

/// <summary>Keeps the opponent's profile. Everybody who holds it already sees the change.</summary>
sealed class OpponentProfileLoadedReducer : IReducer<UserProfileLoadedAction>
{
    public AppState Reduce(AppState state, UserProfileLoadedAction action)
    {
        var (known, news) = (state.gameState.opponentProfile ??= new(), action.profile);
        (known.serverUserId, known.name, known.avatarUrl, known.publicInventory) =
            (news.serverUserId, news.name, news.avatarUrl, news.publicInventory);
        return state;
    }
}
