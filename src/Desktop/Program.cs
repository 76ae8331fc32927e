using GinRummy.Engine;
using GinRummy.Game;
using GinRummy.Server;

// The server starts while the window opens.
var server = Task.Run(() => LocalServer.Start(new() { DataFolder = Path.Combine(new Device().DataFolder, "server") }));
var exitCode = GameWindow.Run("Gin Rummy", window => new Stage(window).Begin(Address()));
if (server.IsCompletedSuccessfully) await server.Result.DisposeAsync();
return exitCode;

async Task<string> Address() => (await server).Address;
