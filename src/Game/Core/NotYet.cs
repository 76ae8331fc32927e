namespace GinRummy.Game;

/// <summary>
/// The list of what the game still lacks: each class here answers for a service that a finished feature asks, and says that there is
/// nothing. A feature that brings the service takes its class away.
/// </summary>
static class NotYet
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<NoDivisionLeaderboard>();
    }
}

sealed class NoDivisionLeaderboard : ILeagueDivisionLeaderboardService
{
    public Task GetLeagueDivisionLeaderboard(int limit) => Task.CompletedTask;
}
