using System.Text.Json;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Takes what clients report of themselves. Only the latest events are kept, for tests to look at.</summary>
sealed class Tracking(World world)
{
    const int Kept = 1000;

    readonly Queue<JsonElement> events = new();

    public JsonElement[] Events
    {
        get { lock (events) return [.. events]; }
    }

    public Task AnswerSignedIn(HttpContext context) =>
        world.Identify(context) == null ? context.Answer(StatusCodes.Status401Unauthorized) : Answer(context);

    public async Task Answer(HttpContext context)
    {
        var body = await JsonSerializer.DeserializeAsync<JsonElement>(context.Request.Body, Json.Options, context.RequestAborted);
        var all = body.ValueKind == JsonValueKind.Array ? [.. body.EnumerateArray()] : new[] { body };
        lock (events)
            foreach (var item in all)
            {
                events.Enqueue(item);
                if (events.Count > Kept) events.Dequeue();
            }
        context.Note(string.Join(' ', all.Select(NameOf)));
    }

    static string NameOf(JsonElement item) =>
        item.ValueKind == JsonValueKind.Object && item.TryGetProperty("event_name", out var name) ? name.GetRawText().Trim('"') : "?";
}
