namespace GinRummy.Game;

/// <summary>How far the player's move from our other card game has come.</summary>
/// <param name="status">"NOT_NEEDED" for most players.</param>
/// <param name="progress">One of <see cref="MigrationProgress"/>.</param>
/// <param name="kelVlUid">The player's id in the other game.</param>
sealed record MigrationUserStatus(string? status = null, string? progress = null, string? kelVlUid = null);

partial record VelloranUserData
{
    [Asks("status progress kelVlUid")]
    public MigrationUserStatus? userMigrationStatus;
}

partial class SceneNames
{
    public const string PlayerMigration = "PlayerMigration";
}
