namespace GinRummy.Framework;

/// <summary>
/// All that speaks with the servers. The game binds the settings: <see cref="BackendConfig"/>, <see cref="AuthenticationConfig"/> and
/// <see cref="NetworkStatusConfig"/>. They are read when sign-in and network status are first asked for, so nothing may ask before they are known.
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
        bindings.Single<ServerTimeService>();
    }
}
