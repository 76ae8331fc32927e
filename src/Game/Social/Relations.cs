namespace GinRummy.Game;

/// <summary>How another player is related to this one.</summary>
static class BuddyStatusType
{
    public const string Friend = "FRIEND", InvitationSent = "INVITATION_SENT", InvitationReceived = "INVITATION_RECEIVED",
        NoRelation = "NO_RELATION";
}

/// <summary>The server's answers to requests about another player. All other codes mean that nothing has changed.</summary>
static class InvitationResultCode
{
    public const string
        Success = "SUCCESS", Error = "ERROR", AlreadyBuddies = "ALREADY_BUDDIES", InvitationAlreadySent = "ALREADY_INVITATION_SENT",
        InvitationNotFound = "INVITATION_NOT_FOUND", InvitationBlocked = "BLOCKED_INVITATION_SENT",

        // The server hasn't answered yet, and the player has been told so.
        NoAnswer = "NO_ANSWER";
}

/// <summary>The player wants to be friends with somebody.</summary>
sealed record RequestOpponentAsFriendAction(BuddyUserProfile user) : Action;

/// <summary>The player takes an invitation back.</summary>
sealed record RevokeBuddyInvitationAction(BuddyUserProfile user) : Action;

sealed record AcceptBuddyInvitationAction(string userId) : Action;

sealed record RejectBuddyInvitationAction(string userId) : Action;

/// <summary>The player has confirmed that they want to end a friendship.</summary>
sealed record RemoveBuddyAction(string userId) : Action;

/// <summary>
/// The server has said how somebody is related to the player, as an answer or by itself. Screens that show
/// players bind all these actions at once, see
/// <see cref="RelationBindings.MapRelations"/>.
/// </summary>
abstract record RelationAction(string userId) : Action
{
    /// <summary>See <see cref="BuddyStatusType"/>. Null: the request failed, and nothing has changed.</summary>
    public abstract string? BuddyStatus { get; }
}

sealed record OpponentAsFriendResponseAction(string userId, string responseCode) : RelationAction(userId)
{
    public override string? BuddyStatus =>
        responseCode is InvitationResultCode.Success or InvitationResultCode.InvitationAlreadySent ? BuddyStatusType.InvitationSent : null;
}

sealed record RevokeBuddyInvitationResponseAction(string userId, string responseCode) : RelationAction(userId)
{
    public override string? BuddyStatus =>
        responseCode is InvitationResultCode.Success or InvitationResultCode.InvitationNotFound ? BuddyStatusType.NoRelation : null;
}

sealed record AcceptBuddyInvitationResponseAction(string userId, string responseCode) : RelationAction(userId)
{
    public override string? BuddyStatus =>
        responseCode is InvitationResultCode.Success or InvitationResultCode.AlreadyBuddies ? BuddyStatusType.Friend : null;
}

sealed record RejectBuddyInvitationResponseAction(string userId, string responseCode) : RelationAction(userId)
{
    public override string? BuddyStatus =>
        responseCode is InvitationResultCode.Success or InvitationResultCode.InvitationNotFound ? BuddyStatusType.NoRelation : null;
}

sealed record RemoveBuddyResponseAction(string userId, string responseCode) : RelationAction(userId)
{
    public override string? BuddyStatus => responseCode == InvitationResultCode.Success ? BuddyStatusType.NoRelation : null;
}

/// <summary>Somebody wants to be friends with the player.</summary>
sealed record SocialBuddyInvitationReceivedAction(BuddyUserProfile user) : RelationAction(user.userId)
{
    public override string BuddyStatus => BuddyStatusType.InvitationReceived;
}

/// <summary>Somebody has accepted the player's invitation.</summary>
sealed record SocialBuddyInvitationAcceptedAction(BuddyUserProfile user) : RelationAction(user.userId)
{
    public override string BuddyStatus => BuddyStatusType.Friend;
}

/// <summary>Somebody has taken an invitation back.</summary>
sealed record BuddyInvitationRevokedNotificationAction(string userId) : RelationAction(userId)
{
    public override string BuddyStatus => BuddyStatusType.NoRelation;
}

static class RelationBindings
{
    /// <summary>Runs a command whenever another player's relation to this one changes, for whatever reason.</summary>
    public static DispatcherConfig MapRelations<TCommand>(this DispatcherConfig config) where TCommand : ICommand<RelationAction> => config
        .AddCommand<OpponentAsFriendResponseAction, TCommand>()
        .AddCommand<RevokeBuddyInvitationResponseAction, TCommand>()
        .AddCommand<AcceptBuddyInvitationResponseAction, TCommand>()
        .AddCommand<RejectBuddyInvitationResponseAction, TCommand>()
        .AddCommand<RemoveBuddyResponseAction, TCommand>()
        .AddCommand<SocialBuddyInvitationReceivedAction, TCommand>()
        .AddCommand<SocialBuddyInvitationAcceptedAction, TCommand>()
        .AddCommand<BuddyInvitationRevokedNotificationAction, TCommand>();
}

