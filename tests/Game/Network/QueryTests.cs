using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;
using GraphQLParser;
using GraphQLParser.AST;

namespace GinRummy.Game.Tests;

public class QueryTests
{
    static readonly JsonSerializerOptions Options = new() { IncludeFields = true, TypeInfoResolver = new DefaultJsonTypeInfoResolver() };

    /// <summary>Fields that servers send whole, so queries don't name their parts.</summary>
    static readonly string[] Whole =
        ["clientConfig", "config", "effectData", .. typeof(VelloranConfiguration).GetFields().Select(block => block.Name)];

    readonly HashSet<(Type Record, string Field)> all = [], asked = [];
    readonly List<string> faults = [];

    /// <summary>
    /// A field that no query asks for silently stays empty. If a field has parts, real servers require them to be named, but the local one
    /// doesn't.
    /// </summary>
    [Fact]
    public void Every_field_of_an_answer_is_asked_for_by_some_query()
    {
        var queries =
            from type in typeof(Query<>).Assembly.GetTypes()
            where !type.ContainsGenericParameters
            from field in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
            where field.FieldType.IsConstructedGenericType
            let kind = field.FieldType.GetGenericTypeDefinition()
            where kind == typeof(Query<>) || kind == typeof(Mutation<>)
            let text = Read($"{field.GetValue(null)}")
            select (Name: $"{type.Name}.{field.Name}", Answer: PartsOf(field.FieldType.GenericTypeArguments[0]),
                Asked: kind == typeof(Query<>) ? text : text.Selections.OfType<GraphQLField>().Single().SelectionSet);
        foreach (var query in queries)
            if (query is { Answer: { } answer, Asked: { } selection }) Compare(answer, selection, query.Name);
        faults.AddRange(all.Except(asked).Select(forgotten => $"Nobody asks for {forgotten.Record.Name}.{forgotten.Field}"));
        Assert.True(faults.Count == 0, string.Join('\n', faults));
    }

    static GraphQLSelectionSet Read(string query) =>
        Parser.Parse(query).Definitions.OfType<GraphQLOperationDefinition>().Single().SelectionSet;

    void Compare(Type record, GraphQLSelectionSet selection, string path)
    {
        var members = Options.GetTypeInfo(record).Properties.Where(member => member.Set != null).ToDictionary(member => member.Name);
        all.UnionWith(members.Keys.Select(name => (record, name)));
        foreach (var field in selection.Selections.OfType<GraphQLField>())
        {
            var name = $"{field.Name}";
            asked.Add((record, name));
            if (Whole.Contains(name) || !members.TryGetValue(name, out var member) || PartsOf(member.PropertyType) is not { } parts) continue;
            if (field.SelectionSet == null) faults.Add($"{path}.{name} has parts");
            else Compare(parts, field.SelectionSet, $"{path}.{name}");
        }
    }

    /// <summary>The record that a value, or each value of a list, is read into; null for a plain value.</summary>
    static Type? PartsOf(Type type)
    {
        var info = Options.GetTypeInfo(type);
        return info.Kind switch
        {
            JsonTypeInfoKind.Enumerable => PartsOf(info.ElementType!),
            JsonTypeInfoKind.Object => type,
            _ => null,
        };
    }
}
