using System.Globalization;
using System.Text.Json;

namespace GinRummy.Engine;

/// <summary>
/// Small values that outlive the program: whole numbers, fractions and texts, by key. A key holds one value of one kind; asked for
/// another kind it has none. Changes reach the disk with <see cref="Save"/>.
/// </summary>
public sealed class Preferences
{
    readonly string file;
    readonly Dictionary<string, string> values;
    bool changed;

    public Preferences(string file)
    {
        this.file = file;
        values = Read(file) ?? Read(Former) ?? [];
    }

    /// <summary>The state before the last change, for the case that the file was damaged from outside.</summary>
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
        lock (values) changed |= values.Remove(key);
    }

    public void DeleteAll()
    {
        lock (values)
        {
            changed |= values.Count > 0;
            values.Clear();
        }
    }

    public void Save()
    {
        lock (values)
        {
            if (!changed) return;
            if (Read(file) != null) SafeFile.Copy(file, Former);
            SafeFile.Write(file, JsonSerializer.SerializeToUtf8Bytes(values));
            changed = false;
        }
    }

    /// <summary>Saves, and leaves nothing on the disk of what the values were before.</summary>
    public void SaveForGood()
    {
        Save();
        File.Delete(Former);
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
            changed = true;
        }
    }

    static Dictionary<string, string>? Read(string file)
    {
        try { return JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllBytes(file)); }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or JsonException) { return null; }
    }
}
