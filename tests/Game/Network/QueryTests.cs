using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;
using GraphQLParser;
using GraphQLParser.AST;

namespace GinRummy.Game.Tests;

public class QueryTests
{
    static readonly JsonSerializerOptions options = new() { IncludeFields = true, TypeInfoResolver = new DefaultJsonTypeInfoResolver() };

    /// <summary>Fields that servers send whole, so queries don't name their parts.</summary>
    static readonly string[] whole =
        ["clientConfig", "config", "effectData", .. typeof(VelloranConfiguration).GetFields().Select(block => block.Name)];

    /// <summary>Albums ask only for the name and amount of a reward. No joker helps with an album that is over.</summary>
    static readonly string[] leftOutByAlbums = ["bookingReason", "type", "clientConfig", "completableWithJokers"];

    /// <summary>
    /// A field that no query asks for silently stays empty. If a field has parts, real servers require them to be named, but the local one
    /// doesn't.
    /// </summary>
    [Fact]
    public void Every_query_asks_for_all_fields_of_its_record()
    {
        var queries =
            from type in typeof(Query<>).Assembly.GetTypes()
            where !type.ContainsGenericParameters
            from field in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
            where field.FieldType.IsConstructedGenericType
            let kind = field.FieldType.GetGenericTypeDefinition()
            where kind == typeof(Query<>) || kind == typeof(Mutation<>)
            let asked = Read($"{field.GetValue(null)}")
            select (Name: $"{type.Name}.{field.Name}", Answer: PartsOf(field.FieldType.GenericTypeArguments[0]),
                Asked: kind == typeof(Query<>) ? asked : asked.Selections.OfType<GraphQLField>().Single().SelectionSet);
        string[] faults = [.. queries.SelectMany(query =>
            query is { Answer: { } answer, Asked: { } asked } ? Compare(answer, asked, query.Name) : [])];
        Assert.True(faults.Length == 0, string.Join('\n', faults));
    }

    static GraphQLSelectionSet Read(string query) =>
        Parser.Parse(query).Definitions.OfType<GraphQLOperationDefinition>().Single().SelectionSet;

    static IEnumerable<string> Compare(Type record, GraphQLSelectionSet asked, string path)
    {
        var fields = asked.Selections.OfType<GraphQLField>().ToDictionary(field => $"{field.Name}");
        // Queries may ask for a part of the player's document.
        var isDocument = record == typeof(AllUserData) || record == typeof(VelloranUserData);
        foreach (var member in options.GetTypeInfo(record).Properties.Where(member => member.Set != null))
        {
            var name = $"{path}.{member.Name}";
            if (!fields.TryGetValue(member.Name, out var field))
            {
                var isLeftOut = isDocument || path.StartsWith(nameof(CollectionsRequests)) && leftOutByAlbums.Contains(member.Name);
                if (!isLeftOut) yield return $"{name} is not asked for";
            }
            else if (!whole.Contains(member.Name) && PartsOf(member.PropertyType) is { } parts)
            {
                if (field.SelectionSet == null) yield return $"{name} has parts";
                else foreach (var fault in Compare(parts, field.SelectionSet, name)) yield return fault;
            }
        }
    }

    /// <summary>The record that a value, or each value of a list, is read into; null for a plain value.</summary>
    static Type? PartsOf(Type type)
    {
        var info = options.GetTypeInfo(type);
        return info.Kind switch
        {
            JsonTypeInfoKind.Enumerable => PartsOf(info.ElementType!),
            JsonTypeInfoKind.Object => type,
            _ => null,
        };
    }
}
