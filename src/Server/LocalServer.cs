using System.Net;
using System.Security.Cryptography;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;

namespace GinRummy.Server;

/// <summary>
/// The game's server, which runs on this machine and serves only this machine. If several programs share a data folder, the first runs the
/// server and the others join it; when the first one ends, another takes over.
/// </summary>
public sealed class LocalServer : IAsyncDisposable
{
    /// <summary>
    /// The game's longest calls, which report what it has tracked, have a fifth of this. Strangers may send less:
    /// see <see cref="Routes.Post"/>.
    /// </summary>
    const int MaxRequest = 128 * 1024;

    /// <summary>What a connection may send before anybody reads it.</summary>
    const int MaxUnread = 32 * 1024;

    static readonly TimeSpan Patience = TimeSpan.FromSeconds(10);

    readonly ServerOptions options;
    readonly DataLock? dataLock;
    readonly CancellationTokenSource end = new();
    Task succession = Task.CompletedTask, beginning = Task.CompletedTask;
    Relay? relay;
    World? world;
    WebApplication? app;

    LocalServer(ServerOptions options)
    {
        this.options = options;
        if (options.DataFolder != null) dataLock = new(options.DataFolder);
    }

    /// <summary>Such as "http://127.0.0.1:40123". It leads to the server for as long as this program runs, whoever runs the server.</summary>
    public string Address { get; private set; } = "";

    /// <summary>
    /// Lies in the data folder, where no other user of this machine can read it. Whoever signs in for the first time sends it as
    /// "X-Server-Key". Null: the server has no folder, or is just starting.
    /// </summary>
    public string? Key => dataLock?.Server?.Key;

    /// <summary>Null while the server runs in another program.</summary>
    public Backstage? Backstage { get; private set; }

    /// <summary>
    /// The system ends the program, so nobody has left their match by that. The next start gives the fees back, as after a power cut.
    /// </summary>
    public bool IsInterrupted { get; set; }

    public static async Task<LocalServer> Start(ServerOptions options)
    {
        var server = await Open(options);
        await server.beginning;
        return server;
    }

    /// <summary>
    /// Like <see cref="Start"/>, but returns a moment earlier: the server accepts calls, and answers them once it has done what became due
    /// while it was off.
    /// </summary>
    public static async Task<LocalServer> Open(ServerOptions options)
    {
        var server = new LocalServer(options);
        try
        {
            await server.OpenOrJoin();
            return server;
        }
        catch
        {
            await server.DisposeAsync();
            throw;
        }
    }

    /// <summary>
    /// Opens the server, or joins the program that runs it. A program that is using the data but has no address is just starting or ending,
    /// so this waits and tries again.
    /// </summary>
    async Task OpenOrJoin()
    {
        for (var deadline = DateTime.UtcNow + Patience; !await TryOpen(options.Port); await Task.Delay(20))
        {
            if (dataLock!.Server != null)
            {
                relay = new(dataLock, options.MostConnections);
                Address = relay.Address;
                succession = Succeed();
                return;
            }
            if (DateTime.UtcNow > deadline) throw new TimeoutException("Another program is using the players' data.");
        }
    }

    /// <summary>Waits until the program that runs the server has ended, then takes its place.</summary>
    async Task Succeed()
    {
        var told = "";
        while (!end.IsCancellationRequested)
            try
            {
                await Task.Delay(250, end.Token);
                if (await TryOpen(port: 0)) return;
            }
            catch (OperationCanceledException) { }
            catch (Exception error)
            {
                if (error.Message != told) new ServerLog(null, options.Errors).Error($"The server can't be taken over: {error}");
                told = error.Message;
                // A full disk may have room again later, but a player who is lost has to be told at a start.
                if (error is InvalidDataException) return;
            }
    }

    /// <summary>False if another program is using the data.</summary>
    async Task<bool> TryOpen(int port)
    {
        if (dataLock?.TryTake() == false) return false;
        try
        {
            await Open(port);
            return true;
        }
        catch
        {
            await Close();
            throw;
        }
    }

    async Task Open(int port)
    {
        var making = Task.Run(() => new World(options));
        var builder = WebApplication.CreateEmptyBuilder(new() { ContentRootPath = options.AssetFolder });
        var limit = new ConnectionLimit(options.MostConnections);
        builder.Services.AddSingleton<IConnectionListenerFactory>(limit);
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            kestrel.Listen(IPAddress.Loopback, port, endpoint => endpoint.Use(next => line => limit.Serve(line, next)));
            kestrel.Limits.MaxRequestBodySize = MaxRequest;
            kestrel.Limits.MaxRequestBufferSize = MaxUnread;
            kestrel.AddServerHeader = false;
        });
        builder.Services.AddRoutingCore();
        builder.Services.AddSingleton<IHostLifetime, NoLifetime>();
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = TimeSpan.FromSeconds(2));
        app = builder.Build();
        var key = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32));
        app.Use(next => context => context.Request.Path.StartsWithSegments(Relay.Proof, out var question)
            ? context.Answer(Relay.Sign(key, context.Connection.LocalPort, question)) : next(context));
        world = await making;
        // What became due while the server was off is done while it opens. Calls that come in the meantime wait.
        beginning = Task.Run(world.Begin);
        _ = beginning.ContinueWith(_ => world.Rehearse(), TaskScheduler.Default);
        app.Use(next => async context =>
        {
            await beginning;
            await next(context);
        });
        var backstage = new Backstage(world);
        // Whoever may use the backstage could do more there than a guest can.
        Routes.Map(app, world, options.AssetFolder, options.OpenBackstage ? backstage : null,
            guestKey: dataLock == null || options.OpenBackstage ? null : key);
        app.Lifetime.ApplicationStopping.Register(world.Faults.Heal);
        app.Lifetime.ApplicationStopping.Register(world.Connections.Close);
        await app.StartAsync();
        var address = app.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First();
        if (relay == null) Address = address;
        Backstage = backstage;
        if (dataLock != null) dataLock.Server = (address, key);
    }

    async Task Close()
    {
        await Task.WhenAny(beginning);
        if (app != null)
        {
            await app.StopAsync();
            await app.DisposeAsync();
        }
        world?.Dispose();
        (app, world) = (null, null);
        dataLock?.Dispose();
    }

    public async ValueTask DisposeAsync()
    {
        await end.CancelAsync();
        await succession;
        if (world != null) await world.CardRoom.Close(IsInterrupted);
        if (relay != null) await relay.DisposeAsync();
        await Close();
    }

    /// <summary>The program decides when it ends, not the server in it.</summary>
    sealed class NoLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancel) => Task.CompletedTask;
        public Task StopAsync(CancellationToken cancel) => Task.CompletedTask;
    }
}
