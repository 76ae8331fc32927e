using GinRummy.Engine;
using GinRummy.Framework;
using GinRummy.Game;
using GinRummy.Server;

// Players see in the terminal what matters, and find it again beside their game.
Log.SetFilter(".", LogLevel.Info, LogTarget.File);

// Other settings for the server, to try things out: dotnet run --project src/Desktop -- --settings FILE
var settings = ServerOptions.SettingsFileIn(args);

// A link leads straight into the game: dotnet run --project src/Desktop -- "com.velloran.cardgame://?goto=shop&section=SHOP_GEMS"
var link = args.FirstOrDefault(text => text.Contains("://"));

// The server starts while the window opens.
var server = Start();
GameStart.Rehearse();
var exitCode = GameWindow.Run("Gin Rummy", window => new Stage(window).Begin(Address, link: link));
if (server.IsCompletedSuccessfully) await server.Result.DisposeAsync();
return exitCode;

Task<LocalServer> Start() => Task.Run(() => LocalServer.Open(new() { DataFolder = Path.Combine(new Device().DataFolder, "server"), SettingsFile = settings }));

async Task<string> Address()
{
    // By now the player may have mended what was wrong.
    if (server.IsFaulted) server = Start();
    return (await server).Address;
}
