namespace GinRummy.Game;

/// <summary>The player has invited somebody to become friends.</summary>
sealed record ShowBuddyInvitationSentAction(BuddyUserProfile user) : Action;

/// <summary>The player has taken an invitation back.</summary>
sealed record ShowBuddyInvitationRevokedAction(BuddyUserProfile user) : Action;

/// <summary>Loads another player's profile, however long that takes. News about players who can't be found is dropped.</summary>
sealed class RequestBuddyProfileProcess(Queries queries)
{
    /// <summary>With the online status, since the player may be a new friend, who can be challenged at once.</summary>
    static readonly Query<UserData> Query = $$"""
        query ($userId:String!) {user(userId: $userId) { {{BuddyUserProfile.Fields}}
        buddyStatus onlineStatus xp {status {level} } publicInventory { {{PublicInventory.MeetingFields}} } } }
        """;

    public async Task<BuddyUserProfile?> Execute(string? userId)
    {
        try { return await queries.Insist(new(Query, new { userId }), (UserData data) => data.user, name: "buddy"); }
        catch (ResponseException error)
        {
            Log.Warn($"Failed to load profile for buddy {userId}: {error.Message}");
            return null;
        }
    }

    sealed record UserData(BuddyUserProfile? user);
}

/// <summary>The server only sends an id, so the player's profile is loaded before the news is shown.</summary>
sealed class BuddyNotificationReceivedCommand(RequestBuddyProfileProcess profiles, IEventStreamDispatcher events)
    : ICommand<BuddyInvitationReceivedAction>, ICommand<BuddyInvitationAcceptedAction>
{
    public void Execute(AppState state, BuddyInvitationReceivedAction action) =>
        Tell(action.userId, BuddyStatusType.InvitationReceived, user => new SocialBuddyInvitationReceivedAction(user)).Forget();

    public void Execute(AppState state, BuddyInvitationAcceptedAction action) =>
        Tell(action.userId, BuddyStatusType.Friend, user => new SocialBuddyInvitationAcceptedAction(user)).Forget();

    /// <summary>Loads the other player's profile, and passes the news on if it still holds.</summary>
    async Task Tell(string? userId, string status, Func<BuddyUserProfile, Action> news)
    {
        if (await profiles.Execute(userId) is { } user && user.buddyStatus == status) events.Enqueue(news(user));
    }
}

sealed class ShowBuddyNewsCommand(SocialNotificationService notifications)
    : ICommand<ShowBuddyInvitationSentAction>, ICommand<ShowBuddyInvitationRevokedAction>, ICommand<SocialBuddyInvitationReceivedAction>,
        ICommand<SocialBuddyInvitationAcceptedAction>
{
    public void Execute(AppState state, ShowBuddyInvitationSentAction action) =>
        Show(SocialNotificationType.BuddyInvitationSent, action.user);
    public void Execute(AppState state, ShowBuddyInvitationRevokedAction action) =>
        Show(SocialNotificationType.BuddyInvitationRevoked, action.user);
    public void Execute(AppState state, SocialBuddyInvitationReceivedAction action) =>
        Show(SocialNotificationType.BuddyInvitationReceived, action.user);
    public void Execute(AppState state, SocialBuddyInvitationAcceptedAction action) =>
        Show(SocialNotificationType.BuddyInvitationAccepted, action.user);

    void Show(SocialNotificationType type, BuddyUserProfile user) => notifications.ShowNotification(new(type, user));
}

/// <summary>
/// Carries out the player's answer to a banner. An invitation to a match is refused if they are already on the way to another one.
/// </summary>
sealed class AnswerBannerCommand(Screens screens, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<SocialNotificationAcceptedAction>, ICommand<SocialNotificationRejectedAction>
{
    public void Execute(AppState state, SocialNotificationAcceptedAction action)
    {
        if (action.notification is not { challenge: { } challenge, user: var friend })
            events.Enqueue(new AcceptBuddyInvitationAction(action.notification.user.userId));
        else if (state is { isSearching: true, match.isChallenge: false })
            events.Enqueue(new ChallengeRejectTriggeredAction(challenge));
        else Join(challenge, friend).Forget();
    }

    /// <summary>If another screen is just opening, the match has to wait for it. It may be a card table, where the player has to stay.</summary>
    async Task Join(Challenge challenge, BuddyUserProfile friend)
    {
        await scenes.UntilLoaded();
        events.Enqueue(screens.Is(scenes.currentSceneName, SceneKind.GamePlay)
            ? new ChallengeRejectTriggeredAction(challenge) : new ChallengeAcceptedAction(challenge, friend));
    }

    public void Execute(AppState state, SocialNotificationRejectedAction action) => events.Enqueue(
        action.notification.challenge is { } challenge ? new ChallengeRejectTriggeredAction(challenge)
        : new RejectBuddyInvitationAction(action.notification.user.userId));
}
