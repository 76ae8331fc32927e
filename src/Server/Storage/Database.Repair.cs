using System.Globalization;
using System.Security.Cryptography;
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

    /// <summary>Opens the file. If it is missing or damaged, or has lost some changes, it is first mended.</summary>
    /// <exception cref="InvalidDataException">A player is lost.</exception>
    void OpenIntact(Action<string> complain)
    {
        var isMended = !TakeMended() && file != null && new FileInfo(file) is not { Exists: true, Length: > 0 } && Renew();
        while (true)
        {
            try
            {
                Open();
                if (!HasLostChanges() || isMended) return;
                records.Dispose();
                complain("The players' file has lost some changes.");
            }
            catch (SqliteException error) when (IsDamage(error))
            {
                complain($"The players' file is damaged: {error.Message}");
            }
            if (isMended || !Renew())
            {
                PutAside(file!);
                PutAside(copy!);
                throw Lost();
            }
            isMended = true;
        }
    }

    bool IsDamage(SqliteException error) =>
        error.SqliteErrorCode is Corrupt or NotADatabase or Unknown || error.SqliteExtendedErrorCode is Unreadable or CutShort
        // A damaged byte may say that the file is read-only.
        || error.SqliteErrorCode == ReadOnly && IsWritable(file!);

    static bool IsEmpty(string file)
    {
        using var found = new RecoveredRecords(file);
        return found is { IsWhole: true, Rows.Count: 0 };
    }

    static bool IsWritable(string file)
    {
        try
        {
            File.OpenWrite(file).Dispose();
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { return false; }
    }

    /// <summary>Changes the file. If it turns out to be damaged while the game runs, a new one takes its place.</summary>
    void Mending(Action change)
    {
        // The last attempt to replace it may have ended halfway.
        if (!records.IsOpen && !Replace()) throw new SqliteException("The players' file can't be replaced", CannotOpen);
        try { change(); }
        catch (SqliteException error) when (file != null && IsDamage(error))
        {
            if (!Replace()) throw;
            change();
        }
    }

    /// <returns>False if that isn't possible now.</returns>
    bool Replace()
    {
        try
        {
            Make(mended!, all.Values, Changes);
            records.Dispose();
            // Nobody needs the damaged one, and a disk that damages many would soon be full of them.
            foreach (var part in new[] { "", "-wal" }) Retry.WhileInUse(() => File.Delete(file + part));
            TakeMended();
            Open();
            return true;
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException) { return false; }
    }

    /// <summary>
    /// Whether the file has lost changes that its copy knows: if the file's log is damaged or missing, SQLite opens what was there before.
    /// An old file that somebody has put back looks the same. It counts only if its copy is taken away, or put back too. If the game was
    /// running then, some records are old and others new.
    /// </summary>
    bool HasLostChanges()
    {
        if (!File.Exists(copy)) return false;
        using var other = new RecoveredRecords(copy);
        if (other.Changes > Changes || other.Rows.Values.Any(IsNewer)) return true;
        // Records may be missing in a damaged copy, and others that were removed be there still.
        if (!other.IsWhole) return false;
        copied = other.Changes;
        return copied == Changes && other.Rows.Keys.Any(name => !all.ContainsKey(name));

        bool IsNewer(Row row) => all.GetValueOrDefault(row.Name)?.Change < row.Change;
    }

    /// <summary>
    /// Makes a new file of all that can still be read in the file or in its copy, and puts it in the file's place. What was removed since
    /// the last copy may come back, for in a damaged file nobody can tell that from what is lost.
    /// </summary>
    /// <returns>False if nothing can be read.</returns>
    /// <exception cref="InvalidDataException">A player is lost, but not everything.</exception>
    bool Renew()
    {
        bool isPlayerLost;
        using (RecoveredRecords own = new(file!), other = new(copy!))
        {
            var rows = Join(own, other);
            if (rows.Count == 0) return false;
            // The number in a damaged file may be too low.
            var changes = rows.Values.Select(row => row.Change).Append(own.Changes).Append(other.Changes).Max() + 1;
            isPlayerLost = FillGaps(rows, changes)
                // Nobody knows how many there were.
                || !own.IsWhole && !other.IsWhole && !rows.ContainsKey((nameof(GuestBook), ""));
            Secret = other.Secret ?? own.Secret ?? RandomNumberGenerator.GetBytes(32);
            Make(mended!, rows.Values, changes);
        }
        TakeMended();
        return isPlayerLost ? throw Lost() : true;
    }

    /// <summary>Each record as it was saved last.</summary>
    static Dictionary<(string Kind, string Key), Row> Join(RecoveredRecords own, RecoveredRecords other)
    {
        own.Search(other.Rows.Keys);
        other.Search(own.Rows.Keys);
        var isCopyBetter = other.IsWhole && (!own.IsWhole || own.Changes < other.Changes);
        var rows = new Dictionary<(string, string), Row>(other.Rows);
        foreach (var (name, row) in own.Rows)
            if (rows.TryGetValue(name, out var known) ? row.Change >= known.Change : !IsRemoved(row)) rows[name] = row;
        foreach (var row in own.Readable.Where(row => !IsRemoved(row)).Concat(other.Readable).Where(row => row.Kind != nameof(GuestBook)))
            rows.TryAdd(row.Name, row with { Stored = Checksum.Add(row.Kind, row.Key, row.State, row.Change) });
        return rows;

        // Before the copy was made, which would otherwise have it. A change whose number is damaged may have been the last one.
        bool IsRemoved(Row row) => isCopyBetter && (row.Change > 0 ? row.Change : own.Changes) <= other.Changes;
    }

    /// <summary>
    /// Friends and clubs still refer to guests who are lost, so an empty player takes their place. Computer players come back by
    /// themselves.
    /// </summary>
    /// <returns>Whether a player is lost.</returns>
    static bool FillGaps(Dictionary<(string Kind, string Key), Row> rows, int changes)
    {
        var isLost = false;
        var guests = rows.TryGetValue((nameof(GuestBook), ""), out var book) ? Read<GuestBook>(book).Next : 1;
        for (var id = 1L; id < guests; id++)
            if (!rows.TryGetValue((nameof(Player), Text(id)), out var row))
            {
                Add(Text(id), new Player { Id = id, IsGone = true });
                isLost = true;
            }
            else if (Read<Player>(row) is { IsGone: false, Device: { } device } && !rows.ContainsKey((nameof(Device), device)))
                Add(device, new Device { Player = id });
        return isLost;

        static string Text(long id) => id.ToString(CultureInfo.InvariantCulture);
        static T Read<T>(Row row) => JsonSerializer.Deserialize<T>(row.State, Json.Stored)!;
        void Add<T>(string key, T value)
        {
            var kind = typeof(T).Name;
            rows[(kind, key)] = new(kind, key, Checksum.Add(kind, key, JsonSerializer.SerializeToUtf8Bytes(value, Json.Stored), changes));
        }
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

    /// <summary>
    /// Keeps a file that is damaged or older, in case somebody can read more of it. Its log goes with it: it must never be taken for that of
    /// another file.
    /// </summary>
    static void PutAside(string file)
    {
        var aside = AsideOf(file);
        foreach (var part in new[] { "", "-wal" })
            if (File.Exists(file + part)) Retry.WhileInUse(() => File.Move(file + part, aside + part));
    }

    /// <summary>A name that no other file has ever had, even if several are put aside at once.</summary>
    static string AsideOf(string file) => FormattableString.Invariant($"{file}.{DateTime.Now:yyyy-MM-dd}-{Guid.NewGuid():N}{Damaged}");

    /// <summary>By this the game knows that it can begin, but with a new player.</summary>
    InvalidDataException Lost() => new("The players' file was damaged, and there is no intact copy of it. "
        + $"What was damaged is kept in {Path.GetDirectoryName(file)}, under names that end in \"{Damaged}\".")
    { Data = { ["IsPlayerLost"] = true } };
}
