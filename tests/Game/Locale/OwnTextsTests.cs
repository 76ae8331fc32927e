using System.Reflection;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace GinRummy.Game.Tests;

/// <summary>The texts in assets/locale, as they come with the game, and the translations in assets/media/locale.</summary>
public class OwnTextsTests
{
    static readonly XDocument[] Files = Read("assets/locale/en-US"), Translations = Read("assets/media/locale");

    static readonly (string Key, LocaleContent Entry)[] Own = [.. Files.SelectMany(TextsOf)],
        Texts = [.. Own, .. Translations.SelectMany(TextsOf)];

    static readonly HashSet<string> Keys = [.. Own.Select(text => text.Key)];

    static readonly string Settings = string.Concat(
        Directory.EnumerateFiles(Path.Combine(AppContext.BaseDirectory, "assets/server"), "*.json", SearchOption.AllDirectories)
            .Select(File.ReadAllText));

    static readonly string Code = Encoding.Latin1.GetString(File.ReadAllBytes(typeof(LocaleFile).Assembly.Location));

    static XDocument[] Read(string folder) =>
    [
        .. from file in Directory.EnumerateFiles(Path.Combine(AppContext.BaseDirectory, folder)) select Xml.Parse(File.ReadAllText(file)),
    ];

    static IEnumerable<(string Key, LocaleContent Entry)> TextsOf(XDocument file) => LocaleFile.Read(file, "locale");

    /// <summary>Whether something has this name, perhaps only in another world.</summary>
    static bool IsInSettings(string name) => Settings.Contains($"\"{name}\"");

    /// <summary>Whether the game's code has it as a name, which takes a byte for each letter, or as a string, which takes two.</summary>
    static bool IsInCode(string word) => Code.Contains($"{word}\0") || Code.Contains($"{string.Join('\0', word.AsEnumerable())}\0\0");

    [Fact]
    public void Every_key_has_one_text() => Assert.Empty(
        from texts in Translations.Select(TextsOf).Append(Own)
        from text in texts.GroupBy(text => text.Key)
        where text.Count() > 1
        select text.Key);

