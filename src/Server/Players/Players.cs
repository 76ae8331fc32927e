using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>All players. They are read from the data folder when they first come, and written there when they changed.</summary>
sealed class Players : IDisposable
{
    readonly SqliteConnection database;
    readonly Dictionary<long, Player> present = [];
    readonly HashSet<Player> changed = [];

    /// <param name="folder">None keeps everything in memory only.</param>
    public Players(string? folder)
    {
        var file = folder == null ? ":memory:" : Path.Combine(folder, "players.db");
        database = new(new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString());
        database.Open();
        Run("""
            PRAGMA journal_mode = WAL;
            PRAGMA synchronous = NORMAL;
            CREATE TABLE IF NOT EXISTS players (id INTEGER PRIMARY KEY AUTOINCREMENT, device BLOB UNIQUE NOT NULL, state BLOB NOT NULL);
            CREATE TABLE IF NOT EXISTS secret (value BLOB NOT NULL);
            """);
        Run("INSERT INTO secret SELECT $value WHERE NOT EXISTS (SELECT * FROM secret)", ("$value", RandomNumberGenerator.GetBytes(32)));
        Secret = (byte[])Run("SELECT value FROM secret")!;
    }

    /// <summary>Signs the tokens. It stays the same over restarts, and so do the tokens.</summary>
    public byte[] Secret { get; }

    /// <summary>Everybody who came since the server started.</summary>
    public IEnumerable<Player> Present => present.Values;

    public Player? Find(long id)
    {
        if (present.TryGetValue(id, out var player)) return player;
        if (Run("SELECT state FROM players WHERE id = $id", ("$id", id)) is not byte[] state) return null;
        player = JsonSerializer.Deserialize<Player>(state, Json.Options)!;
        player.Id = id;
        return present[id] = player;
    }

    public Player? FindByDevice(string device) =>
        Run("SELECT id FROM players WHERE device = $device", ("$device", Hash(device))) is long id ? Find(id) : null;

    public Player Add(string device, Player player)
    {
        player.Id = (long)Run(
            "INSERT INTO players (device, state) VALUES ($device, $state) RETURNING id", ("$device", Hash(device)), ("$state", State(player)))!;
        return present[player.Id] = player;
    }

    /// <summary>The player is saved at the end of the turn.</summary>
    public void Changed(Player player) => changed.Add(player);

    public void Save()
    {
        if (changed.Count == 0) return;
        using var all = database.BeginTransaction();
        foreach (var player in changed) Run("UPDATE players SET state = $state WHERE id = $id", ("$state", State(player)), ("$id", player.Id));
        all.Commit();
        changed.Clear();
    }

    public void Dispose() => database.Dispose();

    /// <summary>Who knows a device id can sign in with it, so it isn't kept itself.</summary>
    static byte[] Hash(string device) => SHA256.HashData(Encoding.UTF8.GetBytes(device));

    static byte[] State(Player player) => JsonSerializer.SerializeToUtf8Bytes(player, Json.Options);

    object? Run(string sql, params (string Name, object Value)[] parameters)
    {
        using var command = database.CreateCommand();
        command.CommandText = sql;
        foreach (var (name, value) in parameters) command.Parameters.AddWithValue(name, value);
        return command.ExecuteScalar();
    }
}
