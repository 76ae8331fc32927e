using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>What can still be read in a file of records that is missing or damaged.</summary>
sealed class RecoveredRecords : IDisposable
{
    readonly RecordFile? file;
    readonly Dictionary<(string Kind, string Key), Row> rows = [];

    /// <summary>Records that aren't as they were written, or not under this name.</summary>
    readonly Dictionary<(string Kind, string Key), Row> damaged = [];

    public RecoveredRecords(string path)
    {
        if (!File.Exists(path)) return;
        try
        {
            file = new(path, SqliteOpenMode.ReadWrite);
            Changes = file.Counts.Min();
            Secret = file.Secret;
            IsWhole = file.Fault == null;
        }
        catch (SqliteException) { }
        // From both ends up to the damaged places.
        if (!Read("ORDER BY kind, key")) Read("ORDER BY kind DESC, key DESC");
        IsWhole &= damaged.Count == 0;
    }

    public IReadOnlyDictionary<(string Kind, string Key), Row> Rows => rows;
    public bool IsWhole { get; }
    public int Changes { get; }
    public byte[]? Secret { get; }

    /// <summary>Finds records between damaged places, or those whose own names are damaged.</summary>
    /// <param name="names">What another file has.</param>
    public void Search(IEnumerable<(string Kind, string Key)> names)
    {
        foreach (var name in names.Where(name => !rows.ContainsKey(name)))
        {
            Read("WHERE (kind, key) >= ($kind, $key) ORDER BY kind, key", name);
            Read("WHERE (kind, key) < ($kind, $key) ORDER BY kind DESC, key DESC", name);
            if (damaged.Values.FirstOrDefault(row => Checksum.IsIntact(name.Kind, name.Key, row.Stored)) is not { } misnamed) continue;
            damaged.Remove(misnamed.Name);
            rows[name] = misnamed with { Kind = name.Kind, Key = name.Key };
        }
    }

    /// <summary>
    /// Damaged records that can be read all the same, for want of better ones. A wrong letter or digit may be in them.
    /// </summary>
    public IEnumerable<Row> Readable => damaged.Values.Where(row => row.CanBeRead);

    /// <param name="from">Where to begin. This ends where records are known, since everything beyond has been read.</param>
    /// <returns>False if it ends at a damaged place.</returns>
    bool Read(string which, (string Kind, string Key) from = default)
    {
        try
        {
            foreach (var row in file?.Rows(which, ("$kind", from.Kind ?? ""), ("$key", from.Key ?? "")) ?? [])
            {
                var known = rows.GetValueOrDefault(row.Name);
                if (known != null && from != default) break;
                if (!row.IsIntact) damaged[row.Name] = row;
                // If the disk has lost a write, a record may be there twice.
                else if (known == null || known.Change <= row.Change) rows[row.Name] = row;
            }
            return true;
        }
        catch (SqliteException) { return false; }
    }

    public void Dispose() => file?.Dispose();
}
