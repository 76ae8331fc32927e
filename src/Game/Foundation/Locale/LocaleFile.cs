using System.Xml.Linq;

namespace GinRummy.Game;

/// <summary>Reads the texts of a locale file.</summary>
/// <example><code>
/// &lt;text key="home.greeting">Hello {playerName}!&lt;/text>
/// &lt;text key="home.suitcases">
///   &lt;plural var="pendingSuitcaseAmount" category="cardinal">
///     &lt;one>{pendingSuitcaseAmount} suitcase&lt;/one>
///     &lt;other>{pendingSuitcaseAmount} suitcases&lt;/other>
///   &lt;/plural>
/// &lt;/text>
/// &lt;text key="settings.facebook">
///   &lt;condition var="facebookConnectionState">
///     &lt;equals value="connected">Connected&lt;/equals>
///     &lt;default>Connect&lt;/default>
///   &lt;/condition>
/// &lt;/text>
/// &lt;text key="reward.list">
///   &lt;value>{name} ×{amount}&lt;/value>
///   &lt;enumeration var="rewardNames" data="name" join=", " />
///   &lt;enumeration var="rewardAmounts" data="amount" />
/// &lt;/text>
/// </code></example>
static class LocaleFile
{
    static readonly string[] PluralTypes = Enum.GetNames(typeof(PluralType));

    public static IEnumerable<(string Key, LocaleContent Entry)> Read(XDocument document, string xmlNamespace)
    {
        foreach (var text in document.Descendants(XName.Get("text", xmlNamespace)))
            if (text.Attribute("key")?.Value is { } key) yield return (key, Read(text, key));
    }

    static LocaleContent Read(XElement text, string key)
    {
        if (!text.HasElements) return Plain(text);
        XElement? choice = null, value = null;
        List<DataForward> forwards = [];
        List<EnumerationElement> enumerations = [];
        foreach (var element in text.Descendants())
            switch (element.Name.LocalName)
            {
                case "value": value = element; break;
                case "bool" or "plural" or "condition": choice = element; break;
                case "forward": Add(forwards, ReadForward(element), key); break;
                case "enumeration": Add(enumerations, ReadEnumeration(element), key); break;
            }
        LocaleContent entry = choice?.Name.LocalName switch
        {
            "bool" => ReadBool(choice),
            "plural" => ReadPlural(choice, key),
            "condition" => ReadCondition(choice),
            _ => Plain(value ?? text),
        };
        entry.Forwards = [.. forwards];
        entry.Enumerations = [.. enumerations];
        return entry;
    }

    static LocaleContent Plain(XElement node) => Plain(node.Value);

    /// <summary>A text that has no choice, with or without placeholders.</summary>
    public static LocaleContent Plain(string text) => text.Contains('{') ? new DynamicContent(new(text)) : new PlainContent(new(text));

    static BoolContent ReadBool(XElement node)
    {
        var id = IdOf(node, "Bool");
        return new(TextOf(node), id, Last("true"), Last("false"));

        Template? Last(string name) =>
            id != "" && node.Descendants().LastOrDefault(item => item.Name.LocalName == name) is { } found ? TextOf(found) : null;
    }

    static PluralContent ReadPlural(XElement node, string key)
    {
        var id = IdOf(node, "Plural");
        var category = node.Attribute("category")?.Value;
        if (category == null) Log.Warn($"Plural node {id} doesn't have a category - using cardinal.");
        var items = new Template?[PluralTypes.Length];
        foreach (var item in id == "" ? [] : node.Descendants())
            if (Array.FindIndex(PluralTypes, type => type.Equals(item.Name.LocalName, StringComparison.OrdinalIgnoreCase))
                is >= 0 and var type)
                items[type] = TextOf(item);
        var isCardinal = category is null or "cardinal";
        // For now, all languages are counted like English.
        PluralType[] needed =
            isCardinal ? [PluralType.One, PluralType.Other] : [PluralType.One, PluralType.Two, PluralType.Few, PluralType.Other];
        var missing = string.Join(", ", needed.Where(type => items[(int)type] == null));
        if (missing != "") Log.Warn($"The text '{key}' lacks a plural form: {missing}");
        return new(TextOf(node), id, isCardinal ? PluralCategory.Cardinal : PluralCategory.Ordinal, items);
    }

    static ConditionalContent ReadCondition(XElement node)
    {
        var id = IdOf(node, "Conditional");
        Template? fallback = null;
        List<(string, Template)> items = [];
        foreach (var item in id == "" ? [] : node.Descendants())
            switch (item.Name.LocalName)
            {
                case "default": items.Add(("default", fallback = TextOf(item))); break;
                case "equals" when item.Attribute("value")?.Value is { } value: items.Add((value, TextOf(item))); break;
                case "equals": Log.Warn("Conditional sub node doesn't contain 'value' attribute - ignoring entry"); break;
            }
        return new(TextOf(node), id, items, fallback);
    }

    static Template TextOf(XElement node) => new(node.Value);

    static string IdOf(XElement node, string kind)
    {
        var id = node.Attribute("var")?.Value ?? "";
        if (id == "") Log.Warn($"{kind} Node: invalid structure - missing locale id.");
        return id;
    }

    static DataForward ReadForward(XElement node) =>
        new(Attribute(node, "data"), Attribute(node, "to"), bool.TryParse(Attribute(node, "propagate"), out var propagate) && propagate);

    static EnumerationElement ReadEnumeration(XElement node) => new(Attribute(node, "var"), Attribute(node, "data"),
        Attribute(node, "join"), Enum.TryParse<EnumerationRepeatType>(Attribute(node, "repeat"), ignoreCase: true, out var repeat)
            ? repeat : default);

    static string Attribute(XElement node, string name) => node.Attribute(name)?.Value ?? "";

    static void Add(List<DataForward> forwards, DataForward forward, string key)
    {
        if (string.IsNullOrWhiteSpace(forward.Data) || string.IsNullOrWhiteSpace(forward.To) || forward.Data == forward.To) return;
        if (forwards.RemoveAll(earlier => earlier.To == forward.To) > 0)
            Log.Error($"Found multiple forwards to the same element in text {key} to data {forward.To}");
        forwards.Add(forward);
    }

    static void Add(List<EnumerationElement> enumerations, EnumerationElement enumeration, string key)
    {
        if (string.IsNullOrWhiteSpace(enumeration.Var) || string.IsNullOrWhiteSpace(enumeration.Data)
            || enumeration.Var == enumeration.Data) return;
        if (enumerations.RemoveAll(earlier => earlier.Data == enumeration.Data) > 0)
            Log.Error($"Found multiple enumerations to the same element in text {key} to data {enumeration.Data}");
        enumerations.Add(enumeration);
    }
}
