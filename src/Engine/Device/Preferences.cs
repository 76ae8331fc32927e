using System.Globalization;
using System.Text.Json;

namespace GinRummy.Engine;

/// <summary>
/// Small values that outlive the program: whole numbers, fractions and texts, by key. A key holds one value of one kind; asked for another
/// kind, it has none. <see cref="Save"/> writes changes to the disk.
/// </summary>
public sealed class Preferences
{
    readonly string file;
    readonly Lock saving = new();
    readonly Dictionary<string, string> values = [];

    /// <summary>Counts the changes, and those of them that are on the disk.</summary>
    int changes, saved;

    /// <summary>Whether <see cref="SaveSoon"/> is about to write.</summary>
    volatile bool isDue;

    /// <exception cref="UnauthorizedAccessException">There are preferences, but this user may not read them.</exception>
    public Preferences(string file)
    {
        this.file = file;
        foreach (var (key, value) in Read(file) ?? Read(Former) ?? [])
            if (value != null) values[key] = value;
    }

    /// <summary>
    /// Raised when changes can no longer be saved, for example because the disk is full. They are kept, and saved as soon as that is
    /// possible again.
    /// </summary>
    public event Action<Exception>? Unsaved;

    /// <summary>Why changes can't be saved now; null if they can.</summary>
    public Exception? Trouble { get; private set; }

    /// <summary>The state before the last change, in case the file gets damaged from outside.</summary>
    string Former => file + ".old";

    public int GetInt(string key, int otherwise = 0) =>
        int.TryParse(Find(key, 'i'), CultureInfo.InvariantCulture, out var value) ? value : otherwise;

    public float GetFloat(string key, float otherwise = 0) =>
        float.TryParse(Find(key, 'f'), CultureInfo.InvariantCulture, out var value) ? value : otherwise;

    public string GetText(string key, string otherwise = "") => Find(key, 't') ?? otherwise;

    public void Set(string key, int value) => Put(key, $"i{value.ToString(CultureInfo.InvariantCulture)}");
    public void Set(string key, float value) => Put(key, $"f{value.ToString("R", CultureInfo.InvariantCulture)}");
    public void Set(string key, string? value) => Put(key, $"t{value}");

    public bool Has(string key)
    {
        lock (values) return values.ContainsKey(key);
    }

    public void Delete(string key)
    {
        lock (values)
            if (values.Remove(key)) changes++;
    }

    public void DeleteAll()
    {
        lock (values)
            foreach (var key in values.Keys.ToArray()) Delete(key);
    }

    /// <summary>
    /// Writes the changes to the disk on another thread, so that no picture waits for it, however slow the disk is or whoever else has the
    /// file open.
    /// </summary>
    public void SaveSoon()
    {
        if (isDue) return;
        isDue = true;
        Task.Run(() =>
        {
            isDue = false;
            Save();
        });
    }

    /// <summary>Writes the changes to the disk now. False if that is not possible.</summary>
    public bool Save()
    {
        lock (saving)
            try
            {
                Write();
                Trouble = null;
                return true;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                var isNew = Trouble == null;
                Trouble = error;
                if (isNew) Unsaved?.Invoke(error);
                return false;
            }
    }

    /// <summary>Saves, and leaves no trace of the former values on the disk.</summary>
    public void SaveForGood()
    {
        if (Save()) SafeFile.Delete(Former);
    }

    void Write()
    {
        byte[] content;
        int written;
        lock (values)
        {
            if (saved == changes) return;
            (content, written) = (JsonSerializer.SerializeToUtf8Bytes(values), changes);
        }
        if (Read(file) != null) SafeFile.Copy(file, Former);
        SafeFile.Write(file, content);
        saved = written;
    }

    /// <summary>The first letter of each value is its kind.</summary>
    string? Find(string key, char kind)
    {
        lock (values) return values.TryGetValue(key, out var value) && value.StartsWith(kind) ? value[1..] : null;
    }

    void Put(string key, string value)
    {
        lock (values)
        {
            if (values.TryGetValue(key, out var before) && before == value) return;
            values[key] = value;
            changes++;
        }
    }

    /// <summary>Null if there is no such file, or it is damaged.</summary>
    static Dictionary<string, string>? Read(string file)
    {
        try { return JsonSerializer.Deserialize<Dictionary<string, string>>(SafeFile.Read(file)); }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException or JsonException) { return null; }
    }
}
