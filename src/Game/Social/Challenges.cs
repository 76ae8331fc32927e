namespace GinRummy.Game;

/// <summary>The terms of a match between friends.</summary>
sealed record LobbyDirectChallengeConfig
{
    public int challengerStake;
    public string? challengerCurrency;

    /// <summary>For how many seconds a friend can answer; 0: for as long as the one who has asked waits.</summary>
    public int directChallengeTimeout;
}

/// <summary>Another player's invitation to a match.</summary>
sealed record Challenge
{
    public string? challengeId, challengerId, stake, winnings;
    public GameVariant gameVariant;

    /// <summary>Where the match will be.</summary>
    public string? endpoint;
}

/// <summary>A friend invites the player to a match.</summary>
sealed record ChallengeInvitationReceivedAction(Challenge challenge) : Action;

/// <summary>The friend has taken the invitation back, or the player has answered it.</summary>
sealed record ChallengeInvitationAbortedReceivedAction(string? challengeId) : Action;

partial record VelloranConfiguration { public LobbyDirectChallengeConfig? lobby_direct_challenge_configuration; }

partial struct AppState
{
    public LobbyDirectChallengeConfig? challengeConfig;

    /// <summary>The rules of the match with a friend.</summary>
    public GameVariant selectedGameModeChallenges;

    /// <summary>Makes the next match one with a friend.</summary>
    /// <param name="challenge">The friend's invitation. Null: the player is the one inviting.</param>
    public readonly AppState PlayWith(BuddyUserProfile friend, GameVariant variant, Challenge? challenge = null)
    {
        var state = this;
        state.match = new() { variant = variant, isChallenge = true, isHost = challenge == null, challengeId = challenge?.challengeId };
        state.selectedGameModeChallenges = variant;
        state.gameState.opponentId = friend.userId;
        state.gameState.opponentProfile = new(friend.userId, friend.profile) { publicInventory = friend.publicInventory };
        return state;
    }
}

/// <summary>The lobby has passed the player's invitation on.</summary>
sealed class LobbyDirectChallengeCreatedReducer : IReducer<LobbyDirectChallengeCreatedAction>
{
    public AppState Reduce(AppState state, LobbyDirectChallengeCreatedAction action) =>
        state with { match = state.match with { challengeId = action.value.challengeId } };
}
