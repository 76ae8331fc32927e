using System.Runtime.InteropServices;
using GinRummy.Engine;
using GinRummy.Framework;
using GinRummy.Game;
using GinRummy.Server;

// Windows starts a program in a zip without the files around it, and some players copy it to the desktop alone. Nothing would open then.
if (OperatingSystem.IsWindows() && !Directory.Exists(Path.Combine(AppContext.BaseDirectory, "assets")))
    return MessageBox(0, "The game needs the other files of its folder.\n\nIf it came as a zip, unpack all of it first.", "Gin Rummy", 0);

// Two people can play each other on this machine if one of them has files elsewhere: dotnet run --project src/Desktop -- --files FOLDER
var files = ServerOptions.ValueOf("--files", args) is { } folder ? Path.GetFullPath(folder) : null;
// A link leads straight into the game: dotnet run --project src/Desktop -- "com.velloran.cardgame://?goto=shop&section=SHOP_GEMS"
var link = args.FirstOrDefault(text => text.Contains("://"));
var running = new RunningGame(files ?? Device.UsualFolder);
if (running.TryShow(link)) return 0;
// The first picture is made while the window opens, and everything else begins once it is shown.
GameStart.Rehearse();
Task<LocalServer>? server = null;
var exitCode = GameWindow.Run("Gin Rummy", Open, memory: Path.Combine(files ?? Device.UsualFolder, "window"), out var isInterrupted);
// Another game may begin while this one's server ends.
running.Dispose();
if (server is { IsCompletedSuccessfully: true })
{
    server.Result.IsInterrupted = isInterrupted;
    server.Result.DisposeAsync().AsTask().Wait();
}
return exitCode;

Stage Open(IWindow window)
{
    // Writes the log to app.log in the game's data folder, without details for debugging. The terminal shows only what has gone wrong.
    Log.SetFilter(".", LogLevel.Info, LogTarget.File);
    EngineConsole.Least = Severity.Warning;
    // Players may send their log to somebody, so it doesn't name their device.
    Log.AddWordFilter("[TOKEN]");
    if (files != null) Log.File.Path = Path.Combine(files, "app.log");
    return new Stage(window, rasters: GameStart.Rasters).Begin(() => new(Address(), () => server?.Result.Key), files, link, running);
}

async Task<string> Address()
{
    // If the server couldn't start, the player tries again, and may have fixed the cause.
    if (server is not { IsFaulted: false }) server = Task.Run(Start);
    return (await server).Address;
}

Task<LocalServer> Start() => LocalServer.Open(new()
{
    DataFolder = Path.Combine(new Device().DataFolder, "server"),
    // Other settings, to try things out: dotnet run --project src/Desktop -- --settings FILE
    SettingsFile = ServerOptions.ValueOf("--settings", args),
});

[DllImport("user32", CharSet = CharSet.Unicode)]
static extern int MessageBox(nint owner, string text, string title, uint kind);
