using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>
/// Each copy is made from the one before and from what has been saved since, and not from the file itself: somebody may have replaced that
/// while the game runs, for example by an older one from a backup.
/// </summary>
partial class Database
{
    /// <summary>What has been saved since the last copy, with the number of the change. Null: the record was removed.</summary>
    readonly Dictionary<(string Kind, string Key), (byte[]? Stored, int Change)> uncopied = [];

    /// <summary>How many changes the copy has. Null: there is no intact one yet.</summary>
    int? copied;

    /// <summary>Begins a copy if anything has changed, in case the file gets damaged. To be called in a turn.</summary>
    /// <returns>What is left to do. This takes longer, and changes can go on meanwhile. Null: the copy has everything.</returns>
    public Action? BeginCopy()
    {
        if (copy == null) return null;
        var (draft, changes, isKnown) = (copy + ".new", Changes, IsCopyKnown());
        if (isKnown && copied == changes) return null;
        foreach (var (name, (_, change)) in uncopied)
            if (change <= copied) uncopied.Remove(name);
        var added = uncopied.ToArray();
        if (!isKnown) records.Draw(draft);
        return () => FinishCopy(draft, changes, isKnown ? () => Add(draft, changes, added) : () => { });
    }

    /// <summary>Whether the copy is still the one that this program has made or checked.</summary>
    bool IsCopyKnown()
    {
        if (copied == null || !File.Exists(copy)) return false;
        try
        {
            using var last = new RecordFile(copy, SqliteOpenMode.ReadOnly);
            return last.Counts.All(count => count == copied);
        }
        catch (SqliteException) { return false; }
    }

    void FinishCopy(string draft, int changes, Action complete)
    {
        try
        {
            complete();
            PutIntact(draft, copy!);
            copied = changes;
        }
        catch (SqliteException error) when (IsDamage(error))
        {
            copied = null;
            throw;
        }
        finally { File.Delete(draft); }
    }

    /// <summary>Puts a new file in its place if nothing is wrong with it. The copy that it was made from may be damaged.</summary>
    /// <exception cref="SqliteException">It isn't intact.</exception>
    static void PutIntact(string draft, string file)
    {
        using (var made = new RecordFile(draft, SqliteOpenMode.ReadOnly))
        {
            if (made.Fault is { } fault) throw new SqliteException(fault, Corrupt);
            made.Check();
        }
        Disk.Put(draft, file);
    }

    void Add(string draft, int changes, IEnumerable<KeyValuePair<(string Kind, string Key), (byte[]? Stored, int)>> added)
    {
        File.Copy(copy!, draft, overwrite: true);
        using var next = RecordFile.Draft(draft);
        using var all = next.Begin();
        foreach (var ((kind, key), (stored, _)) in added) next.Write(kind, key, stored);
        next.Count(changes);
        all.Commit();
    }

    /// <summary>Does something with the file. If it turns out to be damaged while the game runs, a new one takes its place.</summary>
    T Mending<T>(Func<T> act)
    {
        // The last attempt to replace it may have ended halfway.
        if (!records.IsOpen) OpenMended();
        try { return act(); }
        catch (SqliteException error) when (IsDamage(error))
        {
            if (!Mend()) throw;
            return act();
        }
    }

    /// <summary>The new file is made as copies are, so nothing is lost.</summary>
    /// <returns>False if that isn't possible now.</returns>
    bool Mend()
    {
        if (!IsCopyKnown()) return false;
        var draft = file + ".new";
        try
        {
            Add(draft, Changes, uncopied);
            PutIntact(draft, mended!);
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException) { return false; }
        finally { File.Delete(draft); }
        records.Dispose();
        // Nobody needs the damaged one, and a disk that damages many would soon be full of them.
        foreach (var part in new[] { "", "-wal" }) Busy.Await(() => File.Delete(file + part));
        OpenMended();
        return true;
    }

    void OpenMended()
    {
        TakeMended();
        Open();
    }
}
