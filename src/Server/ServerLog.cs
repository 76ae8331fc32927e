using System.Diagnostics;
using System.Text.Json;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Gives the developer a line for every request, and reports what went wrong. It never throws.</summary>
sealed class ServerLog(Action<string>? requests, Action<string> errors)
{
    public void Error(string text) => Write(errors, text);

    public async Task Follow(HttpContext context, RequestDelegate next)
    {
        var start = Stopwatch.GetTimestamp();
        try { await next(context); }
        catch (Exception error) when (error is OperationCanceledException or ConnectionResetException) { }
        catch (BadHttpRequestException error) { Fail(context, error.StatusCode); }
        catch (JsonException) { Fail(context, StatusCodes.Status400BadRequest); }
        catch (Exception error)
        {
            Error(error.ToString());
            Fail(context, StatusCodes.Status500InternalServerError);
        }
        if (requests == null) return;
        // The last part of a socket's address is a device id.
        var path = context.Request.Path.ToUriComponent();
        if (path.StartsWith(Routes.Notifications, StringComparison.OrdinalIgnoreCase)) path = Routes.Notifications;
        var time = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        Write(requests,
            $"{DateTime.Now:HH:mm:ss} {context.Response.StatusCode} {time,6:0.0} ms  {context.Request.Method,-4} {path}{Answers.NoteOf(context)}");
    }

    static void Write(Action<string> output, string text)
    {
        try { output(text); }
        // The disk that the terminal's output goes to may be full, or the output closed. Whoever plays doesn't mind.
        catch (Exception error) when (error is IOException or UnauthorizedAccessException) { }
    }

    static void Fail(HttpContext context, int status)
    {
        if (context.Response.HasStarted) context.Abort();
        else context.Response.StatusCode = status;
    }
}
