namespace GinRummy.Game;

sealed class MuteMusicAction : Action;

sealed class UnMuteMusicAction : Action;

/// <summary>No sounds but the music.</summary>
sealed class MuteSoundAction : Action;

sealed class UnMuteSoundAction : Action;

sealed class MutingReducer
    : IReducer<MuteMusicAction>, IReducer<UnMuteMusicAction>, IReducer<MuteSoundAction>, IReducer<UnMuteSoundAction>
{
    public AppState Reduce(AppState state, MuteMusicAction action) => state with { musicMuted = true };
    public AppState Reduce(AppState state, UnMuteMusicAction action) => state with { musicMuted = false };
    public AppState Reduce(AppState state, MuteSoundAction action) => state with { soundMuted = true };
    public AppState Reduce(AppState state, UnMuteSoundAction action) => state with { soundMuted = false };
}

partial struct AppState { public bool musicMuted, soundMuted; }

static class AudioInstaller
{
    public static void Map(DispatcherConfig app) => app
        .AddReducer<MuteMusicAction, MutingReducer>()
        .AddReducer<UnMuteMusicAction, MutingReducer>()
        .AddReducer<MuteSoundAction, MutingReducer>()
        .AddReducer<UnMuteSoundAction, MutingReducer>();
}
