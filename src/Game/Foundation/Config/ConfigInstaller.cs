namespace GinRummy.Game;

/// <summary>The settings that the game reads before anything else.</summary>
static class ConfigInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<RunTimeConfigService>();
        bindings.Single(_ => DeviceConfig.Read());
        bindings.Single(_ => VLBuildConfig.Read());
    }
}
