namespace GinRummy.Game;

/// <summary>The terms of a match between friends; times in seconds.</summary>
sealed record LobbyDirectChallengeConfig
{
    public int directChallengeTimeout, gamestartWaitTimeout, challengerStake;
    public string? challengerCurrency;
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

/// <summary>The friend has taken the invitation back.</summary>
sealed record ChallengeInvitationAbortedReceivedAction(string? challengeId) : Action;

struct ChallengeData
{
    public LobbyDirectChallengeConfig? challengeConfig;

    /// <summary>The invitation that the player has accepted.</summary>
    public Challenge? challenge;

    /// <summary>The match is one between friends, and whether it was the player who asked for it.</summary>
    public bool isDirectChallenge, isDirectChallengeHost;
}

partial record VelloranConfiguration { public LobbyDirectChallengeConfig? lobby_direct_challenge_configuration; }

partial struct AppState { public ChallengeData challengeData; }

partial class SceneNames
{
    public const string Challenges = "Challenge_v2";
}
