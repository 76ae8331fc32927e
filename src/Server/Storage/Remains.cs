using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>What can still be read in a file of records that is missing or damaged.</summary>
sealed class Remains : IDisposable
{
    readonly RecordFile? file;
    readonly Dictionary<(string Kind, string Key), Row> rows = [];

    /// <summary>Records that aren't as they were written, or not under this name.</summary>
    readonly Dictionary<(string Kind, string Key), Row> damaged = [];

    public Remains(string path)
    {
        if (!File.Exists(path)) return;
        try
        {
            file = new(path, SqliteOpenMode.ReadWrite);
            Changes = file.Counts.Min();
            IsWhole = file.Fault == null;
            Secret = file.Secret;
        }
        catch (SqliteException) { }
        // From both ends up to the damaged places.
        Read("ORDER BY kind, key");
        Read("ORDER BY kind DESC, key DESC");
        IsWhole &= damaged.Count == 0;
    }

    public IReadOnlyDictionary<(string Kind, string Key), Row> Rows => rows;
    public bool IsWhole { get; }
    public int Changes { get; }
    public byte[]? Secret { get; }

    /// <summary>Which change saved the record. Where an earlier version has left that out, it may have been the last one.</summary>
    public int ChangeOf(Row row) => row.Change > 0 ? row.Change : Changes;

    /// <summary>Finds records between damaged places, or those whose own names are damaged.</summary>
    /// <param name="names">What another file has.</param>
    public void Search(IEnumerable<(string Kind, string Key)> names)
    {
        foreach (var (kind, key) in names)
            if (!rows.ContainsKey((kind, key)))
            {
                Read("WHERE kind = $kind AND key = $key", ("$kind", kind), ("$key", key));
                if (damaged.Values.FirstOrDefault(row => Seal.IsIntact(kind, key, row.Stored)) is not { } misnamed) continue;
                damaged.Remove(misnamed.Name);
                rows[(kind, key)] = misnamed with { Kind = kind, Key = key };
            }
    }

    /// <summary>
    /// Damaged records that can be read all the same, for want of better ones. A wrong letter or digit may be in them.
    /// </summary>
    public IEnumerable<Row> Readable => damaged.Values.Where(row => row.CanBeRead);

    void Read(string which, params (string, object)[] parameters)
    {
        try
        {
            foreach (var row in file?.Rows(which, parameters) ?? [])
                if (row.IsIntact || row.IsOld) rows[row.Name] = row;
                else damaged[row.Name] = row;
        }
        catch (SqliteException) { }
    }

    public void Dispose() => file?.Dispose();
}
