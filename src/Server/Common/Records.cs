using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>
/// All that lasts: players, and what they share, such as a club or a season, each under its class and a key. What was looked at in a turn
/// is compared with what was saved last, so nobody has to tell what he changed. Remember keys from turn to turn, not what lies under
/// them: after a turn that failed it is made anew.
/// </summary>
sealed class Records : IDisposable
{
    readonly SqliteConnection database;
    readonly Dictionary<Type, Shelf> shelves = [];
    readonly HashSet<Record> touched = [];

    /// <param name="folder">None keeps everything in memory only.</param>
    public Records(string? folder)
    {
        var file = folder == null ? ":memory:" : Path.Combine(folder, "players.db");
        database = new(new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString());
        database.Open();
        Run("""
            PRAGMA journal_mode = WAL;
            PRAGMA synchronous = NORMAL;
            CREATE TABLE IF NOT EXISTS records (kind TEXT, key TEXT, state BLOB NOT NULL, PRIMARY KEY (kind, key)) WITHOUT ROWID;
            CREATE TABLE IF NOT EXISTS secret (value BLOB NOT NULL);
            """);
        if (Run("SELECT 1 FROM sqlite_master WHERE name = 'players'") != null) CarryOver();
        Run("INSERT INTO secret SELECT $value WHERE NOT EXISTS (SELECT * FROM secret)", ("$value", RandomNumberGenerator.GetBytes(32)));
        Secret = (byte[])Run("SELECT value FROM secret")!;
    }

    /// <summary>Signs the tokens. It stays the same over restarts, and so do the tokens.</summary>
    public byte[] Secret { get; }

    public T? Find<T>(string key) where T : class
    {
        var shelf = ShelfOf(typeof(T));
        if (!shelf.Records.TryGetValue(key, out var record))
        {
            if (shelf.IsComplete) return null;
            if (Run("SELECT state FROM records WHERE kind = $kind AND key = $key", ("$kind", typeof(T).Name), ("$key", key)) is not byte[] state) return null;
            record = shelf.Add(key, state);
        }
        touched.Add(record);
        return (T?)record.Value;
    }

    /// <summary>The only one of its kind, such as the season that runs. It is new at first.</summary>
    public T The<T>() where T : class, new() => Find<T>("") ?? Add("", new T());

    public IEnumerable<T> All<T>() where T : class
    {
        var shelf = ShelfOf(typeof(T));
        if (!shelf.IsComplete)
        {
            using var command = Command("SELECT key, state FROM records WHERE kind = $kind", ("$kind", typeof(T).Name));
            using var rows = command.ExecuteReader();
            while (rows.Read())
                if (!shelf.Records.ContainsKey(rows.GetString(0))) shelf.Add(rows.GetString(0), (byte[])rows[1]);
            shelf.IsComplete = true;
        }
        touched.UnionWith(shelf.Records.Values);
        return [.. shelf.Records.Values.Select(record => record.Value).OfType<T>()];
    }

    public T Add<T>(string key, T value) where T : class
    {
        if (Find<T>(key) != null) throw new InvalidOperationException($"There already is a {typeof(T).Name} '{key}'.");
        var shelf = ShelfOf(typeof(T));
        var record = shelf.Records.GetValueOrDefault(key) ?? shelf.Add(key, null);
        record.Value = value;
        touched.Add(record);
        return value;
    }

    public void Remove<T>(string key) where T : class
    {
        if (Find<T>(key) != null) ShelfOf(typeof(T)).Records[key].Value = null;
    }

    /// <summary>All that changed since the last time, or nothing.</summary>
    public void Save()
    {
        var changes = touched.Select(record => (Record: record, State: record.Write())).Where(change => !change.Record.IsSavedAs(change.State)).ToArray();
        if (changes.Length > 0)
        {
            using var all = database.BeginTransaction();
            foreach (var (record, state) in changes)
                if (state == null) Run("DELETE FROM records WHERE kind = $kind AND key = $key", ("$kind", record.Kind.Name), ("$key", record.Key));
                else Run("REPLACE INTO records VALUES ($kind, $key, $state)", ("$kind", record.Kind.Name), ("$key", record.Key), ("$state", state));
            all.Commit();
        }
        foreach (var (record, state) in changes)
        {
            record.Saved = state;
            if (state == null) ShelfOf(record.Kind).Records.Remove(record.Key);
        }
        touched.Clear();
    }

    /// <summary>Back to what was saved last.</summary>
    public void Undo()
    {
        foreach (var record in touched)
            if (record.Saved == null) ShelfOf(record.Kind).Records.Remove(record.Key);
            else record.Read();
        touched.Clear();
    }

    public void Dispose() => database.Dispose();

    /// <summary>Players once had a table of their own.</summary>
    void CarryOver() => Run("""
        BEGIN;
        INSERT INTO records SELECT 'Player', id, CAST(json_set(CAST(state AS TEXT), '$.id', id) AS BLOB) FROM players;
        INSERT INTO records SELECT 'Device', lower(hex(device)), CAST('{"player":' || id || '}' AS BLOB) FROM players;
        DROP TABLE players;
        COMMIT;
        """);

    Shelf ShelfOf(Type kind) => shelves.TryGetValue(kind, out var shelf) ? shelf : shelves[kind] = new(kind);

    object? Run(string sql, params (string Name, object Value)[] parameters)
    {
        using var command = Command(sql, parameters);
        return command.ExecuteScalar();
    }

    SqliteCommand Command(string sql, params (string Name, object Value)[] parameters)
    {
        var command = database.CreateCommand();
        command.CommandText = sql;
        foreach (var (name, value) in parameters) command.Parameters.AddWithValue(name, value);
        return command;
    }

    sealed class Shelf(Type kind)
    {
        public Dictionary<string, Record> Records { get; } = [];

        /// <summary>Whether all of the kind is here.</summary>
        public bool IsComplete { get; set; }

        public Record Add(string key, byte[]? state)
        {
            var record = new Record(kind, key) { Saved = state };
            if (state != null) record.Read();
            return Records[key] = record;
        }
    }

    sealed class Record(Type kind, string key)
    {
        public Type Kind => kind;
        public string Key => key;

        /// <summary>None once it is removed.</summary>
        public object? Value { get; set; }

        /// <summary>None while it is new.</summary>
        public byte[]? Saved { get; set; }

        public void Read()
        {
            try { Value = JsonSerializer.Deserialize(Saved, kind, Json.Stored); }
            catch (JsonException error) { throw new InvalidDataException($"The {kind.Name} '{key}' can't be read: {error.Message}", error); }
        }

        public byte[]? Write() => Value == null ? null : JsonSerializer.SerializeToUtf8Bytes(Value, kind, Json.Stored);

        public bool IsSavedAs(byte[]? state) => state == null ? Saved == null : Saved != null && state.AsSpan().SequenceEqual(Saved);
    }
}
