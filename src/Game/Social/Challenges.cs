namespace GinRummy.Game;

/// <summary>The terms of a match between friends; times in seconds.</summary>
sealed record LobbyDirectChallengeConfig
{
    public int directChallengeTimeout, gamestartWaitTimeout, challengerStake;
    public string? challengerCurrency;
}

struct ChallengeData
{
    public LobbyDirectChallengeConfig? challengeConfig;
}

partial struct AppState { public ChallengeData challengeData; }