    [Fact]
    public void Every_mission_has_a_description()
    {
        using var file = JsonDocument.Parse(File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "assets/server/missions.json")),
            new() { AllowTrailingCommas = true, CommentHandling = JsonCommentHandling.Skip });
        var goals = file.RootElement.GetProperty("settings").GetProperty("missions").GetProperty("goals");
        Assert.Empty(from goal in goals.EnumerateObject() where !Keys.Contains($"missions.description.{goal.Name}") select goal.Name);
    }

    [Fact]
    public void Translations_have_no_text_that_nobody_sees()
    {
        var shown = Keys.Concat(Texts.SelectMany(text => text.Entry.Ids)).ToHashSet();
        Assert.Empty(from text in Texts where !shown.Contains(text.Key) && !IsAboutSetting(text.Key) select text.Key);

        // Such as the name of an item that only another world has.
        static bool IsAboutSetting(string key)
        {
            var name = key.Split('.')[^1];
            return IsInSettings(name) && Keys.Any(other => other.StartsWith(key[..^name.Length]));
        }
    }

    [Fact]
    public void Translations_are_written_like_the_games_own_texts()
    {
        Assert.Empty(NamesIn(Translations).Except(NamesIn(Files)));

        static IEnumerable<XName> NamesIn(XDocument[] files) =>
            from element in files.SelectMany(file => file.Descendants())
            from name in element.Attributes().Select(attribute => attribute.Name).Prepend(element.Name)
            select name;
    }

    /// <summary>Of several choices in one text, only the last would count.</summary>
    [Fact]
    public void A_choice_within_a_choice_is_a_text_of_its_own() => Assert.Empty(
        from text in Files.Concat(Translations).SelectMany(file => file.Root!.Elements())
        where text.Descendants().Count(element => element.Name.LocalName is "bool" or "plural" or "condition") > 1
        select text.Attribute("key")?.Value);

    [Fact]
    public void Every_placeholder_names_another_text_or_a_value_that_the_game_stores()
    {
        var ids = typeof(LocaleDataKeys).GetFields()
            .Select(field => Regex.Replace(Regex.Escape((string)field.GetValue(null)!), @"\\\{\d}", ".+"));
        var values = new Regex($"^({string.Join('|', ids)})$");
        var shared =
            Texts.SelectMany(text => text.Entry.Forwards.Select(forward => forward.To)
                .Concat(text.Entry.Enumerations.Select(enumeration => enumeration.Data))).ToHashSet();
        var keys = Texts.Select(text => text.Key).ToHashSet();
        Assert.Empty(
            from text in Texts
            where !text.Key.StartsWith("timeFormat.")
            let others = text.Entry.Raw.Parts.Where(part => part.Kind == PartKind.Reference).Select(part => part.Text).ToHashSet()
            from id in text.Entry.Ids
            where id != "" && !(others.Contains(id) ? keys.Contains(id) : shared.Contains(id) || values.IsMatch(id))
            select $"{id} is no {(others.Contains(id) ? "text" : "value")}, in {text.Key}");
    }

    [Fact]
    public void Every_brace_belongs_to_a_placeholder() => Assert.Empty(
        from text in Texts
        where text.Entry.Raw.Parts.Any(part => part.Kind == PartKind.Letters && part.Text.AsSpan().ContainsAny('{', '}'))
        select text.Key);

    [Fact]
    public void Every_sprite_is_a_picture()
    {
        using var test = new TestStage();
        test.Stage.Pictures.Numbered = TextSprites.Pictures;
        Assert.Empty(
            from text in Texts
            from Match sprite in Regex.Matches(text.Entry.Raw.Text, "<sprite=[^{>]*>")
            where test.Canvas.AddText(sprite.Value).LetterCount == 0
            select $"{sprite}, in {text.Key}");
    }

    [Fact]
    public void Translations_choose_by_values_that_there_are()
    {
        var known = ValuesIn(Own).Select(choice => choice.Value).ToHashSet();
        Assert.Empty(
            from choice in ValuesIn(Texts)
            where choice.Value.Any(char.IsLetter) && !known.Contains(choice.Value) && !IsInSettings(choice.Value) && !IsInCode(choice.Value)
            select $"{choice.Value}, in {choice.Key}");

        static IEnumerable<(string Value, string Key)> ValuesIn(IEnumerable<(string Key, LocaleContent Entry)> texts) =>
            from text in texts
            from value in (text.Entry as ConditionalContent)?.GetConditions() ?? []
            select (value, text.Key);
    }

    [Fact]
    public void Texts_with_plurals_have_the_forms_that_are_shown() => Assert.Empty(
        from text in Texts
        where text.Entry is PluralContent
        let plural = (PluralContent)text.Entry
        let needed = plural.GetCategory() == PluralCategory.Cardinal
            ? new[] { PluralType.One, PluralType.Other } : [PluralType.One, PluralType.Two, PluralType.Few, PluralType.Other]
        where !needed.SequenceEqual(plural.GetPlurals())
        select $"{text.Key} needs {string.Join(", ", needed)} and no other");

    [Fact]
    public void Screens_show_no_words_but_these()
    {
        using var test = new TestStage();
        var missing = new List<string>();
        foreach (var screen in typeof(LocaleFile).Assembly.GetTypes().Select(type => type.GetConstructor([typeof(SceneObject)]))
            .OfType<ConstructorInfo>())
        {
            var canvas = test.Canvas.Add(screen.DeclaringType!.Name);
            screen.Invoke([canvas]);
            missing.AddRange(
                from text in canvas.All<LocaleText>()
                where text.xmlKey.Any(char.IsLetter) && !Keys.Contains(text.xmlKey)
                select $"{text.Object.Path}: \"{text.xmlKey}\" is no key of a text in assets/locale");
        }
        Assert.Empty(missing);
    }
}
