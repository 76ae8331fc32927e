using System.Text.Json;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Takes the events that clients report. The latest are kept for tests to look at, if the backstage is open.</summary>
sealed class Tracking(World world, bool isKept)
{
    const int MaxKept = 1024 * 1024;

    /// <summary>As they came: one event, or several.</summary>
    readonly Queue<byte[]> reports = new();

    int size;

    public JsonElement[] Events
    {
        get { lock (reports) return [.. reports.SelectMany(report => EventsOf(JsonElement.Parse(report)))]; }
    }

    public Task AnswerSignedIn(HttpContext context) =>
        world.Identify(context) == null ? context.Answer(StatusCodes.Status401Unauthorized) : Answer(context);

    public async Task Answer(HttpContext context)
    {
        using var report = await JsonDocument.ParseAsync(context.Request.Body, default, context.RequestAborted);
        context.Note(string.Join(' ', EventsOf(report.RootElement).Select(NameOf)));
        if (isKept) Keep(JsonSerializer.SerializeToUtf8Bytes(report.RootElement));
    }

    void Keep(byte[] report)
    {
        lock (reports)
        {
            reports.Enqueue(report);
            for (size += report.Length; size > MaxKept; size -= reports.Dequeue().Length) ;
        }
    }

    static IEnumerable<JsonElement> EventsOf(JsonElement report) =>
        report.ValueKind == JsonValueKind.Array ? report.EnumerateArray() : [report];

    static string NameOf(JsonElement item) =>
        item.ValueKind == JsonValueKind.Object && item.TryGetProperty("event_name", out var name) ? name.GetRawText().Trim('"') : "?";
}
