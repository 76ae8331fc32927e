using System.Security.Cryptography;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>
/// A file of records, with a copy beside it. What is saved is on the disk, even if the power fails a moment later. The records are in memory
/// too, and the file is only read at the start: somebody may damage it while the game runs, or put an older one there from a backup. A file
/// that was damaged, or has lost some changes, is put aside, and a new one is made of it and the copy. If the folder can't be used, players
/// are told why in plain words.
/// </summary>
sealed partial class Database : IDisposable
{
    /// <summary>Error codes of SQLite.</summary>
    public const int InUse = 5, Full = 13, ReadOnly = 8, CannotOpen = 14, Corrupt = 11, NotADatabase = 26;

    /// <summary>Extended error code: nobody may lock a file that they can only read.</summary>
    const int NoLock = 3850;

    readonly string? file, copy;

    /// <summary>Holds a file that has been mended, until it takes the place of the damaged one.</summary>
    readonly string? mended;

    RecordFile records = null!;

    /// <summary>What is saved.</summary>
    Dictionary<(string Kind, string Key), Row> all = [];

    /// <summary>How many changes the copy has. Null: there is no intact one.</summary>
    int? copied;

    /// <param name="folder">Null keeps everything in memory only.</param>
    /// <exception cref="InvalidDataException">A player is lost. The next time, the file opens without them.</exception>
    public Database(string? folder, Action<string> complain)
    {
        if (folder != null)
            (file, copy, mended) =
                (Path.Combine(folder, "players.db"), Path.Combine(folder, "players.copy.db"), Path.Combine(folder, "players.mended.db"));
        try { OpenIntact(complain); }
        catch (SqliteException error) when (error.SqliteErrorCode == Full)
        {
            throw Disk.NoRoom();
        }
        catch (SqliteException error) when (error.SqliteErrorCode == InUse)
        {
            throw new IOException($"Another program has the players' file {file} open.", error);
        }
        catch (SqliteException error) when (error.SqliteErrorCode is ReadOnly or CannotOpen || error.SqliteExtendedErrorCode == NoLock)
        {
            throw new UnauthorizedAccessException($"The players' file {file} can't be opened or written.", error);
        }
    }

    /// <summary>Signs the tokens. It survives restarts, and so do the tokens.</summary>
    public byte[] Secret { get; private set; } = [];

    /// <summary>How many changes have ever been saved. The copy has its own number, which says whether it is newer.</summary>
    public int Changes { get; private set; }

    void Open()
    {
        records = new(file, SqliteOpenMode.ReadWriteCreate);
        try
        {
            if (records.Fault is { } fault) throw new SqliteException(fault, Corrupt);
            if (Run("SELECT count(*) > 0 AND sum(name = 'records') = 0 FROM sqlite_master") is 1L)
                throw new SqliteException("The table of records is missing", Corrupt);
            // What returns a row is run on its own, or the errors of everything after it would be lost.
            Run("PRAGMA journal_mode = WAL");
            Run("PRAGMA synchronous = FULL");
            // Damage in the log costs everything after it, so the log is short.
            Run("PRAGMA wal_autocheckpoint = 100");
            // On macOS, changes could otherwise stay in the drive's own memory for a while.
            Run("PRAGMA fullfsync = ON");
            records.Prepare(secret: RandomNumberGenerator.GetBytes(32));
            if (Run("SELECT 1 FROM records") == null)
            {
                // Only a new file is empty. It has no copy yet, or one that is empty too, if the disk was full.
                if (File.Exists(copy) && !IsEmpty(copy)) throw new SqliteException("The records are missing", Corrupt);
                if (file != null) TakeRoom();
            }
            Secret = records.Secret;
            Changes = records.Counts.Max();
            var found = new Dictionary<(string, string), Row>();
            foreach (var row in records.Rows()) found[row.Name] = row.Checked;
            all = found;
        }
        catch
        {
            records.Dispose();
            throw;
        }
    }

    /// <summary>
    /// A new file takes the room for its first records at once. If the disk is too full for them, players are told now, and don't wait for a
    /// game that can't begin.
    /// </summary>
    void TakeRoom()
    {
        // The last start may have been stopped in between.
        Run("DROP TABLE IF EXISTS room; CREATE TABLE room AS SELECT zeroblob(500000); DROP TABLE room");
        Run("PRAGMA wal_checkpoint");
    }

    public byte[]? Read(string kind, string key) => all.GetValueOrDefault((kind, key))?.State;

    public IEnumerable<(string Key, byte[] State)> Read(string kind) =>
        all.Values.Where(row => row.Kind == kind).Select(row => (row.Key, row.State));

    /// <summary>Saves all of these, or nothing. A state that is null removes the record.</summary>
    public void Save(IEnumerable<(string Kind, string Key, byte[]? State)> changes)
    {
        var next = Changes + 1;
        var saved = changes.Select(change => (change.Kind, change.Key,
            Stored: change.State == null ? null : Checksum.Add(change.Kind, change.Key, change.State, next))).ToArray();
        Mending(() =>
        {
            using var together = records.Begin();
            foreach (var (kind, key, stored) in saved) records.Write(kind, key, stored);
            records.Count(next);
            together.Commit();
        });
        Changes = next;
        foreach (var (kind, key, stored) in saved)
            if (stored == null) all.Remove((kind, key));
            else all[(kind, key)] = new(kind, key, stored);
    }

    /// <summary>Begins a copy if anything has changed, in case the file gets damaged. To be called in a transaction.</summary>
    /// <returns>What is left to do. This takes longer, and changes can go on meanwhile. Null: the copy has everything.</returns>
    public Action? BeginCopy()
    {
        if (copy == null || copied == Changes && File.Exists(copy)) return null;
        var (rows, changes) = (all.Values.ToArray(), Changes);
        return () =>
        {
            Make(copy, rows, changes);
            copied = changes;
        };
    }

    /// <summary>Makes a file of these records, and puts it in its place.</summary>
    void Make(string target, IEnumerable<Row> rows, int changes)
    {
        var draft = target + ".new";
        File.Delete(draft);
        try
        {
            using (var made = RecordFile.Draft(draft))
            {
                made.Prepare(Secret);
                using var together = made.Begin();
                foreach (var row in rows) made.Write(row);
                made.Count(changes);
                together.Commit();
            }
            Disk.Put(draft, target);
        }
        finally { File.Delete(draft); }
    }

    /// <summary>Tests harm the file with it while the game runs, because then nobody else can open it.</summary>
    public object? Run(string sql, params (string, object)[] parameters) => records.Run(sql, parameters);

    public void Dispose() => records.Dispose();
}
