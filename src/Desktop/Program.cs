using GinRummy.Engine;
using GinRummy.Framework;
using GinRummy.Game;
using GinRummy.Server;

// Writes the log to the terminal and to app.log in the game's data folder, without details for debugging.
Log.SetFilter(".", LogLevel.Info, LogTarget.File);

// Other settings for the server, to try things out: dotnet run --project src/Desktop -- --settings FILE
var settings = ServerOptions.SettingsFileIn(args);

// A link leads straight into the game: dotnet run --project src/Desktop -- "com.velloran.cardgame://?goto=shop&section=SHOP_GEMS"
var link = args.FirstOrDefault(text => text.Contains("://"));

// The first picture and the server are made while the window opens.
var rasters = GameStart.Rehearse();
var server = Start();
var exitCode = GameWindow.Run("Gin Rummy", window => new Stage(window, rasters: rasters).Begin(Address, link: link));
if (server.IsCompletedSuccessfully) await server.Result.DisposeAsync();
return exitCode;

Task<LocalServer> Start() =>
    Task.Run(() => LocalServer.Open(new() { DataFolder = Path.Combine(new Device().DataFolder, "server"), SettingsFile = settings }));

async Task<string> Address()
{
    // The server couldn't start. The player tries again, and may have mended the reason.
    if (server.IsFaulted) server = Start();
    return (await server).Address;
}
