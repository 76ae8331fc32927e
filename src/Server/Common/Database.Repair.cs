using System.Globalization;
using System.Text.Json;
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

    /// <summary>Opens the file, or its copy if the file is missing, damaged or older.</summary>
    /// <exception cref="InvalidDataException">Neither is intact. The next time, the server starts with an empty file.</exception>
    void OpenIntact(Action<string> complain)
    {
        var isCopy = file != null && new FileInfo(file) is not { Exists: true, Length: > 0 } && !TakeMended() && TakeCopy();
        while (true)
        {
            try
            {
                Open(complain);
                if (isCopy || !IsOlderThanCopy()) return;
                records.Dispose();
                complain("The players' file has lost its latest changes.");
            }
            catch (SqliteException error) when (IsDamage(error))
            {
                complain($"{(isCopy ? "The copy of the players' file" : "The players' file")} is damaged: {error.Message}");
            }
            if (isCopy || !TakeCopy())
            {
                PutAside(file!);
                if (isCopy) PutAside(copy!);
                throw Lost();
            }
            isCopy = true;
        }
    }

    bool IsDamage(SqliteException error) =>
        error.SqliteErrorCode is Corrupt or NotADatabase or Unknown || error.SqliteExtendedErrorCode is Unreadable or CutShort
        // A damaged byte may say that the file is read-only.
        || error.SqliteErrorCode == ReadOnly && IsWritable(file!);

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
    /// Whether the file has lost changes that its copy knows: if the file's log is damaged or missing, SQLite opens what was there before.
    /// An old file that somebody has put back looks the same. It counts only if its copy is taken away, or put back too.
    /// </summary>
    bool IsOlderThanCopy()
    {
        if (!File.Exists(copy)) return false;
        try
        {
            using var other = new RecordFile(copy, SqliteOpenMode.ReadOnly);
            return other.Counts.Min() > Changes && other.Run("PRAGMA quick_check(1)") is "ok"
                && other.Rows().All(row => row.IsIntact || row.IsOld);
        }
        catch (SqliteException) { return false; }
    }

    /// <summary>
    /// Puts the copy in the place of a file that is missing, damaged or older, together with everything newer that can still be read there.
    /// </summary>
    /// <returns>False if there is no copy.</returns>
    bool TakeCopy()
    {
        if (!File.Exists(copy)) return false;
        var draft = file + ".new";
        try
        {
            File.Copy(copy, draft, overwrite: true);
            if (File.Exists(file)) Renew(draft);
            Disk.Put(draft, mended!);
            return TakeMended();
        }
        finally { File.Delete(draft); }
    }

    /// <summary>
    /// Puts a file that is mended in the place of the damaged one, which stays where it is until then. If the game ends in between, this is
    /// the first thing that the next one does.
    /// </summary>
    /// <returns>False if there is none.</returns>
    bool TakeMended()
    {
        if (!File.Exists(mended)) return false;
        PutAside(file!);
        Disk.Put(mended, file!);
        return true;
    }

    /// <summary>Adds each record that can still be read in the file to a draft made from its copy, unless the copy is newer.</summary>
    void Renew(string draft)
    {
        try
        {
            using var damaged = new RecordFile(file, SqliteOpenMode.ReadWrite);
            using var renewed = new RecordFile(draft, SqliteOpenMode.ReadWrite);
            if (damaged.Counts.Min() < renewed.Counts.Max()) return;
            using var all = renewed.Begin();
            foreach (var row in Readable(damaged, [.. renewed.Rows()])) renewed.Write(row.Kind, row.Key, row.State);
            renewed.Count(damaged.Counts.Max());
            all.Commit();
        }
        catch (SqliteException error) when (IsDamage(error)) { }
    }

    /// <summary>
    /// Reads from both ends up to the damaged places, and between them whatever the copy knows. What was removed since the last copy may
    /// come back, for in a damaged file nobody can tell that from what is lost.
    /// </summary>
    static IEnumerable<Row> Readable(RecordFile damaged, Row[] copies)
    {
        var found = new Dictionary<(string, string), Row>();
        Read("ORDER BY kind, key");
        Read("ORDER BY kind DESC, key DESC");
        foreach (var (kind, key, _) in copies)
            if (!found.ContainsKey((kind, key))) Read("WHERE kind = $kind AND key = $key", ("$kind", kind), ("$key", key));
        return found.Values.Where(row => row.IsIntact);

        void Read(string which, params (string, object)[] parameters)
        {
            try { foreach (var row in damaged.Rows(which, parameters)) found[(row.Kind, row.Key)] = row; }
            catch (SqliteException) { }
        }
    }

    /// <summary>
    /// Keeps a file that is damaged or older, in case somebody can read more of it. Its log goes with it: it must never be taken for that of
    /// another file.
    /// </summary>
    static void PutAside(string file)
    {
        var aside = AsideOf(file);
        foreach (var part in new[] { "", "-wal" })
            if (File.Exists(file + part)) Busy.Await(() => File.Move(file + part, aside + part));
        Busy.Await(() => File.Delete(file + "-shm"));
    }

    /// <summary>A name that no other file has ever had, even if several are put aside at once.</summary>
    static string AsideOf(string file) => FormattableString.Invariant($"{file}.{DateTime.Now:yyyy-MM-dd}-{Guid.NewGuid():N}{Damaged}");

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
        var rows = records.Rows().Where(row => !row.IsIntact).ToLookup(row => row.IsOld);
        if (rows.Contains(true)) AddChecksums(rows[true]);
        if (!rows.Contains(false)) return;
        records.Draw(AsideOf(file!));
        var (copies, isPlayerLost) = (RowsOfCopy(), false);
        using var all = records.Begin();
        foreach (var row in rows[false])
        {
            complain($"The {row.Kind} '{row.Key}' was damaged.");
            Run("DELETE FROM records WHERE CAST(state AS BLOB) = $state", ("$state", row.Stored));
            if (Find(row, copies) is { } whole) records.Write(whole.Kind, whole.Key, whole.State);
            else if (row.Kind == nameof(Player) && long.TryParse(row.Key, CultureInfo.InvariantCulture, out var id) && id < Computers.First)
            {
                // Friends and clubs still refer to the player. Computer players come back by themselves.
                records.Write(row.Kind, row.Key, JsonSerializer.SerializeToUtf8Bytes(new Player { Id = id, IsGone = true }, Json.Stored));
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
            using var all = records.Begin();
            foreach (var row in rows) records.Write(row.Kind, row.Key, row.State);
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
            using var other = new RecordFile(copy, SqliteOpenMode.ReadOnly);
            return [.. other.Rows()];
        }
        catch (SqliteException) { return []; }
    }
}
