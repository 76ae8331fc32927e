namespace GinRummy.Game;

/// <summary>The match that is being played or prepared.</summary>
struct GameState
{
    public UserProfile? opponentProfile;
}

/// <summary>The server knows how a match ended.</summary>
sealed record GameResultAvailableAction(string? competitionId) : Action;

partial struct AppState { public GameState gameState; }
