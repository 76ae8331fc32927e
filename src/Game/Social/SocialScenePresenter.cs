namespace GinRummy.Game;

enum SocialItemKind { Invitation, Invite, Friend, Opponent, Fetching, Failed }

/// <summary>An entry of one of the lists: a player, or a placeholder such as the one for friends that are loading.</summary>
sealed class SocialItem(SocialItemKind kind, BuddyUserProfile? user = null)
{
    public SocialItemKind Kind => kind;
    public BuddyUserProfile User { get; set; } = user!;

    /// <summary>When an invitation expires, in Unix seconds; negative if that isn't known.</summary>
    public long ValidUntil { get; init; } = -1;

    /// <summary>There is a reward for bringing a friend.</summary>
    public bool HasReward { get; init; }

    /// <summary>The opponent of the latest match.</summary>
    public bool IsMostRecent { get; init; }

    /// <summary>The server has been asked for something, and hasn't answered.</summary>
    public bool IsBusy { get; set; }

    /// <summary>The player has said no to an invitation.</summary>
    public bool IsDeclined { get; set; }
}

/// <summary>
/// Keeps both lists in step with the server, whether the change comes from the player, here or on a banner, or from somebody else.
/// </summary>
sealed class SocialScenePresenter(
    SocialView view, Dispatcher dispatcher, RequestFriendListProcess lists, InboxService inbox, LocalizationService texts,
    IEventStreamDispatcher events) : IInitializable
{
    readonly List<SocialItem> invitations = [], friends = [], opponents = [];

    /// <summary>
    /// Who is online, as far as the server has reported it since the list was asked for. It may do so before a new friend is on the list.
    /// </summary>
    readonly Dictionary<string, string> reported = [];

    SocialItem? invite;
    int nextRequestIndex;
    bool isReady, moreFriendsAvailable, isRequesting, hasFailed;

    public void Initialize()
    {
        view.EndReached.AddListener(LoadMore);
        view.Retried.AddListener(Retry);
        view.FriendsLeft.AddListener(LeaveFriends);
        view.Answered.AddListener((item, accepts) =>
        {
            item.IsDeclined = !accepts;
            Ask(item, accepts ? new AcceptBuddyInvitationAction(item.User.userId) : new RejectBuddyInvitationAction(item.User.userId));
        });
        view.Asked.AddListener(item => Ask(item, item.User.buddyStatus == BuddyStatusType.InvitationSent
            ? new RevokeBuddyInvitationAction(item.User)
            : new RequestOpponentAsFriendAction(item.User)));
    }

    public void Load()
    {
        view.ShowLoading();
        Request(0);
    }

    /// <summary>Loads the lists again. Until they arrive, the player goes on with the old ones.</summary>
    public void Update()
    {
        if (isReady) Request(0);
    }

    /// <summary>Loads the lists again if the inbox names a friend who isn't a new one there. Not every server also sends a push.</summary>
    public void FindNewFriends()
    {
        if (inbox.GetNewFriends().Any(friend => Find(friends, friend) is not { User.isNew: true })) Update();
    }

    /// <summary>The new friends on the list have been seen, and aren't new next time.</summary>
    public void LeaveFriends()
    {
        if (!view.ShowsFriends) return;
        inbox.ForgetNewFriends([.. friends.Select(friend => friend.User.userId)]);
        events.Enqueue(new BadgesChangedAction());
    }

    void LoadMore()
    {
        if (moreFriendsAvailable && !isRequesting && !hasFailed) Request(nextRequestIndex);
    }

    void Retry()
    {
        if (!isReady)
        {
            Load();
            return;
        }
        Request(nextRequestIndex);
        ShowFriends();
    }

    void Request(int startIndex)
    {
        (isRequesting, hasFailed) = (true, false);
        if (startIndex == 0) reported.Clear();
        lists.Execute(startIndex, dispatcher.AppState.friendRequestBatchSize,
            friends.Where(friend => friend.User.isNew).Select(friend => friend.User.userId)).Forget();
    }

    void Ask(SocialItem item, Action wish)
    {
        item.IsBusy = true;
        view.Refresh(item);
        events.Enqueue(wish);
    }

    public void ShowFriends(AppState state, MixedFriendsResponseAction answer)
    {
        isReady = true;
        var hasReward = state.referral is { HasReward: true };
        if (!Invitations.AreOffered(state)) invite = null;
        else if (invite?.HasReward != hasReward) invite = new(SocialItemKind.Invite) { HasReward = hasReward };
        // New friends come first.
        var sorted = answer.friends.buddies.OrderBy(friend => !friend.isNew)
            .ThenBy(friend => texts.NameOf(friend.profile?.name), StringComparer.Ordinal);
        SocialItem[] listed = [.. sorted.Select(MakeFriend)];
        friends.Clear();
        friends.AddRange(listed);
        opponents.Clear();
        opponents.AddRange(
            answer.opponentHistory.Select((user, index) => new SocialItem(SocialItemKind.Opponent, user) { IsMostRecent = index == 0 }));
        view.ShowOpponents(opponents);
        UpdateInvitations(state);
        AppendFriends(answer.friends);
    }

    /// <summary>Adds a page of friends. Friends made in the meantime are already on the list.</summary>
    public void AppendFriends(FriendsResponseAction page)
    {
        isRequesting = false;
        (nextRequestIndex, moreFriendsAvailable) = (page.nextRequestIndex, page.moreBuddiesAvailable);
        foreach (var friend in page.buddies.Select(MakeFriend))
            if (!friends.Contains(friend)) friends.Add(friend);
        ShowFriends();
    }

    public void OnPagedFriendsRequestFailed()
    {
        (isRequesting, hasFailed) = (false, true);
        if (isReady) ShowFriends();
        else view.ShowFailed();
    }

    /// <summary>Updates a player on all lists after the server has said how they are related to this one.</summary>
    public void Follow(AppState state, RelationAction news)
    {
        var (invitation, opponent, friend) = (Find(invitations, news.userId), Find(opponents, news.userId), Find(friends, news.userId));
        foreach (var item in new[] { invitation, opponent }.OfType<SocialItem>())
        {
            item.IsBusy = false;
            item.User.buddyStatus = news.BuddyStatus ?? item.User.buddyStatus;
            view.Refresh(item);
        }
        if (news.BuddyStatus == null || !isReady) return;
        if (news.BuddyStatus == BuddyStatusType.Friend && friend == null)
        {
            var user = (news as SocialBuddyInvitationAcceptedAction)?.user ?? invitation?.User ?? opponent?.User;
            if (user != null)
                friends.Insert(0, MakeFriend(user with { buddyStatus = BuddyStatusType.Friend, isNew = true }));
        }
        else if (news.BuddyStatus != BuddyStatusType.Friend && friend != null)
        {
            // The server's list is shorter by one, so the next page begins one friend earlier.
            friends.Remove(friend);
            nextRequestIndex--;
        }
        UpdateInvitations(state);
        ShowFriends();
    }

    /// <summary>Whoever is on the list already keeps their tile.</summary>
    SocialItem MakeFriend(BuddyUserProfile user)
    {
        var item = Find(friends, user.userId) ?? new(SocialItemKind.Friend);
        item.User = user with { onlineStatus = reported.GetValueOrDefault(user.userId) ?? user.onlineStatus };
        return item;
    }

    void UpdateInvitations(AppState state)
    {
        var known = invitations.ToArray();
        invitations.Clear();
        invitations.AddRange((state.receivedInvitations ?? []).Select(invitation =>
            Array.Find(known, item => item.User.userId == invitation.user.userId)
                ?? new(SocialItemKind.Invitation, invitation.user) { ValidUntil = invitation.validUntil }));
    }

    void ShowFriends()
    {
        List<SocialItem> items = [.. invitations, .. friends];
        // Without a reward, the note on an empty list says more.
        if (invite != null && (items.Count > 0 || invite.HasReward)) items.Insert(invitations.Count, invite);
        if (moreFriendsAvailable) items.Add(new(hasFailed ? SocialItemKind.Failed : SocialItemKind.Fetching));
        view.ShowFriends(items);
    }

    public void UpdateOnlineStatus(Dictionary<string, string?> updatedUsers)
    {
        foreach (var (userId, status) in updatedUsers)
        {
            if (status == null) continue;
            reported[userId] = status;
            if (Find(friends, userId) is not { } friend) continue;
            friend.User.onlineStatus = status;
            view.Refresh(friend);
        }
    }

    static SocialItem? Find(IEnumerable<SocialItem> items, string userId) => items.FirstOrDefault(item => item.User.userId == userId);
}
