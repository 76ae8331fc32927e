using System.Globalization;

namespace GinRummy.Game;

/// <summary>The values that texts show and choose by: strings, whole numbers, floats, flags, and lists of these.</summary>
sealed class LocaleData
{
    readonly Dictionary<string, object> values = [];

    /// <summary>Raised with the id of a value that was added or has changed.</summary>
    public Signal<string> onChange { get; } = new();

    public void SetEntry(string id, LocaleValue value) => Set(id, value.Value);

    public void SetListEntry<T>(string id, IEnumerable<T> list) where T : notnull => Set(id, list.Cast<object>().ToArray());

    void Set(string id, object value)
    {
        if (values.TryGetValue(id, out var known) && IsSame(known, value)) return;
        values[id] = value;
        onChange.Invoke(id);
    }

    static bool IsSame(object known, object value) =>
        known is float a && value is float b ? Math.Abs(a - b) < 0.0001f : known.Equals(value);

    /// <summary>Stores a single value of any kind. Values that texts can't show are left out.</summary>
    public void Copy(object? value, string id)
    {
        if (value is int whole) Set(id, (long)whole);
        else if (value is double number) Set(id, (float)number);
        else if (value is string or long or float or bool) Set(id, value);
    }

    /// <summary>How many single values there are, without the lists.</summary>
    public int GetNumberOfEntries() => values.Values.Count(value => value is not object[]);

    public object? GetRawEntry(string id) => values.GetValueOrDefault(id);

    /// <summary>The values of a list. A single value counts as a list of one, a missing one as an empty list.</summary>
    public IReadOnlyList<object> GetEntryList(string id) => GetRawEntry(id) switch
    {
        null => [],
        object[] list => list,
        var single => [single],
    };

    public bool GetBoolEntry(string id) => GetRawEntry(id) is true;

    public long GetPluralEntry(string id) => GetRawEntry(id) switch { long number => number, float number => (long)number, _ => 0 };

    /// <summary>What a text shows for an id, or for "id:format". Flags are not shown.</summary>
    public string? GetEntry(string id, CultureInfo culture)
    {
        if (values.TryGetValue(id, out var value)) return Show(value, culture);
        if (id.Split(':') is not [var name, var format, ..] || !values.TryGetValue(name, out value)) return null;
        return value switch
        {
            long number when format == "U" => number.ToString(CultureInfo.InvariantCulture),
            long number when format.TrimStart().StartsWith('K') => LocaleNumberFormatter.Format(format, number),
            long or float => Show((IFormattable)value, format, culture),
            _ => null,
        };
    }

    static string? Show(object value, CultureInfo culture) => value switch
    {
        string text => text,
        long number => number.ToString("n0", culture),
        float number => number.ToString("g7", culture),
        object[] list => string.Join(' ', list),
        _ => null,
    };

    static string? Show(IFormattable value, string format, CultureInfo culture)
    {
        try { return value.ToString(format, culture); }
        catch (FormatException)
        {
            Log.Warn($"There is no number format \"{format}\".");
            return Show(value, culture);
        }
    }
}

/// <summary>A single value: a string, a whole number, a float or a flag.</summary>
readonly record struct LocaleValue(object Value)
{
    public static implicit operator LocaleValue(string? text) => new(text ?? "");
    public static implicit operator LocaleValue(long number) => new(number);
    public static implicit operator LocaleValue(float number) => new(number);
    public static implicit operator LocaleValue(bool flag) => new(flag);
}
