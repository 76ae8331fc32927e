namespace GinRummy.Game;

/// <summary>
/// The list of what the game still lacks: each class here answers for a service that a finished feature asks, and says that there is
/// nothing. A feature that brings the service takes its class away.
/// </summary>
static class NotYet
{
    // The bottom bar has no badges yet for the shop, albums, clubs, home, new friends, and the leagues while they are explained.
    public static void Install(Bindings bindings)
    {
        bindings.Single<NoDivisionLeaderboard>();
    }
}

sealed class NoDivisionLeaderboard : ILeagueDivisionLeaderboardService
{
    public Task GetLeagueDivisionLeaderboard(int limit) => Task.CompletedTask;
}
