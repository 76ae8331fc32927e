using System.Runtime.CompilerServices;
using System.Text.Json;

namespace GinRummy.Game;

/// <summary>What the backend answers to a question.</summary>
sealed record GraphQlReply<T>
{
    public T? data;
    public List<GraphQlError> errors = [];
}

sealed record GraphQlError(string? message = null);

static class Requests
{
    /// <summary>Asks a question of the player and takes the part of the answer that matters. Whatever goes wrong is logged here.</summary>
    /// <exception cref="ResponseException">There was no answer, or that part is missing.</exception>
    public static async Task<T> Ask<TData, T>(this IGraphQlService backend, GraphQlRequest request, Func<TData, T?> part,
        CancellationToken cancellation = default, [CallerMemberName] string name = "") where T : class
    {
        string answer;
        try
        {
            answer = (await backend.MakePrivateRequest(request, cancellation)).Data;
        }
        catch (ResponseException error)
        {
            error.Log(name + ": Response ERROR, error: {0}");
            throw;
        }
        return Read(answer, part, name);
    }

    /// <summary>Takes the part of an answer that matters.</summary>
    /// <exception cref="ResponseException">It is missing.</exception>
    public static T Read<TData, T>(string answer, Func<TData, T?> part, string name) where T : class
    {
        try
        {
            if (Json.Read<GraphQlReply<TData>>(answer) is { data: { } data } && part(data) is { } found)
            {
                Log.Trace($"{name}: response: {answer}");
                return found;
            }
            Log.Error($"{name}: Response SUCCESS: Could not parse response data: {answer}");
        }
        catch (JsonException error)
        {
            Log.Error($"{name}: Response parsing error {error}");
        }
        throw new ResponseException("Could not parse response data", 200, answer);
    }
}
