using System.Reflection;
using System.Runtime.InteropServices;
using GinRummy.Engine;
using GinRummy.Framework;
using GinRummy.Game;
using GinRummy.Server;

var words = args.ToList();
// A second player on this machine: dotnet run --project src/Desktop -- --player NAME. Their files lie among the first player's, so that
// whoever takes the game to another computer takes both.
var player = ServerOptions.Take("--player", words) is { } name ? Path.Combine(Device.UsualFolder, "players", name) : null;
var files = ServerOptions.Take("--files", words) is { } folder ? Path.GetFullPath(folder) : player;
// Other settings, to try things out: dotnet run --project src/Desktop -- --settings FILE
var settings = ServerOptions.Take("--settings", words);
// A link leads straight into the game: dotnet run --project src/Desktop -- "com.velloran.cardgame://?goto=shop&section=SHOP_GEMS"
var link = words.Find(word => word.Contains("://"));
// A Mac may add a number of its own when it starts a program, and a shortcut an empty link.
words.RemoveAll(word => word == "" || word.Contains("://") || word.StartsWith("-psn_"));
if (words.Count > 0) return Answer();

// Windows starts a program in a zip without the files around it, and some players copy it to the desktop alone. Nothing would open then.
if (OperatingSystem.IsWindows() && !Directory.Exists(Path.Combine(AppContext.BaseDirectory, "assets")))
    return MessageBox(0, "The game needs the other files of its folder.\n\nIf it came as a zip, unpack all of it first.", "Gin Rummy", 0);

var running = new RunningGame(files ?? Device.UsualFolder);
if (running.TryShow(link))
{
    EngineConsole.Info("The game is already open. To see what you have changed, close it first.");
    return 0;
}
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

// Tells the terminal what it has asked for, or what is wrong, and nothing is opened.
int Answer()
{
    // A published game has no terminal on Windows, but can use the one that it was started from.
    if (OperatingSystem.IsWindows()) AttachConsole(-1);
    if (words.Contains("--help"))
        Console.WriteLine("""
            GinRummy.Desktop [--player NAME] [--files FOLDER] [--settings FILE] [LINK]

              --player NAME      opens the game of another player on this computer, such as "anna"
              --files FOLDER     keeps the player's files there
              --settings FILE    changes prices, rewards and rules, as the files in assets/server/extra do
              LINK               opens a place in the game, such as "com.velloran.cardgame://?goto=shop"
            """);
    else if (words.Contains("--version"))
        Console.WriteLine($"Gin Rummy {Assembly.GetExecutingAssembly().GetName().Version!.ToString(3)}");
    else
    {
        Console.Error.WriteLine($"{words[0]} isn't an option, or lacks its value. See --help.");
        return 2;
    }
    return 0;
}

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
    SettingsFile = settings,
});

[DllImport("user32", CharSet = CharSet.Unicode)]
static extern int MessageBox(nint owner, string text, string title, uint kind);

[DllImport("kernel32")]
static extern int AttachConsole(int process);
