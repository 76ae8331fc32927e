namespace GinRummy.Framework;

/// <summary>
/// Everything that talks to the servers. The game binds the settings: <see cref="BackendConfig"/>, <see cref="AuthenticationConfig"/>, <see
/// cref="NetworkStatusConfig"/>, <see cref="NotificationConfig"/> and <see cref="TrackingConfig"/>. They are read when a service is first
/// asked for, so nothing may ask before they are known.
/// </summary>
public static class CommunicationInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<AuthenticationService>().Lazy();
        bindings.Single<TokenRequests>();
        bindings.Single<BackendService>();
        bindings.Single<GraphQlService>();
        bindings.Single<NetworkStatusService>().Lazy();
        bindings.Single<NetworkTester>();
        bindings.Single<NotificationService>().Lazy();
        bindings.Single<ServerTimeService>();
        bindings.Single<SocketFactory>();
        bindings.Single<TrackingService>();
        bindings.Single<TrackingServices>();
        bindings.Single<TrackingCategoryMain>().Lazy();
        bindings.Single<TrackingCategoryDev>().Lazy();
        bindings.Single<TrackingCategoryAnonymous>().Lazy();
        // Replaces FsmLogger, which only writes to the log.
        bindings.Transient<TrackingFsmLogger>();
        bindings.Transient<IAtmosphereWebSocket>(game => new AtmosphereWebSocket(game.Resolve<SocketFactory>(), game.Resolve<Stage>()));
    }
}
