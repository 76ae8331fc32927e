using System.Buffers;
using System.Collections.Concurrent;
using System.Text.Json;
using GraphQLParser;
using GraphQLParser.AST;
using GraphQLParser.Exceptions;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>
/// The two GraphQL addresses. Their fields are the members of <see cref="Query"/>, <see cref="Mutation"/> and <see cref="PublicQuery"/>;
/// each feature adds its own in its own folder.
/// </summary>
sealed class GraphQl(World world)
{
    /// <summary>The game's longest query is just under 10,000 characters. A much longer one would only keep others waiting.</summary>
    const int MaxQuery = 20_000, MaxName = 100, MaxMessage = 300, MaxKnownQueries = 200, MaxComplaints = 20;

    readonly ConcurrentDictionary<string, GraphQLDocument> known = new();
    int complaints;

    public Task AnswerPublic(HttpContext context) =>
        Answer(context, (request, operation) => world.Transact(() => Write(request, operation, new PublicQuery(world))), isStranger: true);

    public Task AnswerPrivate(HttpContext context) => world.Identify(context) is not { } player
        ? context.Answer(StatusCodes.Status401Unauthorized)
        : Answer(context, (request, operation) => operation.Operation == OperationType.Mutation
            ? world.Change(context, player, visit => Write(request, operation, new Mutation(visit)))
            : world.Transact(() => Write(request, operation, new Query(world.Visit(context, player)))));

    async Task Answer(
        HttpContext context, Func<Request, GraphQLOperationDefinition, ReadOnlyMemory<byte>> answer, bool isStranger = false)
    {
        var request = await JsonSerializer.DeserializeAsync<Request>(context.Request.Body, Json.Options, context.RequestAborted);
        if (request?.Query is not { Length: <= MaxQuery } query) throw new JsonException("The query is missing or too long.");
        context.Note(query[..Math.Min(query.Length, 60)].ReplaceLineEndings(" "));

        try
        {
            var operation = Parse(query).Definitions.OfType<GraphQLOperationDefinition>().FirstOrDefault()
                ?? throw new NotSupportedException("The query contains no operation.");
            if (await world.Faults.Strike(context, fault => Asks(operation.SelectionSet, fault, depth: 2))) return;
            await context.Answer(answer(request, operation));
        }
        catch (Exception error) when (error is GraphQLParserException or JsonException or NotSupportedException)
        {
            // It may quote what was sent, however long that is.
            var message = error.Message[..Math.Min(error.Message.Length, MaxMessage)];
            // Strangers could fill the disk that the terminal's output goes to, so only their first mistakes are logged.
            if (!isStranger || Interlocked.Increment(ref complaints) <= MaxComplaints) world.Log.Error(message);
            await context.Answer(JsonSerializer.SerializeToUtf8Bytes(new { errors = new[] { new { message } } }));
        }
    }

    ReadOnlyMemory<byte> Write(Request request, GraphQLOperationDefinition operation, object root)
    {
        var answer = new ArrayBufferWriter<byte>();
        using var json = new Utf8JsonWriter(answer, new() { Encoder = Json.Options.Encoder });
        json.WriteStartObject();
        json.WritePropertyName("data");
        new Projection(json, request.Variables).Write(root, operation.SelectionSet);
        json.WriteEndObject();
        json.Flush();
        return answer.WrittenMemory;
    }

    GraphQLDocument Parse(string query)
    {
        if (known.TryGetValue(query, out var document)) return document;
        if (known.Count >= MaxKnownQueries) known.Clear();
        document = Parser.Parse(query, new() { Ignore = IgnoreOptions.All, MaxDepth = 64 });
        foreach (var operation in document.Definitions.OfType<GraphQLOperationDefinition>()) Check(operation.SelectionSet);
        return known[query] = document;
    }

    /// <summary>
    /// Refuses what would make a short query's answer very long: the same field a thousand times under different names, or a field in a
    /// list under a name that fills a page.
    /// </summary>
    static void Check(GraphQLSelectionSet selection)
    {
        var fields = selection.Selections.OfType<GraphQLField>().ToArray();
        if (fields.GroupBy(field => field.Name.Value).FirstOrDefault(same => same.Count() > 1) is { } twice)
            throw new NotSupportedException($"The field '{twice.Key}' is requested twice.");
        if (Array.Exists(fields, field => field.Alias?.Name.Value.Length > MaxName))
            throw new NotSupportedException("The name for a field is too long.");
        foreach (var field in fields)
            if (field.SelectionSet != null) Check(field.SelectionSet);
    }

    static bool Asks(GraphQLSelectionSet? selection, string name, int depth) =>
        depth > 0 && selection != null && selection.Selections.OfType<GraphQLField>()
            .Any(field => field.Name == name || Asks(field.SelectionSet, name, depth - 1));

    sealed record Request(string? Query, JsonElement Variables);
}
