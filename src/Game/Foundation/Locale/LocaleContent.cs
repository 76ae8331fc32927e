namespace GinRummy.Game;

enum LocaleContentType { Static, Dynamic, Boolean, Plural, Conditional }

/// <summary>One text of a locale file, or the texts it chooses from.</summary>
/// <param name="raw">The text as it was written. For a choice, all its texts joined together.</param>
/// <param name="localeDataId">The value that decides which text is shown.</param>
abstract class LocaleContent(LocaleContentType type, Template raw, string localeDataId = "")
{
    string[]? ids;

    public LocaleContentType Type => type;
    public Template Raw => raw;
    public string LocaleDataId => localeDataId;

    public DataForward[] Forwards { get; set; } = [];
    public EnumerationElement[] Enumerations { get; set; } = [];

    /// <summary>The text between the repetitions of an enumerated text.</summary>
    public string EnumerationsJoin => string.Concat(Enumerations.Select(enumeration => enumeration.Join));

    /// <summary>The values and other texts that decide how this text reads.</summary>
    public string[] Ids => ids ??=
    [
        localeDataId,
        .. raw.Ids,
        .. Forwards.Select(forward => forward.Data),
        .. Enumerations.Select(enumeration => enumeration.Var),
    ];

    public override string ToString() => $"type: {type} content: {raw.Text}";
}

/// <summary>A text without placeholders.</summary>
sealed class PlainContent(Template text) : LocaleContent(LocaleContentType.Static, text);

sealed class DynamicContent(Template text) : LocaleContent(LocaleContentType.Dynamic, text);

sealed class BoolContent(Template raw, string id, Template? trueValue, Template? falseValue)
    : LocaleContent(LocaleContentType.Boolean, raw, id)
{
    public Template? GetValue(bool flag) => flag ? trueValue : falseValue;
}

enum PluralCategory { Cardinal, Ordinal }

enum PluralType { Zero, One, Two, Few, Many, Other }

/// <param name="items">A text for each <see cref="PluralType"/> that has one.</param>
sealed class PluralContent(Template raw, string id, PluralCategory category, Template?[] items)
    : LocaleContent(LocaleContentType.Plural, raw, id)
{
    public PluralCategory GetCategory() => category;
    public IEnumerable<PluralType> GetPlurals() => Enum.GetValues<PluralType>().Where(type => items[(int)type] != null);

    /// <summary>Null if the file has no text for this amount.</summary>
    public Template? GetPluralValue(long amount, string language) => items[(int)(category == PluralCategory.Ordinal
        ? OrdinalPluralRules.GetRule(amount, language)
        : CardinalPluralRules.GetRule(amount, language))];
}

sealed class ConditionalContent(Template raw, string id, IReadOnlyList<(string Value, Template Text)> items, Template? defaultValue)
    : LocaleContent(LocaleContentType.Conditional, raw, id)
{
    /// <summary>The values that have a text, in the order of the file; "default" is one of them.</summary>
    public IReadOnlyList<string> GetConditions() => [.. items.Select(item => item.Value)];

    public Template? GetConditionalValue(string? value)
    {
        foreach (var item in items)
            if (item.Value == value) return item.Text;
        return defaultValue;
    }
}

/// <summary>Copies a value to another id before the text is shown, so that texts can share a part that uses that id.</summary>
/// <param name="Propagate">Whether other texts that show the second id are updated too.</param>
sealed record DataForward(string Data, string To, bool Propagate);

enum EnumerationRepeatType { Last, First, Loop }

/// <summary>Repeats a text for each element of a list.</summary>
/// <param name="Var">The list.</param>
/// <param name="Data">The id under which the text finds one element at a time.</param>
/// <param name="Repeat">How to continue a list that is shorter than another one in the same text.</param>
sealed record EnumerationElement(string Var, string Data, string Join, EnumerationRepeatType Repeat)
{
    public int IndexAt(int position, int count) => position < count ? position : Repeat switch
    {
        EnumerationRepeatType.First => 0,
        EnumerationRepeatType.Loop => position % count,
        _ => count - 1,
    };
}

static class CardinalPluralRules
{
    public static PluralType GetRule(long amount, string language) =>
        amount is 1 or -1 || amount == 0 && language == "fr" ? PluralType.One : PluralType.Other;
}

static class OrdinalPluralRules
{
    public static PluralType GetRule(long amount, string? language) => language switch
    {
        "en" => ApplyEnglishRules(amount),
        "fr" when amount is 1 or -1 => PluralType.One,
        _ => PluralType.Other,
    };

    /// <summary>1st, 2nd, 3rd, but 11th, 12th, 13th.</summary>
    static PluralType ApplyEnglishRules(long amount) => (Math.Abs(amount % 10), Math.Abs(amount % 100)) switch
    {
        (1, not 11) => PluralType.One,
        (2, not 12) => PluralType.Two,
        (3, not 13) => PluralType.Few,
        _ => PluralType.Other,
    };
}
