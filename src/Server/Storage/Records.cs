using System.Text.Json;

namespace GinRummy.Server;

/// <summary>
/// Everything that is saved: players, and what they share, such as a club or a season, each under its class and a key. Players' files have
/// the names of these classes and of their properties, so whoever renames one loses what is stored. The records that a transaction has
/// asked for are compared with what was last saved, so no feature has to say what it has changed. Between transactions keep keys, not
/// records: after a transaction that failed, its records are read again.
/// </summary>
sealed class Records
{
    readonly Database database;
    readonly Action<string> complain;
    readonly Dictionary<string, Shelf> shelves = [];
    readonly HashSet<Record> touched = [];

    public Records(Database database, Action<string> complain) => (this.database, this.complain) = (database, complain);

    /// <summary>A null key finds nothing, since clients may leave out an id.</summary>
    public T? Find<T>(string? key) where T : class
    {
        if (key == null) return null;
        var shelf = ShelfOf(typeof(T));
        if (!shelf.Records.TryGetValue(key, out var record))
        {
            if (database.Read(typeof(T).Name, key) is not { } state) return null;
            record = shelf.Add(key, state);
        }
        touched.Add(record);
        return (T?)record.Value;
    }

    /// <summary>The only record of its kind, such as the running season. It is created the first time.</summary>
    public T The<T>() where T : class, new() => Find<T>("") ?? Add("", new T());

    /// <summary>Records that can't be read are left out, and stay in the file as they are.</summary>
    public IEnumerable<T> All<T>() where T : class
    {
        var shelf = ShelfOf(typeof(T));
        if (!shelf.IsComplete)
        {
            foreach (var (key, state) in database.Read(typeof(T).Name))
                if (!shelf.Records.ContainsKey(key))
                    try { shelf.Add(key, state); }
                    catch (InvalidDataException error) { complain(error.Message); }
            shelf.IsComplete = true;
        }
        touched.UnionWith(shelf.Records.Values);
        return [.. shelf.Records.Values.Select(record => record.Value).OfType<T>()];
    }

    public T Add<T>(string key, T value) where T : class
    {
        if (Find<T>(key) != null) throw new InvalidOperationException($"The {typeof(T).Name} '{key}' already exists.");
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

    /// <summary>Saves everything that has changed since the last time, or nothing at all.</summary>
    /// <returns>Whether anything had changed.</returns>
    public bool Save()
    {
        var changes = touched.Select(record => (Record: record, State: record.Write()))
            .Where(change => !change.Record.IsSavedAs(change.State)).ToArray();
        if (changes.Length > 0) database.Save(changes.Select(change => (change.Record.Kind.Name, change.Record.Key, change.State)));
        foreach (var (record, state) in changes)
        {
            record.Saved = state;
            if (state == null) ShelfOf(record.Kind).Records.Remove(record.Key);
        }
        touched.Clear();
        return changes.Length > 0;
    }

    /// <summary>Goes back to what was last saved.</summary>
    public void Undo()
    {
        foreach (var record in touched)
            if (record.Saved == null) ShelfOf(record.Kind).Records.Remove(record.Key);
            else record.Read();
        touched.Clear();
    }

    Shelf ShelfOf(Type kind) => shelves.TryGetValue(kind.Name, out var shelf) ? shelf : shelves[kind.Name] = new(kind);

    sealed class Shelf(Type kind)
    {
        public Dictionary<string, Record> Records { get; } = [];

        /// <summary>Whether all records of this kind are in memory.</summary>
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

        /// <summary>Null once the record is removed.</summary>
        public object? Value { get; set; }

        /// <summary>Null while the record is new.</summary>
        public byte[]? Saved { get; set; }

        public void Read()
        {
            try { Value = JsonSerializer.Deserialize(Saved, kind, Json.Stored); }
            catch (JsonException error)
            {
                throw new InvalidDataException($"The {kind.Name} '{key}' can't be read: {error.Message}", error);
            }
        }

        public byte[]? Write() => Value == null ? null : JsonSerializer.SerializeToUtf8Bytes(Value, kind, Json.Stored);

        public bool IsSavedAs(byte[]? state) => state == null ? Saved == null : Saved != null && state.AsSpan().SequenceEqual(Saved);
    }
}
