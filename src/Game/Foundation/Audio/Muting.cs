namespace GinRummy.Game;

sealed record MuteMusicAction : Action;

sealed record UnMuteMusicAction : Action;

/// <summary>No sounds but the music.</summary>
sealed record MuteSoundAction : Action;

sealed record UnMuteSoundAction : Action;

sealed class MutingReducer
    : IReducer<MuteMusicAction>, IReducer<UnMuteMusicAction>, IReducer<MuteSoundAction>, IReducer<UnMuteSoundAction>
{
    public AppState Reduce(AppState state, MuteMusicAction action) => state with { musicMuted = true };
    public AppState Reduce(AppState state, UnMuteMusicAction action) => state with { musicMuted = false };
    public AppState Reduce(AppState state, MuteSoundAction action) => state with { soundMuted = true };
    public AppState Reduce(AppState state, UnMuteSoundAction action) => state with { soundMuted = false };
}

partial struct AppState { public bool musicMuted, soundMuted; }

/// <summary>Does it, and remembers it for the next start.</summary>
sealed class MutingCommand(AudioManager audio, ILocalStorage storage)
    : ICommand<MuteMusicAction>, ICommand<UnMuteMusicAction>, ICommand<MuteSoundAction>, ICommand<UnMuteSoundAction>
{
    public void Execute(AppState state, MuteMusicAction action)
    {
        audio.MuteMusic();
        storage.SetMusicMuted(true);
    }

    public void Execute(AppState state, UnMuteMusicAction action)
    {
        audio.UnMuteMusic();
        storage.SetMusicMuted(false);
    }

    public void Execute(AppState state, MuteSoundAction action)
    {
        audio.MuteSound();
        storage.SetSoundMuted(true);
    }

    public void Execute(AppState state, UnMuteSoundAction action)
    {
        audio.UnMuteSound();
        storage.SetSoundMuted(false);
    }
}
