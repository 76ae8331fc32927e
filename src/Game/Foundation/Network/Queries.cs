using System.Runtime.CompilerServices;
using System.Text.Json;

namespace GinRummy.Game;

/// <summary>The backend's answer to a query.</summary>
sealed record GraphQlReply<T>
{
    public T? data;
    public List<GraphQlError> errors = [];
}

sealed record GraphQlError(string? message = null);

/// <summary>
/// The one way to get data from the server. If something changes while an answer is on its way, the answer may be older than the change, so
/// the question is asked again.
/// </summary>
sealed class Queries(Lazy<IGraphQlService> backend, Mutations mutations, IEventStreamDispatcher events)
{
    /// <summary>If something keeps changing all the time, the last answer has to do.</summary>
    const int MostTries = 5;

    /// <summary>Counts the answers. One that arrived while a change was on its way may already include the change.</summary>
    public int Answered { get; private set; }

    /// <summary>Asks a question in the player's name and takes the part of the answer that matters. Errors are logged here.</summary>
    /// <exception cref="ResponseException">There was no answer, or that part is missing.</exception>
    public async Task<T> Ask<TData, T>(GraphQlRequest request, Func<TData, T?> part,
        CancellationToken cancellation = default, [CallerMemberName] string name = "") where T : class
    {
        try
        {
            return Read(await AskFresh(async () => (await backend.Value.MakePrivateRequest(request, cancellation)).Data), part, name);
        }
        catch (ResponseException error)
        {
            error.Log(name + ": Response ERROR, error: {0}");
            events.Enqueue(new OutOfStepAction());
            throw;
        }
    }

    /// <summary>Asks for the state after a change, and repeats the question until the server answers.</summary>
    /// <exception cref="ResponseException">The server has refused to answer.</exception>
    public async Task<T> Insist<TData, T>(GraphQlRequest request, Func<TData, T?> part, [CallerMemberName] string name = "")
        where T : class =>
        Read(await AskFresh(() => mutations.Insist(new(NetworkInstaller.GraphQl) { body = request.Write() }, name)), part, name);

    /// <summary>Repeats a question until nothing has changed between question and answer.</summary>
    public async Task<T> AskFresh<T>(Func<Task<T>> question)
    {
        for (var tries = 1; ; tries++)
        {
            var known = mutations.Heard;
            var answer = await question();
            if (known != mutations.Heard && tries < MostTries) continue;
            Answered++;
            return answer;
        }
    }

    /// <summary>Takes the part of an answer that matters.</summary>
    /// <exception cref="ResponseException">That part is missing.</exception>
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
