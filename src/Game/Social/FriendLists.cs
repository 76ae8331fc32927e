namespace GinRummy.Game;

static class BuddyOnlineStatus
{
    public const string Online = "ONLINE", Busy = "IN_GAME", Offline = "OFFLINE";
}

/// <summary>Some of the player's friends.</summary>
/// <param name="nextRequestIndex">The index at which the next page begins.</param>
sealed record FriendsResponseAction(List<BuddyUserProfile> buddies, int nextRequestIndex, bool moreBuddiesAvailable) : Action;

/// <summary>The first page of friends, the invitations to become friends, and the last opponents.</summary>
sealed record MixedFriendsResponseAction(
    FriendsResponseAction friends, List<BuddyInvitation>? receivedInvitations, List<BuddyUserProfile> opponentHistory) : Action;

/// <summary>A page of friends couldn't be loaded.</summary>
sealed record FriendListResponseErrorAction : Action;

/// <summary>
/// Loads the player's friends page by page. Friends who are new since the player's last visit are already on the first one.
/// The answers only go to the screen that asked for them.
/// </summary>
sealed class RequestFriendListProcess(Queries queries, InboxService inbox, DispatcherConfig screen, Scene scene)
{
    /// <summary>New friends are asked for with their online status, like the others: without it, nobody could challenge them.</summary>
    static readonly Query<FirstPageData> FirstPage = $$"""
        query ($newFriends:[String], $online:Boolean, $busy:Boolean, $offline:Boolean) {
        users(userIds:$newFriends) { {{BuddyUserProfile.FriendFields}} buddyStatus }
        me {filteredBuddies(online:$online, busy:$busy, offline:$offline) { {{BuddyUserProfile.FriendFields}} }
        opponentHistory { {{BuddyUserProfile.StrangerFields}} } buddyInvitations {receivedInvitations { {{BuddyInvitation.Fields}} } } } }
        """;

    static readonly Query<LaterPageData> LaterPage =
        $$"""query ($offset:Int, $limit:Int) {me {buddies(offset:$offset, limit:$limit) { {{BuddyUserProfile.FriendFields}} } } }""";

    /// <summary>How often the list was begun anew. A page that was asked for before that no longer follows what is on it.</summary>
    int lists;

    /// <param name="newHere">
    /// Friends who have come since the player opened the list, also while this waits. Not all of them are in the inbox.
    /// </param>
    public async Task Execute(int startIndex, int batchSize, IEnumerable<string> newHere)
    {
        var (list, newFriends) = (lists, FindNew());
        try
        {
            if (startIndex > 0)
            {
                var later = new { offset = startIndex, limit = batchSize };
                Answer(Page(await queries.Ask(new(LaterPage, later), (LaterPageData data) => data.me?.buddies, name: "friends"), []));
                return;
            }
            var data = await queries.Ask(new(FirstPage, new { newFriends, online = true, busy = true, offline = true }),
                (FirstPageData data) => data.me?.filteredBuddies == null ? null : data, name: "friends");
            // Whoever has become a friend in the meantime may be missing, so the question is repeated with their names.
            if (FindNew().Except(newFriends).Any())
            {
                await Execute(startIndex, batchSize, newHere);
                return;
            }
            // Somebody may have ended the friendship since the message about it came. Not every server says so.
            var (me, recent) = (data.me!, data.users?.FindAll(user => user.buddyStatus is null or BuddyStatusType.Friend));
            var page = Page(me.filteredBuddies!, recent ?? []);
            if (recent != null) inbox.ForgetNewFriends([.. newFriends.Except(page.buddies.Select(friend => friend.userId))]);
            lists++;
            Answer(new MixedFriendsResponseAction(page, me.buddyInvitations?.receivedInvitations, me.opponentHistory ?? []));
        }
        catch (ResponseException)
        {
            Answer(new FriendListResponseErrorAction());
        }

        string[] FindNew() => [.. inbox.GetNewFriends().Union(newHere)];

        void Answer(Action action)
        {
            if (!scene.IsLeft && (startIndex == 0 || list == lists)) screen.Enqueue(action);
        }

        FriendsResponseAction Page(List<BuddyUserProfile> friends, List<BuddyUserProfile> recent)
        {
            List<BuddyUserProfile> all = [.. friends.UnionBy(recent, friend => friend.userId)];
            var recently = FindNew();
            foreach (var friend in all) friend.isNew = recently.Contains(friend.userId);
            return new(all, startIndex + friends.Count, friends.Count == batchSize);
        }
    }

    sealed record LaterPageData(Friends? me);

    sealed record Friends(List<BuddyUserProfile>? buddies);

    sealed record FirstPageData(Lists? me, List<BuddyUserProfile>? users);

    sealed record Lists(
        List<BuddyUserProfile>? filteredBuddies, List<BuddyUserProfile>? opponentHistory, BuddyInvitationLists? buddyInvitations);
}

/// <summary>
/// Asks the server to report when friends come online or go offline, see
/// <see cref="OnlineStatusUpdateReceivedAction"/>, until the player leaves the screens that show it.
/// </summary>
sealed class WatchFriendsProcess(IGraphQlService backend, Queries queries, IEventStreamDispatcher events)
{
    static readonly Query<WatchedData> Watch = """
        query ($online:Boolean,$busy:Boolean,$offline:Boolean) {me { filteredBuddies(online:$online,busy:$busy,offline:$offline)
        {userId onlineStatus profile { avatarURL name }xp {status {level }}}}}
        """;

    const string Stop = "mutation {disableRealtimeStatusUpdates }";

    /// <summary>What has changed until now is in the answer.</summary>
    public async Task Start()
    {
        try
        {
            var friends = await queries.Insist(new(Watch, new { online = true, busy = true, offline = true }),
                (WatchedData data) => data.me?.filteredBuddies, name: "who is online");
            events.Enqueue(new OnlineStatusUpdateReceivedAction(
                friends.DistinctBy(friend => friend.userId).ToDictionary(friend => friend.userId, friend => friend.onlineStatus)));
        }
        catch (ResponseException) { }
    }

    public async Task End()
    {
        try { await backend.MakePrivateRequest(new GraphQlRequest(Stop)); }
        catch (ResponseException error) { error.Log("Friends are still watched: {0}"); }
    }

    sealed record WatchedData(Watched? me);

    sealed record Watched(List<BuddyUserProfile>? filteredBuddies);
}

/// <summary>The server forgets who watches when the connection is lost, so the game asks again after each.</summary>
sealed class WatchFriendsCommand(WatchFriendsProcess friends) : ICommand<PushesConnectedAction>
{
    public void Execute(AppState state, PushesConnectedAction action) => friends.Start().Forget();
}

/// <summary>On the way from the list of friends to a match with one of them, the updates go on, so that none is missed.</summary>
sealed class StopStatusUpdatesCommand(WatchFriendsProcess friends) : ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (ShowsFriends(state.previousScene) && !ShowsFriends(state.currentScene)) friends.End().Forget();
    }

    static bool ShowsFriends(string? scene) => scene is SceneNames.Social or SceneNames.Challenges;
}
