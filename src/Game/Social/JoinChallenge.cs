namespace GinRummy.Game;

/// <summary>The player accepts a friend's invitation to a match.</summary>
sealed record ChallengeAcceptedAction(Challenge challenge, BuddyUserProfile opponent) : Action;

/// <summary>The player doesn't want to play now.</summary>
sealed record ChallengeRejectTriggeredAction(Challenge challenge) : Action;

/// <summary>
/// Shows a friend's invitation to a match once the friend's profile has loaded, and removes it when the friend takes it back.
/// </summary>
sealed class ShowChallengeInvitationCommand(RequestBuddyProfileProcess profiles, SocialNotificationService notifications)
    : ICommand<ChallengeInvitationReceivedAction>, ICommand<ChallengeInvitationAbortedReceivedAction>
{
    public void Execute(AppState state, ChallengeInvitationReceivedAction action) => Show(action.challenge).Forget();
    public void Execute(AppState state, ChallengeInvitationAbortedReceivedAction action) =>
        notifications.RemoveChallengeNotification(action.challengeId);

    async Task Show(Challenge challenge)
    {
        if (await profiles.Execute(challenge.challengerId) is { } friend)
            notifications.ShowNotification(new(SocialNotificationType.ChallengeInvitationReceived, friend, challenge));
    }
}

sealed class JoinChallengeReducer : IReducer<ChallengeAcceptedAction>
{
    public AppState Reduce(AppState state, ChallengeAcceptedAction action) =>
        state.PlayWith(action.opponent, action.challenge.gameVariant, action.challenge);
}

/// <summary>Takes the player to the match with the friend, or tells the friend that they declined.</summary>
sealed class JoinChallengeCommand(LobbyService lobby, SceneService scenes)
    : ICommand<ChallengeAcceptedAction>, ICommand<ChallengeRejectTriggeredAction>
{
    public void Execute(AppState state, ChallengeAcceptedAction action)
    {
        if (state.currentScene == SceneNames.Matchmaking)
        {
            lobby.Disconnect();
            scenes.ReloadCurrentScene();
        }
        else scenes.Open(SceneNames.Matchmaking, addToHistory: state.currentScene is not (SceneNames.Challenges or SceneNames.Result));
    }

    public void Execute(AppState state, ChallengeRejectTriggeredAction action) => lobby.RejectDirectChallenge(action.challenge.challengeId);
}
