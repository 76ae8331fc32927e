using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;
using Microsoft.Data.Sqlite;

namespace GinRummy.Server;

/// <summary>
/// What all requests share. Whoever looks at players or changes them does it in a <see cref="Turn"/>, one after the other, so that
/// no feature has to think of threads.
/// </summary>
sealed partial class World : IDisposable
{
    readonly Lock turn = new();

    public World(ServerOptions options)
    {
        Time = options.Time;
        TokenLifetime = options.TokenLifetime;
        Journal = new(options.Requests, options.Errors);
        var folder = Path.Combine(options.AssetFolder, "server");
        Settings = Json.Read<Settings>(Path.Combine(folder, "settings.json"));
        Configuration = Json.Read<JsonObject>(Path.Combine(folder, "configuration.json"));
        Catalogue = Catalogue.Read(Path.Combine(folder, "items.json"));
        Players = new(options.DataFolder);
        Tokens = new(Players.Secret);
        Connections = new(this);
        Messages = new(this);
        Tracking = new(this);
    }

    public TimeProvider Time { get; }
    public TimeSpan TokenLifetime { get; }
    public Journal Journal { get; }
    public Settings Settings { get; }

    /// <summary>What the client is told about itself: its layout, texts, prices and time limits.</summary>
    public JsonObject Configuration { get; }

    public Catalogue Catalogue { get; }
    public Players Players { get; }
    public Tokens Tokens { get; }
    public Messages Messages { get; }
    public Tracking Tracking { get; }
    public Faults Faults { get; } = new();
    public Connections Connections { get; }

    public long Now => Time.GetUtcNow().ToUnixTimeSeconds();

    public void Turn(Action act) => Turn(() => { act(); return true; });

    /// <summary>Runs while nobody else does. The players that changed are saved at the end.</summary>
    public T Turn<T>(Func<T> act)
    {
        lock (turn)
        {
            try { return act(); }
            finally { Save(); }
        }
    }

    /// <summary>When that fails, as on a full disk, they play on, and are saved at the end of a later turn.</summary>
    void Save()
    {
        try { Players.Save(); }
        catch (SqliteException error) { Journal.Error($"Players can't be saved: {error.Message}"); }
    }

    /// <summary>The player whose token comes with the request, if it is a good one.</summary>
    public Player? Identify(HttpRequest request) =>
        request.Headers.Authorization.ToString().Split(' ') is ["Bearer", var token] ? Identify(token) : null;

    public Player? Identify(string token) =>
        Tokens.Read(token, Now) is { } id ? Turn(() => Players.Find(id)) : null;

    public void Dispose()
    {
        lock (turn)
        {
            Save();
            Players.Dispose();
        }
    }
}
