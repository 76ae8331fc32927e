using System.Globalization;
using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace GinRummy.Game;

/// <summary>
/// All texts of the game, by key: filled with the values that features store, and kept up to date wherever they are shown.
/// </summary>
sealed partial class LocalizationService
{
    const string defaultLanguageCode = "en-US", Files = "*.xml";

    /// <summary>Texts may refer to other texts, which refer to others in turn. Nesting as deep as this is an error in the texts.</summary>
    const int mostNested = 16;

    static readonly string[] ValidLanguageCodes = [defaultLanguageCode];

    readonly Dictionary<string, LocaleContent> content = [];
    readonly List<LocaleText> textComponents = [];

    /// <summary>
    /// The ids whose values a text shows, directly or through texts it refers to. They are determined when the text first appears on the
    /// screen.
    /// </summary>
    readonly Dictionary<string, HashSet<string>> dependencies = [];

    readonly HashSet<string> refreshing = [];

    /// <summary>Values that texts need but that haven't been set, and texts that don't exist. Each is logged once.</summary>
    readonly HashSet<string> unset = [];

    /// <summary>The id of an unset value in the text that is being written.</summary>
    string? lacking;

    HashSet<LocaleContent> resolving = [];
    StringBuilder? spareBuilder;
    CultureInfo culture = CultureInfo.GetCultureInfo(defaultLanguageCode);
    bool isQuiet;

    public LocalizationService() => localeData.onChange.AddListener(OnLocaleDataChanged);

    /// <summary>Has a folder for each language.</summary>
    public string Languages { get; init; } = Path.Combine(AppContext.BaseDirectory, "assets", "locale");

    string Folder => Path.Combine(Languages, culture.Name);

    /// <summary>The values that texts show.</summary>
    public LocaleData localeData { get; } = new();

    /// <summary>Raised with each key that was looked up, and the component that shows its text, if any.</summary>
    public Signal<string, LocaleText?> onLocalizeText { get; } = new();

    /// <summary>Taken from the name, because .NET knows no languages on a machine without ICU.</summary>
    string currentLanguage => culture.Name.Split('-')[0];

    /// <summary>
    /// Reads the texts of a language, from one file for each feature. For an unknown language, it reads the English ones.
    /// </summary>
    public void LoadAppLocale(string code)
    {
        culture = CultureInfo.GetCultureInfo(ValidLanguageCodes.Contains(code) ? code : defaultLanguageCode);
        content.Clear();
        if (Directory.Exists(Folder))
            foreach (var file in Directory.EnumerateFiles(Folder, Files).Order(StringComparer.Ordinal))
                Merge(File.ReadAllText(file), "locale", Path.GetRelativePath(Languages, file));
        if (content.Count == 0) Log.Error("failed to load app localization file");
        Refresh();
    }

    /// <summary>Such as "en-US".</summary>
    public string GetCurrentLanguageCode() => culture.Name;

    /// <summary>Reads the texts again as they are in the files, without those that were added since.</summary>
    public void ReLoad() => LoadAppLocale(culture.Name);

    /// <summary>Adds texts, replacing those with the same keys. If the XML can't be read, nothing changes.</summary>
    /// <param name="file">Where the texts are from.</param>
    public void ParseAndUpdate(string? xml, string xmlNamespace, string? file = null)
    {
        if (!string.IsNullOrEmpty(xml) && Merge(xml, xmlNamespace, file)) Refresh();
    }

    /// <inheritdoc cref="ParseAndUpdate(string, string, string)"/>
    public void ParseAndUpdate(XDocument document, string xmlNamespace)
    {
        Merge(document, xmlNamespace);
        Refresh();
    }

    bool Merge(string xml, string xmlNamespace, string? file = null)
    {
        try
        {
            var document = Xml.Parse(xml);
            if (document.Root!.Name.NamespaceName != xmlNamespace) Log.Warn($"Texts need xmlns=\"{xmlNamespace}\": {file ?? xml}");
            Merge(document, xmlNamespace);
            return true;
        }
        catch (XmlException error)
        {
            Log.Warn($"The texts in {file ?? xml} can't be read: {error.Message} In texts, & is written &amp;, and < is &lt;.");
            return false;
        }
    }

    void Merge(XDocument document, string xmlNamespace)
    {
        foreach (var (key, entry) in LocaleFile.Read(document, xmlNamespace)) content[key] = entry;
    }

    void Refresh()
    {
        dependencies.Clear();
        LocalizeTextComponents();
    }

