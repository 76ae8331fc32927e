using System.Globalization;
using System.Runtime.InteropServices;
using GinRummy.Server;

// The server alone, for several clients and for curl: dotnet run --project src/Server -- [port] [--settings FILE]
var settings = Array.IndexOf(args, "--settings") is >= 0 and var option ? args.ElementAtOrDefault(option + 1) : null;
await using var server = await LocalServer.Start(new()
{
    DataFolder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "GinRummy", "server"),
    Port = int.TryParse(args.FirstOrDefault(), CultureInfo.InvariantCulture, out var port) ? port : 5050,
    SettingsFile = settings,
    OpenBackstage = true,
    Requests = Console.WriteLine,
});
if (server.Backstage == null)
{
    Console.WriteLine($"A game already runs the server at {server.Address}.");
    return;
}
Console.WriteLine($"Listening at {server.Address}. Ctrl+C ends it.");

var end = new TaskCompletionSource();
using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, Stop);
using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Stop);
await end.Task;

void Stop(PosixSignalContext signal)
{
    signal.Cancel = true;
    end.TrySetResult();
}
