using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace GinRummy.Game.Tests;

/// <summary>The texts in assets/locale, as they come with the game.</summary>
public class OwnTextsTests
{
    static readonly XDocument[] Files =
    [
        .. from file in Directory.EnumerateFiles(Path.Combine(AppContext.BaseDirectory, "assets/locale/en-US"))
           select Xml.Parse(File.ReadAllText(file)),
    ];

    static readonly (string Key, LocaleContent Entry)[] Texts = [.. Files.SelectMany(file => LocaleFile.Read(file, "locale"))];

    static readonly HashSet<string> Keys = [.. Texts.Select(text => text.Key)];

    [Fact]
    public void Every_key_has_one_text() =>
        Assert.Empty(Texts.GroupBy(text => text.Key).Where(group => group.Count() > 1).Select(group => group.Key));

    /// <summary>Of several choices in one text, only the last would count.</summary>
    [Fact]
    public void A_choice_within_a_choice_is_a_text_of_its_own() => Assert.Empty(
        from text in Files.SelectMany(file => file.Root!.Elements())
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
        Assert.Empty(
            from text in Texts
            where !text.Key.StartsWith("timeFormat.")
            from id in text.Entry.Ids
            where id != "" && !Keys.Contains(id) && !shared.Contains(id) && !values.IsMatch(id)
            select $"{nameof(LocaleDataKeys)} lacks {id}, in {text.Key}");
    }

    [Fact]
    public void Texts_with_plurals_have_all_the_forms() => Assert.Empty(
        from text in Texts
        where text.Entry is PluralContent
        let plural = (PluralContent)text.Entry
        let needed = plural.GetCategory() == PluralCategory.Cardinal
            ? new[] { PluralType.One, PluralType.Other } : [PluralType.One, PluralType.Two, PluralType.Few, PluralType.Other]
        where needed.Except(plural.GetPlurals()).Any()
        select $"{text.Key} lacks {string.Join(" and ", needed.Except(plural.GetPlurals()))}");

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
