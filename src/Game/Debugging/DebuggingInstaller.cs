namespace GinRummy.Game;

/// <summary>The testers' tools. Builds for players don't include them.</summary>
static class DebuggingInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<TestStateStorage>();
        bindings.Single<TestLinks>();
        bindings.Single<LogConsole>();
        bindings.Screen<DebugScene>(SceneNames.Debug);
        bindings.Map(app => app.AddCommand<NewRunTimeConfigAction, StartupDebugCommand>());
    }
}

partial class SceneNames
{
    public const string Debug = "TestScene";
}
