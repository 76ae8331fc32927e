using System.Collections.Concurrent;
using R3;

namespace GinRummy.Framework.Tests;

/// <summary>
/// Several minutes in which requests get lost, sockets break, tokens are refused, and the server goes down and comes back.
/// </summary>
public sealed class StormTests : IDisposable
{
    const string Query = "{me {userId}}";
    const int Seconds = 180, Seed = 1;

    readonly string folder = Directory.CreateTempSubdirectory("gin-test").FullName;
    readonly ConcurrentQueue<string> log = new();

    public StormTests() => EngineConsole.Written += Note;

    public void Dispose()
    {
        EngineConsole.Written -= Note;
        Directory.Delete(folder, true);
    }

    void Note(ConsoleLine line) => log.Enqueue(line.Text);

    [Fact]
    public void Nothing_is_lost_repeated_or_left_over()
    {
        var random = new Random(Seed);
        using var client = new Client(options => options with { DataFolder = folder, Errors = _ => { } });
        var (pushes, received, calls) = (0, new List<int>(), new List<Task<IResponse>>());
        client.Ask(Query);
        var notifications = client.Get<INotificationService>();
        notifications.WhenNotificationReceived.Subscribe(notification => received.Add(notification.Id));
        client.PlayUntil(() => notifications.IsConnected.Value);

        client.Wire.Storm = random;
        // The server keeps notifications only for players who have connected since it started.
        for (var isKnown = true; client.Now < Seconds; client.Play(random.NextDouble() * 4))
        {
            isKnown |= notifications.IsConnected.Value;
            switch (random.Next(20))
            {
                case 0:
                    client.RestartServer(random.Next(5, 60));
                    isKnown = false;
                    break;
                case 1 or 2: client.Server.DropSockets(); break;
                case 3 or 4: client.Server.RefuseTokens(); break;
                case < 12: calls.Add(client.Send(Query)); break;
                case var _ when isKnown: client.Server.Push($"{++pushes}"); break;
            }
        }
        client.Wire.Storm = null;

        client.PlayUntil(() => received.Count >= pushes && calls.TrueForAll(call => call.IsCompleted), 300);
        client.Play(20).Ask(Query);
        Assert.Equal(Enumerable.Range(1, pushes), received.Order());
        // A call may fail in the end, but only with the exception that callers expect.
        Assert.All(calls, call => Assert.True(call.IsCompletedSuccessfully || call.Exception?.InnerException is ResponseException));
        Assert.Contains(calls, call => call.IsCompletedSuccessfully);

        const string Authorization = "Authorization: Bearer ";
        var headers =
            client.Wire.CallsOf("").SelectMany(call => call.Headers.Split('\n')).Where(header => header.StartsWith(Authorization));
        foreach (var secret in headers.Select(header => header[Authorization.Length..].Trim()).Distinct().Append(client.Storage.ClientId)
            .Append("?Auth"))
            Assert.DoesNotContain(log, line => line.Contains(secret));
        Assert.Contains(log, line => line.Contains("Refresh request: "));

        // After a restart, nothing of the old client is still running, and the new one hasn't been asked to do anything yet.
        client.Restart();
        client.Server.Push("unheard");
        client.Play(100);
        Assert.Empty(client.Wire.CallsOf(""));
        Assert.Equal(pushes, received.Count);
    }
}
