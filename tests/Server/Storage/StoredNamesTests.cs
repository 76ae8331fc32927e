using System.Runtime.CompilerServices;
using System.Text.Json.Serialization.Metadata;
using System.Text.RegularExpressions;

namespace GinRummy.Server.Tests;

/// <summary>
/// StoredNames.txt has the names under which players' files keep what they have. The test adds new ones by itself, and they belong to the
/// change.
/// </summary>
public sealed class StoredNamesTests
{
    [Fact]
    public void What_players_have_is_found_again_under_its_old_name()
    {
        var book = Path.Combine(Folder(), "StoredNames.txt");
        var kinds = Kinds().ToArray();
        var names = kinds.SelectMany(kind => Names(kind.Name, kind, told: [.. kinds.Where(other => other != kind)]));
        string[] before = File.ReadAllLines(book), now = [.. names.Order(StringComparer.Ordinal)], lost = [.. before.Except(now)];
        Assert.True(lost.Length == 0, $"""
            Players would lose what their files keep under these names:
            {string.Join('\n', lost)}
            A class keeps its name, and a property that gets another one keeps the old one in files with [JsonPropertyName].
            If nobody needs it any more, take its line out of {book}.
            """);
        if (now.Length > before.Length) File.WriteAllLines(book, now);
    }

    /// <summary>The classes of the records that the server asks for.</summary>
    static IEnumerable<Type> Kinds() =>
        Directory.GetFiles(Path.Combine(Folder(), "../../../src/Server"), "*.cs", SearchOption.AllDirectories)
            .SelectMany(file => Regex.Matches(File.ReadAllText(file), @"ecords\.(?:Find|The|All)<(\w+)>"))
            .Select(call => call.Groups[1].Value).Distinct()
            .Select(name => typeof(Records).Assembly.GetType($"GinRummy.Server.{name}", throwOnError: true)!);

    /// <param name="told">Classes whose names are listed elsewhere.</param>
    static IEnumerable<string> Names(string name, Type type, Type[] told)
    {
        var json = Json.Stored.GetTypeInfo(type);
        if (json.ElementType is { } element) return Names(name, element, told);
        if (json.Kind != JsonTypeInfoKind.Object || told.Contains(type)) return [name];
        return json.Properties.Where(property => property.Set != null)
            .SelectMany(property => Names($"{name}.{property.Name}", property.PropertyType, [.. told, type]));
    }

    static string Folder([CallerFilePath] string file = "") => Path.GetDirectoryName(file)!;
}
