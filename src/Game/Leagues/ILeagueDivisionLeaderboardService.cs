namespace GinRummy.Game;

/// <summary>The best players of the player's division.</summary>
interface ILeagueDivisionLeaderboardService
{
    /// <summary>Loads the ranking anew, with at most so many rows.</summary>
    /// <exception cref="ResponseException">The old one stays.</exception>
    Task GetLeagueDivisionLeaderboard(int limit);
}
