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
        bindings.Map(app => app
            .AddCommand<NewRunTimeConfigAction, StartupDebugCommand>()
            .AddReducer<UserDataReadyAction, DebugReducer>());
        bindings.Map<BootScene>(boot => boot
            .AddCommand<UserDataReadyAction, SkipIntroductionsCommand>()
            .AddCommand<SceneReadyAction, AddBootDebugOptionsCommand>()
            .Add<DebugTriggeredAction, SkipIntroductionsLaterReducer, SkipIntroductionsCommand>()
            .AddCommand<DebugTriggeredAction, DebugPlayerCommand>()
            .AddCommand<DebugTriggeredAction, DebugAdvertsCommand>()
            .AddCommand<DebugTriggeredAction, DebugGameCommand>());
    }
}

partial class SceneNames
{
    public const string Debug = "TestScene";
}
