namespace GinRummy.Game;

/// <summary>The match that is being played or prepared.</summary>
struct GameState
{
    public UserProfile? opponentProfile;
}

/// <summary>The server knows how a match ended.</summary>
sealed class GameResultAvailableAction(string? competitionId) : Action
{
    public readonly string? competitionId = competitionId;
}

partial struct AppState { public GameState gameState; }