    public bool HasContent(string key) => content.ContainsKey(key);
    public bool GetIsValidKey(string key) => HasContent(key);
    public LocaleContent? GetContentByKey(string key) => content.GetValueOrDefault(key);

    /// <summary>A text as it was written, including its placeholders.</summary>
    public string? GetRawDataById(string key) => GetContentByKey(key)?.Raw.Text;

    /// <summary>The text of a key in the player's language; null if there is no such key.</summary>
    public string? LocalizeString(string key, LocaleText? component = null)
    {
        if (!content.TryGetValue(key, out var entry)) return null;
        var outer = lacking;
        lacking = null;
        var text = GetText(entry);
        // A screen may show a text before its values are set, so a missing value is only logged when the text leaves the screen.
        if (component != null) component.Lacking = lacking;
        else Complain(lacking);
        lacking = outer;
        onLocalizeText.Invoke(key, component);
        return text;
    }

    /// <summary>
    /// The text of a key in the player's language; empty if there is no such key. Once the texts have been read, that is logged.
    /// </summary>
    public string Say(string key)
    {
        if (content.Count > 0 && !HasContent(key) && unset.Add(key)) Log.Warn($"There is no text '{key}'");
        return LocalizeString(key) ?? "";
    }

    /// <summary>Whether a text shows a value or chooses its words by it, directly or through texts it refers to.</summary>
    public bool Uses(string key, string id) => DependenciesOf(key).Contains(id);

    public string? GetText(LocaleContent entry)
    {
        if (entry.Type == LocaleContentType.Static) return entry.Raw.Text;
        var builder = spareBuilder ?? new();
        spareBuilder = null;
        var text = Write(entry, builder) ? builder.ToString() : null;
        spareBuilder = builder.Clear();
        return text;
    }

    /// <summary>Writes an entry's text. Returns false if it has none for the current values.</summary>
    bool Write(LocaleContent entry, StringBuilder into)
    {
        if (entry.Type == LocaleContentType.Static) return Write(entry.Raw, into);
        if (resolving.Count == mostNested || !resolving.Add(entry))
        {
            Log.Warn($"A text refers to itself: {entry.Raw.Text}");
            return false;
        }
        try
        {
            foreach (var (data, to, propagate) in entry.Forwards) Store(to, localeData.GetRawEntry(data), propagate);
            return entry.Enumerations.Length > 0 ? WriteEach(entry, into) : Write(Choose(entry), into);
        }
        finally { resolving.Remove(entry); }
    }

    Template? Choose(LocaleContent entry) => entry switch
    {
        BoolContent choice => choice.GetValue(localeData.GetBoolEntry(choice.LocaleDataId)),
        PluralContent choice => choice.GetPluralValue(localeData.GetPluralEntry(choice.LocaleDataId), currentLanguage),
        ConditionalContent choice => choice.GetConditionalValue(localeData.GetEntry(choice.LocaleDataId, culture)),
        _ => entry.Raw,
    };

    bool Write(Template? text, StringBuilder into)
    {
        if (text == null) return false;
        foreach (var part in text.Parts)
            switch (part.Kind)
            {
                case PartKind.Letters: into.Append(part.Text); break;
                case PartKind.Value: into.Append(Show(part.Text)); break;
                case PartKind.Reference when content.TryGetValue(part.Text, out var other): Write(other, into); break;
                case PartKind.Reference: into.Append('{').Append(Show(part.Text)).Append('}'); break;
            }
        return true;
    }

    /// <summary>Many values are names that players have chosen, so tags in them must not have any effect.</summary>
    string? Show(string id)
    {
        if (localeData.GetEntry(id, culture) is { } text) return Label.Literal(text);
        if (localeData.GetRawEntry(id.Split(':')[0]) == null) lacking = id;
        return null;
    }

    void Complain(string? id)
    {
        if (id != null && unset.Add(id)) Log.Warn($"A text shows {{{id}}}, which has no value");
    }

    /// <summary>Writes the text once for each element of its lists. Shorter lists are continued as their enumeration says.</summary>
    bool WriteEach(LocaleContent entry, StringBuilder into)
    {
        var lists = Array.ConvertAll(entry.Enumerations, enumeration => localeData.GetEntryList(enumeration.Var));
        var count = lists.Max(list => list.Count);
        for (var position = 0; position < count; position++)
        {
            if (position > 0) into.Append(entry.EnumerationsJoin);
            for (var i = 0; i < lists.Length; i++)
                if (lists[i].Count > 0)
                    Store(entry.Enumerations[i].Data, lists[i][entry.Enumerations[i].IndexAt(position, lists[i].Count)], propagate: false);
            Write(Choose(entry), into);
        }
        return true;
    }

