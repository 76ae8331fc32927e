namespace GinRummy.Game;

/// <summary>The match that is being played or prepared.</summary>
struct GameState
{
    public UserProfile? opponentProfile;
}

partial struct AppState { public GameState gameState; }
