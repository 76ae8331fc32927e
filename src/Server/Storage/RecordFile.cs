using System.Data;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>An open file of records: the players', its copy, or one that is being repaired.</summary>
sealed class RecordFile : IDisposable
{
    /// <summary>For how many seconds to wait if another program has the file open.</summary>
    const int Patience = 2;

    readonly SqliteConnection connection;

    /// <param name="path">Null keeps everything in memory only.</param>
    public RecordFile(string? path, SqliteOpenMode mode)
    {
        connection = new(new SqliteConnectionStringBuilder
        {
            DataSource = path ?? ":memory:", Mode = mode, Pooling = false, DefaultTimeout = Patience,
        }.ToString());
        connection.Open();
        // Shuts others out. SQLite would otherwise keep an index for them in memory that lies on the disk, and if a Btrfs disk is full, Linux
        // ends a program that changes such memory.
        Run("PRAGMA locking_mode = EXCLUSIVE");
    }

    /// <summary>Opens a file that is thrown away if anything goes wrong. <see cref="Disk.Put"/> writes it to the disk as a whole.</summary>
    public static RecordFile Draft(string path)
    {
        // If the game was killed while it drew another file there, SQLite would now undo that in this one.
        File.Delete(path + "-journal");
        var draft = new RecordFile(path, SqliteOpenMode.ReadWriteCreate);
        draft.Run("PRAGMA journal_mode = MEMORY");
        draft.Run("PRAGMA synchronous = OFF");
        return draft;
    }

    /// <summary>How many changes have ever been saved, in two fields that SQLite leaves to programs: one may be damaged.</summary>
    public int[] Counts => [(int)(long)Run("PRAGMA user_version")!, -(int)(long)Run("PRAGMA application_id")!];

    public void Count(int changes) =>
        Run(FormattableString.Invariant($"PRAGMA user_version = {changes}; PRAGMA application_id = {-changes}"));

    public bool IsOpen => connection.State == ConnectionState.Open;

    /// <summary>Signs the tokens. A damaged byte can make a text of it, or nothing.</summary>
    public byte[] Secret => Run("SELECT CAST(value AS BLOB) FROM secret") as byte[]
        ?? throw new SqliteException("The secret can't be read", Database.Corrupt);

    /// <summary>Creates what is missing in a new file.</summary>
    public void Prepare(byte[] secret) => Run("""
        BEGIN;
        CREATE TABLE IF NOT EXISTS records (kind TEXT, key TEXT, state BLOB NOT NULL, PRIMARY KEY (kind, key)) WITHOUT ROWID;
        CREATE TABLE IF NOT EXISTS secret (value BLOB NOT NULL);
        INSERT INTO secret SELECT $secret WHERE NOT EXISTS (SELECT * FROM secret);
        COMMIT;
        """, ("$secret", secret));

    /// <summary>What is wrong with the pages of the file, if anything is. Records may be missing there without an error.</summary>
    public string? Fault => Run("PRAGMA integrity_check(1)") as string is not "ok" and var fault ? fault ?? "" : null;

    public SqliteTransaction Begin() => connection.BeginTransaction();

    /// <param name="stored">With its <see cref="Checksum"/>. Null removes the record.</param>
    public void Write(string kind, string key, byte[]? stored)
    {
        if (stored == null) Run("DELETE FROM records WHERE kind = $kind AND key = $key", ("$kind", kind), ("$key", key));
        else Run("REPLACE INTO records VALUES ($kind, $key, $stored)", ("$kind", kind), ("$key", key), ("$stored", stored));
    }

    public void Write(Row row) => Write(row.Kind, row.Key, row.Stored);

    /// <summary>Nothing is NULL in an intact file. In a damaged one it may be, and the records around it can still be read.</summary>
    /// <param name="which">Such as "WHERE kind = $kind".</param>
    public IEnumerable<Row> Rows(string which = "", params (string, object)[] parameters)
    {
        using var command = Command("SELECT ifnull(kind, ''), ifnull(key, ''), ifnull(state, x'') FROM records " + which, parameters);
        using var rows = command.ExecuteReader();
        while (rows.Read()) yield return new(rows.GetString(0), rows.GetString(1), rows.GetFieldValue<byte[]>(2));
    }

    /// <returns>The first field of the first row.</returns>
    public object? Run(string sql, params (string Name, object Value)[] parameters)
    {
        using var command = Command(sql, parameters);
        return command.ExecuteScalar();
    }

    SqliteCommand Command(string sql, (string Name, object Value)[] parameters)
    {
        var command = connection.CreateCommand();
        command.CommandText = sql;
        foreach (var (name, value) in parameters) command.Parameters.AddWithValue(name, value);
        return command;
    }

    public void Dispose() => connection.Dispose();
}

/// <summary>A record as it is stored.</summary>
sealed record Row(string Kind, string Key, byte[] Stored)
{
    public (string Kind, string Key) Name => (Kind, Key);
    public byte[] State => Checksum.Remove(Stored);

    /// <summary>The number of the change that saved it. 0: it is damaged.</summary>
    public int Change => Checksum.ChangeOf(Stored);

    public bool IsIntact => Checksum.IsIntact(Kind, Key, Stored);

    /// <summary>The same record.</summary>
    /// <exception cref="SqliteException">It is damaged.</exception>
    public Row Checked => IsIntact ? this : throw new SqliteException($"The {Kind} '{Key}' can't be read", Database.Corrupt);

    public bool CanBeRead
    {
        get
        {
            var type = typeof(Row).Assembly.GetType($"{typeof(Row).Namespace}.{Kind}") ?? typeof(JsonNode);
            try { return JsonSerializer.Deserialize(State, type, Json.Stored) != null; }
            catch (JsonException) { return false; }
        }
    }
}
