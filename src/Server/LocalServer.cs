using System.Net;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;

namespace GinRummy.Server;

/// <summary>
/// The game's server, on this machine and for this machine. Of several programs that share a data folder, the first runs it and
/// the others join; when the first one ends, another goes on at the same address.
/// </summary>
public sealed class LocalServer : IAsyncDisposable
{
    const long MaxRequest = 1024 * 1024;

    readonly ServerOptions options;
    readonly DataLock? dataLock;
    readonly CancellationTokenSource end = new();
    Task succession = Task.CompletedTask;
    World? world;
    WebApplication? app;

    LocalServer(ServerOptions options)
    {
        this.options = options;
        if (options.DataFolder != null) dataLock = new(options.DataFolder);
    }

    /// <summary>Such as "http://127.0.0.1:40123".</summary>
    public string Address { get; private set; } = "";

    /// <summary>None while the server runs in another program.</summary>
    public Backstage? Backstage { get; private set; }

    public static async Task<LocalServer> Start(ServerOptions options)
    {
        var server = new LocalServer(options);
        try
        {
            if (server.dataLock?.TryTake() != false) await server.Open(options.Port);
            else
            {
                server.Address = await server.dataLock.ReadAddress();
                server.succession = server.Succeed();
            }
            return server;
        }
        catch
        {
            await server.DisposeAsync();
            throw;
        }
    }

    async Task Open(int port)
    {
        var making = Task.Run(() => new World(options));
        var builder = WebApplication.CreateEmptyBuilder(new() { ContentRootPath = options.AssetFolder });
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel =>
        {
            kestrel.Listen(IPAddress.Loopback, port);
            kestrel.Limits.MaxRequestBodySize = MaxRequest;
            kestrel.AddServerHeader = false;
        });
        builder.Services.AddRoutingCore();
        builder.Services.AddSingleton<IHostLifetime, NoLifetime>();
        builder.Services.Configure<HostOptions>(host => host.ShutdownTimeout = TimeSpan.FromSeconds(2));
        app = builder.Build();
        world = await making;
        var backstage = new Backstage(world);
        Routes.Map(app, world, options.AssetFolder, options.OpenBackstage ? backstage : null);
        app.Lifetime.ApplicationStopping.Register(world.Faults.Heal);
        app.Lifetime.ApplicationStopping.Register(world.Connections.Close);
        await app.StartAsync();
        Address = app.Services.GetRequiredService<Microsoft.AspNetCore.Hosting.Server.IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First();
        Backstage = backstage;
        dataLock?.WriteAddress(Address);
    }

    /// <summary>Waits until the program that runs the server ends, and takes its place.</summary>
    async Task Succeed()
    {
        try
        {
            while (!dataLock!.TryTake()) await Task.Delay(250, end.Token);
            while (Backstage == null)
                try { await Open(new Uri(Address).Port); }
                catch (IOException) // Somebody has the port for a moment.
                {
                    await Close();
                    await Task.Delay(250, end.Token);
                }
        }
        catch (OperationCanceledException) { }
        catch (Exception error) { options.Errors($"The server could not be taken over: {error}"); }
    }

    async Task Close()
    {
        if (app != null)
        {
            await app.StopAsync();
            await app.DisposeAsync();
        }
        world?.Dispose();
        (app, world) = (null, null);
    }

    public async ValueTask DisposeAsync()
    {
        await end.CancelAsync();
        await succession;
        await Close();
        dataLock?.Dispose();
    }

    /// <summary>The program decides when it ends, not the server in it.</summary>
    sealed class NoLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancel) => Task.CompletedTask;
        public Task StopAsync(CancellationToken cancel) => Task.CompletedTask;
    }
}
