namespace GinRummy.Game;

sealed record MuteMusicAction : Action;

sealed record UnMuteMusicAction : Action;

/// <summary>Turns off all sounds except the music.</summary>
sealed record MuteSoundAction : Action;

sealed record UnMuteSoundAction : Action;

/// <summary>
/// Whether music and sounds are on. The keys say "muted" because the values are already stored under these names in players' files.
/// </summary>
static class AudioSettings
{
    public static readonly Setting<bool> Music = new("musicMuted", true), Sound = new("soundMuted", true);
}

sealed class MutingReducer
    : IReducer<AppStartedAction>, IReducer<MuteMusicAction>, IReducer<UnMuteMusicAction>, IReducer<MuteSoundAction>,
        IReducer<UnMuteSoundAction>
{
    public AppState Reduce(AppState state, AppStartedAction action) =>
        state with { musicMuted = !action.remembered.Get(AudioSettings.Music), soundMuted = !action.remembered.Get(AudioSettings.Sound) };

    public AppState Reduce(AppState state, MuteMusicAction action) => state with { musicMuted = true };
    public AppState Reduce(AppState state, UnMuteMusicAction action) => state with { musicMuted = false };
    public AppState Reduce(AppState state, MuteSoundAction action) => state with { soundMuted = true };
    public AppState Reduce(AppState state, UnMuteSoundAction action) => state with { soundMuted = false };
}

partial struct AppState { public bool musicMuted, soundMuted; }

/// <summary>Turns music and sounds off and on, and remembers the choice for the next start.</summary>
sealed class MutingCommand(AudioManager audio, ILocalStorage storage)
    : ICommand<AppStartedAction>, ICommand<MuteMusicAction>, ICommand<UnMuteMusicAction>, ICommand<MuteSoundAction>,
        ICommand<UnMuteSoundAction>
{
    public void Execute(AppState state, AppStartedAction action) => audio.Init(state.musicMuted, state.soundMuted);

    public void Execute(AppState state, MuteMusicAction action)
    {
        audio.MuteMusic();
        storage.Set(AudioSettings.Music, false);
    }

    public void Execute(AppState state, UnMuteMusicAction action)
    {
        audio.UnMuteMusic();
        storage.Set(AudioSettings.Music, true);
    }

    public void Execute(AppState state, MuteSoundAction action)
    {
        audio.MuteSound();
        storage.Set(AudioSettings.Sound, false);
    }

    public void Execute(AppState state, UnMuteSoundAction action)
    {
        audio.UnMuteSound();
        storage.Set(AudioSettings.Sound, true);
    }
}
