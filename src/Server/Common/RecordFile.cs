using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>An open file of records: the players', its copy, or one that is being repaired.</summary>
sealed class RecordFile : IDisposable
{
    readonly SqliteConnection connection;

    /// <param name="path">Null keeps everything in memory only.</param>
    public RecordFile(string? path, SqliteOpenMode mode)
    {
        connection =
            new(new SqliteConnectionStringBuilder { DataSource = path ?? ":memory:", Mode = mode, Pooling = false }.ToString());
        connection.Open();
    }

    /// <summary>
    /// How many changes have ever been saved, in two fields that SQLite leaves to programs, so that a damaged one misleads nobody. Versions
    /// of the game that don't know the number leave it as it is.
    /// </summary>
    public int[] Counts => [(int)(long)Run("PRAGMA user_version")!, -(int)(long)Run("PRAGMA application_id")!];

    public void Count(int changes) =>
        Run(FormattableString.Invariant($"PRAGMA user_version = {changes}; PRAGMA application_id = {-changes}"));

    public SqliteTransaction Begin() => connection.BeginTransaction();

    /// <param name="state">Null removes the record.</param>
    public void Write(string kind, string key, byte[]? state)
    {
        if (state == null) Run("DELETE FROM records WHERE kind = $kind AND key = $key", ("$kind", kind), ("$key", key));
        else
            Run("REPLACE INTO records VALUES ($kind, $key, $state)", ("$kind", kind), ("$key", key),
                ("$state", Seal.Close(kind, key, state)));
    }

    /// <summary>Nothing is NULL in an intact file. In a damaged one it may be, and the records around it can still be read.</summary>
    /// <param name="which">Such as "WHERE kind = $kind".</param>
    public IEnumerable<Row> Rows(string which = "", params (string, object)[] parameters)
    {
        using var command = Command("SELECT ifnull(kind, ''), ifnull(key, ''), ifnull(state, x'') FROM records " + which, parameters);
        using var rows = command.ExecuteReader();
        while (rows.Read()) yield return new(rows.GetString(0), rows.GetString(1), rows.GetFieldValue<byte[]>(2));
    }

    /// <summary>Writes everything into another file.</summary>
    public void Draw(string into)
    {
        File.Delete(into);
        Run("VACUUM INTO $into", ("$into", into));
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
    public byte[] State => Seal.Open(Stored);
    public bool IsIntact => Seal.IsIntact(Kind, Key, Stored);

    /// <summary>Earlier versions stored records without a checksum.</summary>
    public bool IsOld => !Seal.IsClosed(Stored) && CanBeRead;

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
