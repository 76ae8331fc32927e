using System.Security.Cryptography;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>
/// A file of records, with a copy beside it. What is saved is on the disk, even if the power fails a moment later. A damaged file is put
/// aside, and the copy takes its place; a damaged record is taken from the copy. If the folder can't be used, players are told why in plain
/// words.
/// </summary>
sealed partial class Database : IDisposable
{
    /// <summary>Error codes of SQLite, and the system's for a full disk.</summary>
    const int Full = 13, ReadOnly = 8, CannotOpen = 14, Corrupt = 11, NotADatabase = 26, DiskFullError = 28;

    /// <summary>Extended error code: the disk has no room for the index that SQLite keeps beside an open file.</summary>
    const int NoRoomForIndex = 4874;

    readonly string? file, copy;
    SqliteConnection connection;

    /// <summary>How many changes there were when the copy was made.</summary>
    long copied;

    /// <param name="folder">Null keeps everything in memory only.</param>
    /// <exception cref="InvalidDataException">A player is lost. The next time, the file opens without them.</exception>
    public Database(string? folder, Action<string> complain)
    {
        if (folder != null) (file, copy) = (Path.Combine(folder, "players.db"), Path.Combine(folder, "players.copy.db"));
        try { connection = OpenIntact(complain); }
        catch (SqliteException error) when (error.SqliteErrorCode == Full || error.SqliteExtendedErrorCode == NoRoomForIndex)
        {
            throw new IOException("The disk is full.", DiskFullError);
        }
        catch (SqliteException error) when (error.SqliteErrorCode is ReadOnly or CannotOpen)
        {
            throw new UnauthorizedAccessException($"The players' file {file} can't be opened or written.", error);
        }
    }

    /// <summary>Signs the tokens. It survives restarts, and so do the tokens.</summary>
    public byte[] Secret { get; private set; } = [];

    SqliteConnection Open(Action<string> complain)
    {
        connection = Connect(file, SqliteOpenMode.ReadWriteCreate);
        try
        {
            connection.Open();
            if (Run("PRAGMA quick_check(1)") is not "ok" and var fault) throw new SqliteException($"{fault}", Corrupt);
            if (Run("SELECT count(*) > 0 AND sum(name IN ('records', 'players')) = 0 FROM sqlite_master") is 1L)
                throw new SqliteException("The table of records is missing", Corrupt);
            Run("""
                PRAGMA journal_mode = WAL;
                PRAGMA synchronous = FULL;
                BEGIN;
                CREATE TABLE IF NOT EXISTS records (kind TEXT, key TEXT, state BLOB NOT NULL, PRIMARY KEY (kind, key)) WITHOUT ROWID;
                CREATE TABLE IF NOT EXISTS secret (value BLOB NOT NULL);
                INSERT INTO secret SELECT $secret WHERE NOT EXISTS (SELECT * FROM secret);
                COMMIT;
                """, ("$secret", RandomNumberGenerator.GetBytes(32)));
            if (Run("SELECT 1 FROM sqlite_master WHERE name = 'players'") != null) CarryOver();
            Secret = (byte[])Run("SELECT value FROM secret")!;
            Mend(complain);
            return connection;
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    static SqliteConnection Connect(string? file, SqliteOpenMode mode) =>
        new(new SqliteConnectionStringBuilder { DataSource = file ?? ":memory:", Mode = mode, Pooling = false }.ToString());

    /// <summary>Older files have a table that holds only players.</summary>
    void CarryOver() => Run("""
        BEGIN;
        INSERT INTO records SELECT 'Player', id, CAST(json_set(CAST(state AS TEXT), '$.id', id) AS BLOB) FROM players;
        INSERT INTO records SELECT 'Device', lower(hex(device)), CAST('{"player":' || id || '}' AS BLOB) FROM players;
        DROP TABLE players;
        COMMIT;
        """);

    /// <summary>How many changes there have been since the file was opened.</summary>
    public long Changes => (long)Run("SELECT total_changes()")!;

    /// <summary>
    /// Copies the file if anything has changed, in case it gets damaged. This uses a connection of its own, so changes can go on meanwhile.
    /// </summary>
    /// <param name="changes">How many there were when the copy was asked for.</param>
    public void Copy(long changes)
    {
        if (copy == null || changes == copied && File.Exists(copy)) return;
        var draft = copy + ".new";
        try
        {
            using (var reader = Connect(file, SqliteOpenMode.ReadWrite))
            {
                reader.Open();
                Draw(reader, draft);
            }
            using (var reader = Connect(draft, SqliteOpenMode.ReadOnly))
            {
                reader.Open();
                if (Rows(reader).FirstOrDefault(row => !row.IsIntact && !row.IsOld) is { } row)
                    throw new InvalidDataException($"The {row.Kind} '{row.Key}' is damaged.");
            }
            PutInPlace(draft, copy);
            copied = changes;
        }
        finally { File.Delete(draft); }
    }

    /// <summary>Everything must be on the disk first: otherwise a power cut could leave an empty file under the new name.</summary>
    static void PutInPlace(string draft, string file)
    {
        using (var written = new FileStream(draft, FileMode.Open, FileAccess.ReadWrite)) written.Flush(flushToDisk: true);
        Busy.Await(() => File.Move(draft, file, overwrite: true));
    }

    /// <summary>Writes everything into another file.</summary>
    static void Draw(SqliteConnection connection, string into)
    {
        File.Delete(into);
        using var command = new SqliteCommand("VACUUM INTO $into", connection);
        command.Parameters.AddWithValue("$into", into);
        command.ExecuteNonQuery();
    }

    public byte[]? Read(string kind, string key) =>
        Run("SELECT state FROM records WHERE kind = $kind AND key = $key", ("$kind", kind), ("$key", key)) is byte[] stored
            ? Seal.Open(stored) : null;

    public IEnumerable<(string Key, byte[] State)> Read(string kind)
    {
        using var command = Command("SELECT key, state FROM records WHERE kind = $kind", ("$kind", kind));
        using var rows = command.ExecuteReader();
        while (rows.Read()) yield return (rows.GetString(0), Seal.Open(rows.GetFieldValue<byte[]>(1)));
    }

    /// <param name="state">Null removes the record.</param>
    public void Write(string kind, string key, byte[]? state)
    {
        if (state == null) Run("DELETE FROM records WHERE kind = $kind AND key = $key", ("$kind", kind), ("$key", key));
        else
            Run("REPLACE INTO records VALUES ($kind, $key, $state)", ("$kind", kind), ("$key", key),
                ("$state", Seal.Close(kind, key, state)));
    }

    public SqliteTransaction Begin() => connection.BeginTransaction();

    object? Run(string sql, params (string Name, object Value)[] parameters)
    {
        using var command = Command(sql, parameters);
        return command.ExecuteScalar();
    }

    SqliteCommand Command(string sql, params (string Name, object Value)[] parameters)
    {
        var command = connection.CreateCommand();
        command.CommandText = sql;
        foreach (var (name, value) in parameters) command.Parameters.AddWithValue(name, value);
        return command;
    }

    public void Dispose() => connection.Dispose();
}