    /// <param name="propagate">Whether other texts that show the value are updated.</param>
    void Store(string id, object? value, bool propagate)
    {
        var before = isQuiet;
        isQuiet = !propagate;
        try { localeData.Copy(value, id); }
        finally { isQuiet = before; }
    }

    public void SetLocaleData(string id, string? value) => localeData.SetEntry(id, value);
    public void SetLocaleData(string id, long value) => localeData.SetEntry(id, value);
    public void SetLocaleData(string id, float value) => localeData.SetEntry(id, value);
    public void SetLocaleData(string id, bool value) => localeData.SetEntry(id, value);

    /// <summary>Stores all values that describe something.</summary>
    public void SetLocaleData(params ReadOnlySpan<(string Id, LocaleValue Value)> values)
    {
        foreach (var (id, value) in values) localeData.SetEntry(id, value);
    }

    /// <param name="values">Strings, whole numbers, floats or flags.</param>
    public void SetLocaleData<T>(string id, IEnumerable<T> values) where T : notnull => localeData.SetListEntry(id, values);

    public object? GetLocaleData(string id) => localeData.GetRawEntry(id);
    public object? GetLocaleRawData(string id) => GetLocaleData(id);
    public bool GetLocaleBoolData(string id) => localeData.GetBoolEntry(id);

    /// <summary>A whole number with separators: 1,234,567.</summary>
    public string LocalizeNumber(long number) => number.ToString("n0", culture);

    /// <summary>A whole number with separators, or abbreviated, as in 1.23M, if it has more digits than there is room for.</summary>
    public string LocalizeNumber(long number, int maxDigits) =>
        LocaleNumberFormatter.CountDigits(number) <= maxDigits ? LocalizeNumber(number) : LocaleNumberFormatter.Shorten(number);

    /// <summary>A percentage with up to two decimals, without its sign: 12.5.</summary>
    public string LocalizePercentage(double percentage) => percentage.ToString("0.##", culture);

    /// <summary>A price with its two decimals, without its currency: 1,234.50.</summary>
    public string LocalizePriceValue(double price) => price.ToString("n2", culture);

    /// <summary>
    /// A time of day, as in "8:05 PM", with the date before it if requested. It looks as it does everywhere on the player's machine, because
    /// 3/4 is a day in March to some, and in April to others. Only the era, which some countries write out in words, is left out.
    /// </summary>
    public string LocalizeTime(DateTime time, bool withDate)
    {
        var usual = CultureInfo.CurrentCulture.DateTimeFormat;
        var date = withDate ? time.ToString(usual.ShortDatePattern.Replace("g", "").Trim(), usual) + " " : "";
        return date + time.ToString("t", usual);
    }

    /// <summary>Shows a component's text now and whenever it changes.</summary>
    public void Register(LocaleText component)
    {
        if (component.xmlKey != "" && !textComponents.Contains(component)) textComponents.Add(component);
        LocalizeComponent(component);
    }

    public void Unregister(LocaleText component)
    {
        if (textComponents.Remove(component)) Complain(component.Lacking);
    }

    public void LocalizeComponent(LocaleText component)
    {
        if (HasContent(component.xmlKey)) component.SetText(LocalizeString(component.xmlKey, component));
    }

    public void LocalizeTextComponents()
    {
        // This needs a copy, since texts that are localized only once are removed from the list here.
        foreach (var component in textComponents.ToArray()) LocalizeComponent(component);
    }

    void OnLocaleDataChanged(string id)
    {
        if (isQuiet || textComponents.Count == 0 || !refreshing.Add(id)) return;
        // The texts on the screen are resolved from scratch, independently of what is being resolved at the moment.
        var outer = resolving;
        if (outer.Count > 0) resolving = [];
        try
        {
            foreach (var component in textComponents.ToArray())
                if (DependenciesOf(component.xmlKey).Contains(id)) LocalizeComponent(component);
        }
        finally
        {
            resolving = outer;
            refreshing.Remove(id);
        }
    }

    HashSet<string> DependenciesOf(string key)
    {
        if (dependencies.TryGetValue(key, out var ids)) return ids;
        dependencies[key] = ids = [];
        Collect(key);
        return ids;

        void Collect(string id)
        {
            if (!content.TryGetValue(id, out var entry)) return;
            foreach (var next in entry.Ids)
                if (ids.Add(next)) Collect(next);
        }
    }
}
