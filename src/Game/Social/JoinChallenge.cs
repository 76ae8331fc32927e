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

/// <summary>Holds back invitations to a match while the player plays or is about to.</summary>
sealed class HoldChallengesCommand(SocialNotificationService notifications) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => notifications.BlockChallenges();
}

/// <summary>Shows invitations to a match again when a match is over or has fallen through.</summary>
sealed class AllowChallengesCommand(SocialNotificationService notifications) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => notifications.AllowChallengesInScene();
}

/// <summary>
/// Shows invitations to a match again in the scene after a match. On the home screen, other news comes first, and nobody is called away from
/// the daily bonus or the first game, which can be repeated.
/// </summary>
sealed class AllowChallengesElsewhereCommand(SocialNotificationService notifications) : ICommand<UpdateCurrentSceneAction>
{
    /// <summary>A link waits until the player has left the list of lessons. A friend wouldn't wait that long.</summary>
    static readonly string[] Scenes = [.. LinkScenes.Usual, SceneNames.Tutorial];

    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (action.scene is SceneNames.DailyBonus or SceneNames.FirstGame) notifications.BlockChallenges();
        else if (action.scene != SceneNames.Home && Scenes.Contains(action.scene)) notifications.AllowChallengesInScene();
    }
}