/// <summary>Sends the player's requests about others to the server, and passes the outcome on to the game.</summary>
sealed class ChangeRelationCommand(
    Mutations mutations, AnswerTimeout timeout, Toasts toasts, LeanplumService marketing, ITrackingService tracking,
    IEventStreamDispatcher events)
    : ICommand<RequestOpponentAsFriendAction>, ICommand<RevokeBuddyInvitationAction>, ICommand<AcceptBuddyInvitationAction>,
        ICommand<RejectBuddyInvitationAction>, ICommand<RemoveBuddyAction>
{
    public void Execute(AppState state, RequestOpponentAsFriendAction action)
    {
        marketing.Track("Client_Friends_Interaction", new() { ["action"] = "friend_request_issued" });
        if (state.currentScene == SceneNames.Social) tracking.Track("Send_Friend_Request", 1, new() { ["sent_from"] = "recent_opponents" });
        Ask("sendBuddyInvitation", action.user.userId, code => new OpponentAsFriendResponseAction(action.user.userId, code),
            new ShowBuddyInvitationSentAction(action.user)).Forget();
    }

    public void Execute(AppState state, RevokeBuddyInvitationAction action) =>
        Ask("revokeBuddyInvitation", action.user.userId, code => new RevokeBuddyInvitationResponseAction(action.user.userId, code),
            new ShowBuddyInvitationRevokedAction(action.user)).Forget();

    public void Execute(AppState state, AcceptBuddyInvitationAction action)
    {
        marketing.Track("Client_Friends_Interaction", new() { ["action"] = "friend_request_accepted" });
        Ask("acceptBuddyInvitation", action.userId, code => new AcceptBuddyInvitationResponseAction(action.userId, code)).Forget();
    }

    public void Execute(AppState state, RejectBuddyInvitationAction action) =>
        Ask("rejectBuddyInvitation", action.userId, code => new RejectBuddyInvitationResponseAction(action.userId, code)).Forget();

    public void Execute(AppState state, RemoveBuddyAction action) =>
        Ask("removeBuddy", action.userId, code => new RemoveBuddyResponseAction(action.userId, code)).Forget();

    async Task Ask(string mutation, string userId, Func<string, RelationAction> answer, Action? then = null)
    {
        try { await timeout.For(Change()); }
        catch (OperationCanceledException) { events.Enqueue(answer(InvitationResultCode.NoAnswer)); }

        async Task Change()
        {
            var code = InvitationResultCode.Error;
            try
            {
                var request =
                    new GraphQlRequest($"mutation($userId:String) {{{mutation}(userId:$userId) {{resultCode userId }}}}", new { userId });
                code = await mutations.Ask(
                    request, (Dictionary<string, Result> data) => data.GetValueOrDefault(mutation)?.resultCode, name: mutation);
            }
            catch (ResponseException) { }
            var outcome = answer(code);
            if (code == InvitationResultCode.InvitationBlocked) events.Enqueue(new ShowGenericErrorAction(AppError.BuddyInvitationLimit));
            else if (outcome.BuddyStatus == null)
            {
                toasts.Tell("friends.failed");
                // The other player may have been faster, so the lists are loaded again.
                events.Enqueue(new OutOfStepAction());
            }
            else if (code == InvitationResultCode.Success && then != null) events.Enqueue(then);
            events.Enqueue(outcome);
        }
    }

    sealed record Result(string? resultCode);
}

/// <summary>Keeps the invitations that wait for the player's answer.</summary>
sealed class InvitationsReducer : IReducer<RelationAction>
{
    public AppState Reduce(AppState state, RelationAction action)
    {
        if (action.BuddyStatus == null) return state;
        List<BuddyInvitation> others = [.. (state.receivedInvitations ?? []).Where(invitation => invitation.user.userId != action.userId)];
        if (action is SocialBuddyInvitationReceivedAction { user: var user }) others.Insert(0, new() { validUntil = -1, user = user });
        return state with { receivedInvitations = others };
    }
}

/// <summary>
/// Updates the badges that count invitations and new friends, and removes the banner of an invitation that has been dealt with.
/// </summary>
sealed class FollowInvitationsCommand(SocialNotificationService notifications, InboxService inbox, IEventStreamDispatcher events)
    : ICommand<RelationAction>
{
    public void Execute(AppState state, RelationAction action)
    {
        if (action.BuddyStatus is not (null or BuddyStatusType.InvitationReceived)) notifications.RemoveInvitation(action.userId);
        if (action.BuddyStatus == BuddyStatusType.NoRelation) inbox.ForgetNewFriends(action.userId);
        events.Enqueue(new BadgesChangedAction());
    }
}
