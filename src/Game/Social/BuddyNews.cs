namespace GinRummy.Game;

/// <summary>The player's invitation is on its way.</summary>
sealed record ShowBuddyInvitationSentAction(BuddyUserProfile user) : Action;

/// <summary>The player's invitation is taken back.</summary>
sealed record ShowBuddyInvitationRevokedAction(BuddyUserProfile user) : Action;

/// <summary>Finds out who somebody is, however long that takes. News of players who can't be found is no news.</summary>
sealed class RequestBuddyProfileProcess(Changes changes, Questions questions)
{
    static readonly Query<UserData> Query = $$"""query ($userId:String!) {user(userId: $userId) { {{BuddyUserProfile.Fields}} } }""";

    public Task<BuddyUserProfile?> Execute(string? userId) => changes.Once($"who is {userId}", async () =>
    {
        try { return await questions.Insist(new(Query, new { userId }), (UserData data) => data.user); }
        catch (ResponseException) { return null; }
    });

    sealed record UserData(BuddyUserProfile? user);
}

/// <summary>The server names only a number. The game wants to know who it is.</summary>
sealed class BuddyNotificationReceivedCommand(RequestBuddyProfileProcess profiles, IEventStreamDispatcher events)
    : ICommand<BuddyInvitationReceivedAction>, ICommand<BuddyInvitationAcceptedAction>
{
    public void Execute(AppState state, BuddyInvitationReceivedAction action) =>
        Tell(action.userId, BuddyStatusType.InvitationReceived, user => new SocialBuddyInvitationReceivedAction(user)).Forget();

    public void Execute(AppState state, BuddyInvitationAcceptedAction action) =>
        Tell(action.userId, BuddyStatusType.Friend, user => new SocialBuddyInvitationAcceptedAction(user)).Forget();

    /// <summary>Tells the news if the other player is still what it says, once it is known who that is.</summary>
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
/// Does what the player has answered on a banner. An invitation to a match is refused if they are on the way to another one by now.
/// </summary>
sealed class AnswerNotificationCommand(Screens screens, IEventStreamDispatcher events)
    : ICommand<SocialNotificationAcceptedAction>, ICommand<SocialNotificationRejectedAction>
{
    public void Execute(AppState state, SocialNotificationAcceptedAction action) => events.Enqueue(
        action.notification is not { challenge: { } challenge, user: var user }
            ? new AcceptBuddyInvitationAction(action.notification.user.userId)
        : IsTaken(state) ? new ChallengeRejectTriggeredAction(challenge)
        : new ChallengeAcceptedAction(challenge, user));

    bool IsTaken(AppState state) => screens.Is(state.currentScene, SceneKind.GamePlay)
        || state is { currentScene: SceneNames.Matchmaking, isSearching: true, challengeData.isDirectChallenge: false };

    public void Execute(AppState state, SocialNotificationRejectedAction action) => events.Enqueue(
        action.notification.challenge is { } challenge ? new ChallengeRejectTriggeredAction(challenge)
        : new RejectBuddyInvitationAction(action.notification.user.userId));
}
