using System.Globalization;
using System.Runtime.InteropServices;
using GinRummy.Server;

// The server alone, for several games and for curl: dotnet run --project src/Server -- [port] [--settings FILE]
var words = args.ToList();
var settings = ServerOptions.Take("--settings", words);
LocalServer server;
try
{
    server = await LocalServer.Start(new()
    {
        DataFolder =
            Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create),
                "GinRummy", "server"),
        Port = int.TryParse(words.FirstOrDefault(), CultureInfo.InvariantCulture, out var port) ? port : 5050,
        SettingsFile = settings,
        OpenBackstage = true,
        Requests = Console.WriteLine,
    });
}
catch (Exception error) when (error is IOException or UnauthorizedAccessException or InvalidDataException or TimeoutException)
{
    Console.Error.WriteLine($"The server can't start. {error.Message}");
    return 1;
}
await using var running = server;
if (server.Backstage == null)
{
    Console.WriteLine("The server already runs in another program, such as a game that is open.");
    return 0;
}
Console.WriteLine($"Listening at {server.Address}. Ctrl+C ends it.");

var end = new TaskCompletionSource();
using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, Stop);
using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Stop);
await end.Task;
return 0;

void Stop(PosixSignalContext signal)
{
    signal.Cancel = true;
    end.TrySetResult();
}
