namespace GinRummy.Game;

static class AudioInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<AudioManager>();
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .Add<AppStartedAction, MutingReducer, MutingCommand>()
        .Add<MuteMusicAction, MutingReducer, MutingCommand>()
        .Add<UnMuteMusicAction, MutingReducer, MutingCommand>()
        .Add<MuteSoundAction, MutingReducer, MutingCommand>()
        .Add<UnMuteSoundAction, MutingReducer, MutingCommand>()
        .AddCommand<EnterBackgroundAction, SilenceInBackgroundCommand>()
        .AddCommand<EnterForegroundAction, SilenceInBackgroundCommand>();
}
