using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>
/// A file of records, with a copy beside it. A damaged file is put aside, and the copy takes its place. If the folder can't be used,
/// players are told why in plain words.
/// </summary>
sealed class Database : IDisposable
{
    /// <summary>Error codes of SQLite, and the system's for a full disk.</summary>
    const int Full = 13, ReadOnly = 8, CannotOpen = 14, Corrupt = 11, NotADatabase = 26, DiskFullError = 28;

    readonly string? file, copy;
    SqliteConnection connection;

    /// <summary>How many changes there were when the copy was made.</summary>
    long copied;

    /// <param name="folder">Null keeps everything in memory only.</param>
    public Database(string? folder, Action<string> complain)
    {
        if (folder != null) (file, copy) = (Path.Combine(folder, "players.db"), Path.Combine(folder, "players.copy.db"));
        try { connection = OpenIntact(complain); }
        catch (SqliteException error) when (error.SqliteErrorCode == Full) { throw new IOException("The disk is full.", DiskFullError); }
        catch (SqliteException error) when (error.SqliteErrorCode is ReadOnly or CannotOpen)
        {
            throw new UnauthorizedAccessException($"The players' file {file} can't be opened or written.", error);
        }
    }

    /// <summary>Opens the file, or its copy if the file is missing or damaged.</summary>
    SqliteConnection OpenIntact(Action<string> complain)
    {
        while (true)
        {
            var isCopy = TakeCopy();
            try { return Open(); }
            catch (SqliteException error) when (error.SqliteErrorCode is Corrupt or NotADatabase)
            {
                complain($"{(isCopy ? "The copy of the players' file" : "The players' file")} is damaged: {error.Message}");
                PutAside(isCopy);
            }
        }
    }

    SqliteConnection Open()
    {
        connection = Connect(SqliteOpenMode.ReadWriteCreate);
        try
        {
            connection.Open();
            if (Run("PRAGMA quick_check(1)") is not "ok" and var fault) throw new SqliteException($"{fault}", Corrupt);
            Run("""
                PRAGMA journal_mode = WAL;
                PRAGMA synchronous = NORMAL;
                CREATE TABLE IF NOT EXISTS records (kind TEXT, key TEXT, state BLOB NOT NULL, PRIMARY KEY (kind, key)) WITHOUT ROWID;
                CREATE TABLE IF NOT EXISTS secret (value BLOB NOT NULL);
                """);
            if (Run("SELECT 1 FROM sqlite_master WHERE name = 'players'") != null) CarryOver();
            return connection;
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    SqliteConnection Connect(SqliteOpenMode mode) =>
        new(new SqliteConnectionStringBuilder { DataSource = file ?? ":memory:", Mode = mode, Pooling = false }.ToString());

    /// <summary>Older files have a table that holds only players.</summary>
    void CarryOver() => Run("""
        BEGIN;
        INSERT INTO records SELECT 'Player', id, CAST(json_set(CAST(state AS TEXT), '$.id', id) AS BLOB) FROM players;
        INSERT INTO records SELECT 'Device', lower(hex(device)), CAST('{"player":' || id || '}' AS BLOB) FROM players;
        DROP TABLE players;
        COMMIT;
        """);

    /// <summary>
    /// Puts a damaged file aside, to carry on with its copy. Without an intact copy the server says so and doesn't start; the next time it
    /// starts with an empty file.
    /// </summary>
    /// <param name="isCopy">The file was taken from the copy, which is just as damaged.</param>
    void PutAside(bool isCopy)
    {
        if (isCopy) File.Delete(file!);
        var damaged = isCopy ? copy! : file!;
        File.Move(damaged, $"{damaged}.damaged", overwrite: true);
        if (!File.Exists(copy))
            throw new InvalidDataException("The players' file was damaged, and there is no intact copy of it. "
                + $"What was damaged is kept in {Path.GetDirectoryName(file)}, under names that end in \".damaged\".");
    }

    /// <summary>
    /// Puts the copy in place of a missing file: the program may have ended last time after putting the file aside, but before its copy was
    /// there. An empty file, as a power cut may leave it, counts as missing.
    /// </summary>
    /// <returns>Whether there was a copy to take.</returns>
    bool TakeCopy()
    {
        if (file == null || new FileInfo(file) is { Exists: true, Length: > 0 }) return false;
        foreach (var rest in new[] { file + "-wal", file + "-shm" }) File.Delete(rest);
        if (!File.Exists(copy)) return false;
        File.Copy(copy, file + ".new", overwrite: true);
        PutInPlace(file + ".new", file);
        return true;
    }

    /// <summary>Everything must be on the disk first: otherwise a power cut could leave an empty file under the new name.</summary>
    static void PutInPlace(string draft, string file)
    {
        using (var written = new FileStream(draft, FileMode.Open, FileAccess.ReadWrite)) written.Flush(flushToDisk: true);
        File.Move(draft, file, overwrite: true);
    }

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
            File.Delete(draft);
            using (var reader = Connect(SqliteOpenMode.ReadWrite))
            {
                reader.Open();
                using var command = new SqliteCommand("VACUUM INTO $draft", reader);
                command.Parameters.AddWithValue("$draft", draft);
                command.ExecuteNonQuery();
            }
            PutInPlace(draft, copy);
            copied = changes;
        }
        finally { File.Delete(draft); }
    }

    public SqliteTransaction Begin() => connection.BeginTransaction();

    public object? Run(string sql, params (string Name, object Value)[] parameters)
    {
        using var command = Command(sql, parameters);
        return command.ExecuteScalar();
    }

    public SqliteCommand Command(string sql, params (string Name, object Value)[] parameters)
    {
        var command = connection.CreateCommand();
        command.CommandText = sql;
        foreach (var (name, value) in parameters) command.Parameters.AddWithValue(name, value);
        return command;
    }

    public void Dispose() => connection.Dispose();
}
