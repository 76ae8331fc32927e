using GinRummy.Engine;
using GinRummy.Framework;
using GinRummy.Game;
using GinRummy.Server;

// Players see in the terminal what matters, and find it again beside their game.
Log.SetFilter(".", LogLevel.Info, LogTarget.File);

// The server starts while the window opens.
var server = Start();
var exitCode = GameWindow.Run("Gin Rummy", window => new Stage(window).Begin(Address));
if (server.IsCompletedSuccessfully) await server.Result.DisposeAsync();
return exitCode;

static Task<LocalServer> Start() => Task.Run(() => LocalServer.Start(new() { DataFolder = Path.Combine(new Device().DataFolder, "server") }));

async Task<string> Address()
{
    // By now the player may have mended what was wrong.
    if (server.IsFaulted) server = Start();
    return (await server).Address;
}
