namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/migration.json.</summary>
    public required MigrationSettings Migration { get; init; }
}

/// <param name="Accounts">The accounts of our other card game, by their ids there.</param>
sealed record MigrationSettings(Dictionary<string, SisterAccount> Accounts);

/// <summary>What a player has in our other card game, and can bring along.</summary>
/// <param name="Code">
/// Part of the link that the owner got there. Anybody who has the code may take over the account, so it can't be guessed.
/// </param>
/// <param name="Login">
/// The outer account that the owner signs in with over there, if any. Players who link the same one here need no code.
/// </param>
sealed record SisterAccount(string Name, long Chips, string Cardback, string Code, string? Login = null);

/// <summary>The player who has brought an account along. Nobody can bring it along again.</summary>
sealed record MovedAccount(long Player);

/// <summary>A player's move from our other card game.</summary>
sealed class Transfer
{
    public string Status { get; set; } = Possible;

    /// <summary>How far the client has got with showing the move, in the client's own words.</summary>
    public string? Progress { get; set; }

    /// <summary>The account that the player wants to bring along.</summary>
    public string? Account { get; set; }

    /// <summary>The player has chosen to start afresh instead, and isn't asked again.</summary>
    public bool IsDeclined { get; set; }

    public const string Possible = "NOT_NEEDED", Done = "MIGRATED";
}

partial class Player
{
    public Transfer Transfer { get; set; } = new();
}

partial class Me
{
    public object UserMigrationStatus =>
        new { visit.Player.Transfer.Status, visit.Player.Transfer.Progress, KelVlUid = visit.World.SisterAccounts.Find(visit.Player) };
}

partial class World
{
    public SisterAccounts SisterAccounts => field ??= new(this);
}

/// <summary>What players have in our other card game.</summary>
sealed class SisterAccounts(World world)
{
    /// <summary>The account over there that certainly belongs to this player, and that they can still bring along.</summary>
    public string? Find(Player player) => player.Transfer is { Status: Transfer.Possible, IsDeclined: false }
        ? world.Settings.Migration.Accounts.FirstOrDefault(entry => world.Records.Find<MovedAccount>(entry.Key) == null
            && (entry.Key == player.Transfer.Account
                || entry.Value.Login is { } login && world.OuterAccounts.FindByName(login)?.Player == player.Id)).Key
        : null;
}

partial class Mutation
{
    const int MaxProgressLength = 100;

    Transfer Transfer => visit.Player.Transfer;

    /// <summary>Anybody can write a link, so it has to contain the code of an account that is still there.</summary>
    /// <param name="kelUserId">The code from the link, or the account that we suggested ourselves.</param>
    [Asked]
    public object RegisterMigration(string? kelUserId, string? kelUserIdSource)
    {
        if (Transfer.Status == Transfer.Done) return new { Transfer.Status };
        var (id, account) = visit.World.Settings.Migration.Accounts.FirstOrDefault(
            entry => entry.Value.Code == kelUserId || entry.Key == kelUserId && entry.Key == visit.World.SisterAccounts.Find(visit.Player));
        if (account == null) return new { Status = "USER_NOT_FOUND" };
        if (visit.World.Records.Find<MovedAccount>(id) != null) return new { Status = "ALREADY_MIGRATED" };
        (Transfer.Account, Transfer.IsDeclined) = (id, false);
        return new { Transfer.Status };
    }

    [Asked]
    public object UpdateMigrationProgress(string? value)
    {
        if (value is { Length: <= MaxProgressLength }) Transfer.Progress = value;
        return new { Transfer.Status, Transfer.Progress };
    }

    /// <summary>The player starts afresh. The account stays where it is.</summary>
    [Asked]
    public object SkipMigration()
    {
        (Transfer.Account, Transfer.IsDeclined) = (null, true);
        return new { Transfer.Status };
    }

    /// <summary>Brings the account along, once. A client that asks again because the answer was lost gets the same answer.</summary>
    [Asked]
    public object MigrateData()
    {
        var (world, player) = (visit.World, visit.Player);
        if (Transfer.Account is not { } id || !world.Settings.Migration.Accounts.TryGetValue(id, out var account))
            return Refuse("NO_MIGRATION_DATA_FOUND");
        var mover = world.Records.Find<MovedAccount>(id) ?? world.Records.Add(id, new MovedAccount(player.Id));
        if (mover.Player != player.Id) return Refuse("ALREADY_MIGRATED");
        var cardback = new Goods(account.Cardback, 1);
        if (Transfer.Status != Transfer.Done)
        {
            Transfer.Status = Transfer.Done;
            // Players who already play here keep the name that their friends know.
            if (player.Name == "") player.Name = account.Name;
            world.Inventory.Grant(player, new Goods("chips", account.Chips));
            if (player.Has(cardback.Name) == 0) world.Inventory.Grant(player, cardback);
        }
        return Answer(Transfer.Status, world.Inventory.Describe(player, cardback));

        // There is nothing to bring along, so the next start mustn't try again.
        object Refuse(string status)
        {
            Transfer.Progress = null;
            return Answer(status);
        }

        static object Answer(string status, params GoodsUpdate[] goods) => new { Status = status, GoodsUpdates = goods };
    }
}
