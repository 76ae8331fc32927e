namespace GinRummy.Game;

/// <summary>
/// The list of what the game still lacks: each class here answers for a service that a finished feature asks, and says that there is
/// nothing. A feature that brings the service takes its class away.
/// </summary>
static class NotYet
{
    // The bottom bar has no badges yet for the shop, albums, clubs, home and new friends.
    public static void Install(Bindings bindings)
    {
        bindings.Single<UserMigrationService>();
    }
}

/// <summary>Nobody comes from another game of ours.</summary>
sealed class UserMigrationService
{
    public bool IsMigrationDue() => false;
    public bool IsMigrationPossible() => false;
    public string? migrationUserId => null;
}
