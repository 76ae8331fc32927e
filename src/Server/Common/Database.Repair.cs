using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>What becomes of files and records that were damaged on the disk.</summary>
partial class Database
{
    /// <summary>A table or a column is unknown, which means that its name in the file is damaged.</summary>
    const int Unknown = 1;

    /// <summary>Extended error codes: the disk can't read a part of the file, or the file ends before it should.</summary>
    const int Unreadable = 266, CutShort = 522;

    const string Damaged = ".damaged";

    /// <summary>Opens the file, or its copy if the file is missing or damaged.</summary>
    SqliteConnection OpenIntact(Action<string> complain)
    {
        while (true)
        {
            var isCopy = TakeCopy();
            try { return Open(complain); }
            catch (SqliteException error) when (error.SqliteErrorCode is Corrupt or NotADatabase or Unknown
                || error.SqliteExtendedErrorCode is Unreadable or CutShort
                || error.SqliteErrorCode == ReadOnly && IsWritable(file!))
            {
                complain($"{(isCopy ? "The copy of the players' file" : "The players' file")} is damaged: {error.Message}");
                PutAside(isCopy);
            }
        }
    }

    /// <summary>A damaged byte may say that the file is read-only.</summary>
    static bool IsWritable(string file)
    {
        try
        {
            File.OpenWrite(file).Dispose();
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { return false; }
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

    /// <summary>
    /// Puts a damaged file aside, to carry on with its copy. Without an intact copy the server says so and doesn't start; the next time it
    /// starts with an empty file.
    /// </summary>
    /// <param name="isCopy">The file was taken from the copy, which is just as damaged.</param>
    void PutAside(bool isCopy)
    {
        if (isCopy) File.Delete(file!);
        var damaged = isCopy ? copy! : file!;
        Busy.Await(() => File.Move(damaged, damaged + Damaged, overwrite: true));
        if (!File.Exists(copy)) throw Lost();
    }

    /// <summary>By this the game knows that it can begin, but with a new player.</summary>
    InvalidDataException Lost() => new("The players' file was damaged, and there is no intact copy of it. "
        + $"What was damaged is kept in {Path.GetDirectoryName(file)}, under names that end in \"{Damaged}\".")
    { Data = { ["IsPlayerLost"] = true } };

    /// <summary>
    /// Takes damaged records from the copy. Without one, a record that can still be read stays as it is, and any other begins anew when it
    /// is next needed.
    /// </summary>
    /// <exception cref="InvalidDataException">That was a player.</exception>
    void Mend(Action<string> complain)
    {
        var rows = Rows(connection).Where(row => !row.IsIntact).ToLookup(row => row.IsOld);
        if (rows.Contains(true)) AddChecksums(rows[true]);
        if (!rows.Contains(false)) return;
        Draw(connection, file + Damaged);
        var (copies, isPlayerLost) = (RowsOfCopy(), false);
        using var all = Begin();
        foreach (var row in rows[false])
        {
            complain($"The {row.Kind} '{row.Key}' was damaged.");
            Run("DELETE FROM records WHERE CAST(state AS BLOB) = $state", ("$state", row.Stored));
            if (Find(row, copies) is { } whole) Write(whole.Kind, whole.Key, whole.State);
            else if (row.Kind == nameof(Player) && long.TryParse(row.Key, CultureInfo.InvariantCulture, out var id) && id < Computers.First)
            {
                // Friends and clubs still refer to the player. Computer players come back by themselves.
                Write(row.Kind, row.Key, JsonSerializer.SerializeToUtf8Bytes(new Player { Id = id, IsGone = true }, Json.Stored));
                isPlayerLost = true;
            }
            else isPlayerLost |= row.Kind == nameof(Device);
        }
        all.Commit();
        if (isPlayerLost) throw Lost();
    }

    /// <summary>Adds the checksums that earlier versions didn't write. If the disk is too full for that, there is a next time.</summary>
    void AddChecksums(IEnumerable<Row> rows)
    {
        try
        {
            using var all = Begin();
            foreach (var row in rows) Write(row.Kind, row.Key, row.State);
            all.Commit();
        }
        catch (SqliteException error) when (error.SqliteErrorCode == Full)
        {
            // Frees what the attempt has taken.
            Run("PRAGMA wal_checkpoint(TRUNCATE)");
        }
    }

    static Row? Find(Row damaged, Row[] copies) =>
        Array.Find(copies, copy => (copy.Kind, copy.Key) == (damaged.Kind, damaged.Key) && (copy.IsIntact || copy.IsOld))
        // The record itself may be intact, and only its name damaged.
        ?? copies.Select(copy => damaged with { Kind = copy.Kind, Key = copy.Key }).FirstOrDefault(renamed => renamed.IsIntact)
        ?? (damaged.CanBeRead ? damaged : null);

    /// <summary>None if there is no copy, or it can't be read.</summary>
    Row[] RowsOfCopy()
    {
        if (!File.Exists(copy)) return [];
        try
        {
            using var reader = Connect(copy, SqliteOpenMode.ReadOnly);
            reader.Open();
            return [.. Rows(reader)];
        }
        catch (SqliteException) { return []; }
    }

    static IEnumerable<Row> Rows(SqliteConnection connection)
    {
        using var command = new SqliteCommand("SELECT kind, key, state FROM records", connection);
        using var rows = command.ExecuteReader();
        while (rows.Read()) yield return new(rows.GetString(0), rows.GetString(1), rows.GetFieldValue<byte[]>(2));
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
                var type = typeof(Database).Assembly.GetType($"{typeof(Database).Namespace}.{Kind}") ?? typeof(JsonNode);
                try { return JsonSerializer.Deserialize(State, type, Json.Stored) != null; }
                catch (JsonException) { return false; }
            }
        }
    }
}
