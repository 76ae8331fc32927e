using System.Collections;
using System.Collections.Concurrent;
using System.Reflection;
using System.Text.Json;
using System.Text.Json.Nodes;
using GraphQLParser.AST;

namespace GinRummy.Server;

/// <summary>
/// An object with fields that take arguments: each method marked with <see cref="AskedAttribute"/> is one. Public properties are fields of
/// any object.
/// </summary>
abstract class GraphQlObject
{
    /// <summary>Once this is true, all fields are answered with null.</summary>
    public virtual bool IsOver => false;
}

/// <summary>Clients may call this method. Without it, the method doesn't exist for them.</summary>
[AttributeUsage(AttributeTargets.Method)]
sealed class AskedAttribute : System.Attribute;

/// <summary>Answers a query with just the fields that it selects. A query for a field that doesn't exist is refused.</summary>
sealed class Projection(Utf8JsonWriter json, JsonElement variables)
{
    const BindingFlags Fields = BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly;

    /// <summary>The longest list that a call may bring. The game's are far shorter, and everybody would have to wait for more.</summary>
    public const int MaxList = 1000;

    const int MaxAnswer = 4 * 1024 * 1024;

    static readonly ConcurrentDictionary<(Type, string), MemberInfo> Members = new();

    public void Write(object source, GraphQLSelectionSet selection)
    {
        if (source is Player) throw new InvalidOperationException($"Send a {nameof(PublicProfile)}, not the player with all their data.");
        if (json.BytesCommitted + json.BytesPending > MaxAnswer) throw new NotSupportedException("The answer is too long.");
        json.WriteStartObject();
        foreach (var node in selection.Selections)
        {
            if (node is not GraphQLField field) throw new NotSupportedException("Fragments are not supported.");
            json.WritePropertyName((field.Alias?.Name ?? field.Name).Value.Span);
            Write(Read(source, field), field);
        }
        json.WriteEndObject();
    }

    void Write(object? value, GraphQLField field)
    {
        if (value is null or JsonElement { ValueKind: JsonValueKind.Null }) json.WriteNullValue();
        else if (field.SelectionSet != null && value is string or ValueType and not JsonElement)
            throw new NotSupportedException($"The field '{field.Name.Value}' has no fields of its own.");
        else if (field.SelectionSet == null) JsonSerializer.Serialize(json, value, value.GetType(), Json.Options);
        else if (value is IEnumerable list and not (string or JsonObject))
        {
            json.WriteStartArray();
            foreach (var item in list) Write(item, field);
            json.WriteEndArray();
        }
        else Write(value, field.SelectionSet);
    }

    object? Read(object source, GraphQLField field)
    {
        var name = field.Name.StringValue;
        if (source is GraphQlObject { IsOver: true }) return null;
        if (source is JsonObject block && block.TryGetPropertyValue(name, out var value)) return value;
        var member = source is JsonObject ? null : Find(source.GetType(), char.ToUpperInvariant(name[0]) + name[1..]);
        if (member is PropertyInfo property) return property.GetValue(source);
        if (member is MethodInfo method)
            return method.Invoke(source, BindingFlags.DoNotWrapExceptions, null, Arguments(method, field), null);
        throw new NotSupportedException($"There is no field '{name}' in {source.GetType().Name}, or its method isn't marked as [Asked].");
    }

    /// <summary>
    /// Reads everything that can be asked of an object, and throws it away. The first time takes fifty times as long as later ones, so this
    /// is done before the first client asks.
    /// </summary>
    public static void Rehearse(object? source)
    {
        if (source is string or ValueType or JsonNode) JsonSerializer.SerializeToUtf8Bytes(source, source.GetType(), Json.Options);
        else if (source is IEnumerable list)
            foreach (var item in list) Rehearse(item);
        else if (source != null)
            foreach (var field in source.GetType().GetProperties(Fields))
                if (Find(source.GetType(), field.Name) is PropertyInfo property) Rehearse(property.GetValue(source));
    }

    static MemberInfo? Find(Type type, string name)
    {
        if (Members.TryGetValue((type, name), out var member)) return member;
        member = type.GetProperty(name, Fields) ?? (MemberInfo?)FindMethod(type, name);
        return member == null ? null : Members.GetOrAdd((type, name), member);
    }

    static MethodInfo? FindMethod(Type type, string name) =>
        type.IsSubclassOf(typeof(GraphQlObject)) && type.GetMethod(name, Fields) is { } method && method.IsDefined(typeof(AskedAttribute))
            ? method : null;

    object?[] Arguments(MethodInfo method, GraphQLField field) =>
    [
        .. method.GetParameters().Select(parameter =>
        {
            var given = field.Arguments?.FirstOrDefault(argument => argument.Name.Value.Span.SequenceEqual(parameter.Name));
            var value = given == null ? null : ToJson(given.Value);
            return value != null ? Read(value, parameter)
                : parameter.ParameterType.IsValueType ? Activator.CreateInstance(parameter.ParameterType)
                : null;
        }),
    ];

    static object? Read(JsonNode value, ParameterInfo parameter)
    {
        try
        {
            var read = value.Deserialize(parameter.ParameterType, Json.Options);
            // No feature has to expect nulls in a list.
            return read is string?[] words ? Array.FindAll(words, word => word != null) : read;
        }
        catch (JsonException) { throw new NotSupportedException($"The argument '{parameter.Name}' can't be {value.ToJsonString()}."); }
    }

    JsonNode? ToJson(GraphQLValue value) => value switch
    {
        GraphQLVariable variable =>
            variables.ValueKind != JsonValueKind.Object || !variables.TryGetProperty(variable.Name.Value.Span, out var given) ? null
            : given.ValueKind == JsonValueKind.Array && given.GetArrayLength() > MaxList
                ? throw new NotSupportedException($"The list '{variable.Name.Value}' is too long.")
            : JsonSerializer.SerializeToNode(given),
        GraphQLStringValue text => text.Value.ToString(),
        GraphQLEnumValue word => word.Name.StringValue,
        GraphQLListValue list => new JsonArray([.. list.Values?.Select(ToJson) ?? []]),
        GraphQLNullValue => null,
        IHasValueNode plain => JsonNode.Parse(plain.Value.ToString()), // Numbers, true and false are written as in JSON.
        _ => throw new NotSupportedException($"Arguments of the kind {value.Kind} are not supported."),
    };
}
