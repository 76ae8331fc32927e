using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

static class Answers
{
    static readonly object NoteKey = new();

    public static Task Answer(this HttpContext context, int status)
    {
        context.Response.StatusCode = status;
        return Task.CompletedTask;
    }

    public static async Task Answer(this HttpContext context, ReadOnlyMemory<byte> json)
    {
        context.Response.ContentType = "application/json; charset=utf-8";
        context.Response.ContentLength = json.Length;
        await context.Response.Body.WriteAsync(json, context.RequestAborted);
    }

    /// <summary>Adds to the request's line in the log. Tokens and device ids don't belong there.</summary>
    public static void Note(this HttpContext context, string note) => context.Items[NoteKey] = $"{context.Items[NoteKey]}  {note}";

    public static string NoteOf(HttpContext context) => context.Items[NoteKey] as string ?? "";
}
