namespace GinRummy.Game;

/// <summary>
/// The connections to the servers. Their addresses are known once the game has chosen its world, and are read when they are first needed.
/// </summary>
static class NetworkInstaller
{
    /// <summary>The server's path for GraphQL requests in the player's name.</summary>
    public const string GraphQl = "social/rest/gin/graphql";

    /// <summary>Whether the player is a tester, whom the server doesn't count as a player.</summary>
    static readonly Setting<bool> IsTestAccount = new("isTestAccount");

    public static void Install(Bindings bindings)
    {
        CommunicationInstaller.Install(bindings);
        bindings.Single<NetworkStatusServiceAdapter>();
        bindings.Single<AuthenticationServiceAdapter>();
        bindings.Single<NotificationServiceAdapter>();
        bindings.Single<ServerTimeAdapter>();
        bindings.Single<NetworkQualityService>();
        bindings.Single<CheckSessionService>();
        bindings.Single<OfflineOverlay>();
        bindings.Single(game => new BackendConfig(Server(game), GraphQl, GraphQl + "/public"));
        bindings.Single(game => new AuthenticationConfig(
            "social/rest/gin/auth/v1", game.Resolve<ClientId>().Value, game.Resolve<ILocalStorage>().Get(IsTestAccount),
            ServerKey: () => game.Resolve<OwnServer>().KeyFor(game.Resolve<BackendConfig>().BaseUrl)));
        bindings.Single(game =>
        {
            var settings = game.Resolve<RunTimeConfigService>();
            var probe = settings.CurrentConfig.probeUrl;
            // Without a page the game stays offline, and the log says that there is a fault.
            return new NetworkStatusConfig(new(probe == "" ? "" : settings.PageAt(probe))
            {
                Method = HttpMethod.Get,
                // It says nothing about the player, and only the status of its answer counts.
                MayBeUnencrypted = true,
                Headers = new Dictionary<string, string> { ["Accept-Encoding"] = "", ["Accept"] = "" },
                Timeout = TimeSpan.FromSeconds(15),
                MaxRetries = 0,
            }, 204);
        });
        bindings.Single(game => new NotificationConfig(
            $"ws{Server(game)["http".Length..]}social/ws/gin/v2/notification/{game.Resolve<Device>().Id}?Authorization=Bearer%20{{tokenData}}",
            MessageExpirationTime: TimeSpan.FromSeconds(10)));
        bindings.Instance(new TrackingConfig(
            main: new(
                bufferTime: 10_000, minPingTime: 3000, batchSize: 20, storageLimit: 200, suspendInGamePlay: false,
                url: "social/rest/gin/tracking/messages", eventSizeLimit: 0),
            dev: new(
                bufferTime: 10_000, minPingTime: 1000, batchSize: 20, storageLimit: 50, suspendInGamePlay: true,
                url: "social/rest/gin/tracking/messages", eventSizeLimit: 0),
            anonymous: new(
                bufferTime: 100, minPingTime: 0, batchSize: 20, storageLimit: 10, suspendInGamePlay: true,
                url: "social/rest/gin/tracking/anonymousMessages", eventSizeLimit: 0)));
        bindings.Map(Map);
    }

    public static void Map(DispatcherConfig app) => app
        .Add<OnlineAction, OnlineReducer, ApplyNetworkStatusCommand>()
        .Add<OfflineAction, OnlineReducer, ApplyNetworkStatusCommand>()
        .AddCommand<RequestNetworkStatusAction, ApplyNetworkStatusCommand>()
        .AddCommand<NewUserIdAction, NewUserIdCommand>()
        .AddCommand<AppStartedAction, ConnectCommand>()
        .AddCommand<UserDataReadyAction, SetNetworkThresholdsCommand>();

    static string Server(Container game) => game.Resolve<RunTimeConfigService>().CurrentConfig.Server + "/";
}

/// <summary>Connects the services that need the server's address.</summary>
sealed class ConnectCommand(
    NetworkStatusServiceAdapter network, AuthenticationServiceAdapter authentication, NotificationServiceAdapter notifications,
    ServerTimeAdapter serverTime)
    : ICommand<AppStartedAction>
{
    public void Execute(AppState state, AppStartedAction action)
    {
        network.Start();
        authentication.Start();
        notifications.Start();
        serverTime.Start();
    }
}

partial class LocaleDataKeys { public const string Online = "online", UserId = "userId"; }
