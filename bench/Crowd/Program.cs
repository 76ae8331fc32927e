using System.Diagnostics;
using System.Net.Http.Headers;
using System.Net.Http.Json;
using System.Net.WebSockets;
using System.Text.Json.Nodes;
using GinRummy.CardRoom;

// What the local server costs: how long it takes to start, and how busy it is with 200 players who each make a request every second.
const int Players = 200, WarmUp = 10, Seconds = 10;

var data = Directory.CreateTempSubdirectory("gin-crowd").FullName;
var start = Stopwatch.GetTimestamp();
using var server = await ServerProcess.Start(data);
Console.WriteLine($"first answer      {Stopwatch.GetElapsedTime(start).TotalMilliseconds:0} ms after the process was started");

using var http = new HttpClient { BaseAddress = new($"http://127.0.0.1:{server.Port}") };
var sockets = new List<ClientWebSocket>();
var tokens = new List<string>();
for (var i = 0; i < Players; i++)
{
    var answer = await http.PostAsJsonAsync("/social/rest/gin/auth/v1", new { deviceId = $"crowd-{i}" });
    var token = (string)JsonNode.Parse(await answer.Content.ReadAsStringAsync())!["token"]!["accessToken"]!;
    tokens.Add(token);
    var socket = new ClientWebSocket();
    await socket.ConnectAsync(
        new($"ws://127.0.0.1:{server.Port}/social/ws/gin/v2/notification/{i}?Authorization=Bearer%20{token}"), default);
    sockets.Add(socket);
}

using var end = new CancellationTokenSource();
var asked = 0;
var playing = Task.WhenAll(tokens.Select(Play));
await Task.Delay(TimeSpan.FromSeconds(WarmUp));
var before = (server.Busy, Asked: asked);
await Task.Delay(TimeSpan.FromSeconds(Seconds));
Console.WriteLine(
    $"{Players} players       {(server.Busy - before.Busy).TotalSeconds / Seconds:0.0 %} of one core, {(asked - before.Asked) / Seconds} queries a second, {server.Megabytes} MB");
end.Cancel();
await playing;

start = Stopwatch.GetTimestamp();
var exitCode = await server.Stop();
Console.WriteLine(
    $"stopped           {Stopwatch.GetElapsedTime(start).TotalMilliseconds:0} ms after it was told to, with {Players} sockets open, exit code {exitCode}");
Directory.Delete(data, true);

async Task Play(string token)
{
    try
    {
        await Task.Delay(Random.Shared.Next(1000), end.Token);
        while (true)
        {
            using var request = new HttpRequestMessage(HttpMethod.Post, "/social/rest/gin/graphql")
            {
                Content = JsonContent.Create(new { query = "{me {inbox {type messageId creationDate attributes {name value }}}}" })
            };
            request.Headers.Authorization = new AuthenticationHeaderValue("Bearer", token);
            (await http.SendAsync(request)).EnsureSuccessStatusCode();
            Interlocked.Increment(ref asked);
            await Task.Delay(1000, end.Token);
        }
    }
    catch (OperationCanceledException) { }
}
