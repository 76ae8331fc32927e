namespace GinRummy.Framework;

public static class FrameworkInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<LifeCycleHost>().Eager();
        bindings.Single(game => new DateTimeProvider(game.Resolve<Stage>().Time));
        bindings.Single(game => new ClientVersionService(game.Resolve<Device>().AppVersion));
        bindings.Single(game => new WebRequests(time: game.Resolve<Stage>().Time));
        bindings.Transient<FrequencyFuse>();
        bindings.Transient<FsmLogger>();
    }
}
