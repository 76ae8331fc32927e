namespace GinRummy.Game;

/// <summary>Plays the music, one piece at a time, and silences music and sounds for players who want it quiet.</summary>
sealed class AudioManager
{
    /// <summary>Low enough for the cards to be heard over the music.</summary>
    public const float MusicVolume = 0.35f;

    const string Mute = "Mute", UnMute = "UnMute", VolumeDown = "VolumeDown", VolumeUp = "VolumeUp";

    readonly Stage stage;
    readonly Mixer sfxMaster, musicMaster, appMusic, gameMusic;
    readonly SoundSource menuMusic, gameMusicShort, gameMusicLong;
    readonly SoundSource[] sources;
    SoundSource? currentlyPlaying;

    public AudioManager(Stage stage)
    {
        this.stage = stage;
        stage.Sounds.Varied = ["card", "chip"];
        sfxMaster = stage.Sounds.Effects;
        musicMaster = stage.Sounds.Music.Add();
        musicMaster.Snapshots[UnMute] = MusicVolume;
        (appMusic, gameMusic) = (musicMaster.Add(), musicMaster.Add());
        var place = stage.Ground.Add("Music");
        menuMusic = Add("music-menu", appMusic);
        gameMusicShort = Add("music-table-short", gameMusic);
        gameMusicLong = Add("music-table", gameMusic);
        sources = [menuMusic, gameMusicShort, gameMusicLong];

        SoundSource Add(string name, Mixer mixer) => place.Add(name).Attach(new SoundSource { Mixer = mixer, Loops = true });
    }

    public void Init(bool musicMuted, bool soundMuted)
    {
        stage.Sounds.Master.Fade(stage.IsMinimised ? Mute : UnMute, 0);
        appMusic.Fade(Mute, 0);
        gameMusic.Fade(Mute, 0);
        musicMaster.Fade(musicMuted ? Mute : UnMute, 0);
        sfxMaster.Fade(soundMuted ? Mute : UnMute, 0);
        // When another player signs in, their game begins in the middle of a piece.
        currentlyPlaying ??= Array.Find(sources, source => source.GoOn(source.Object.Name));
        currentlyPlaying?.Mixer!.Fade(UnMute, 0);
    }

    public void MuteSound() => sfxMaster.Fade(Mute, 0);
    public void UnMuteSound() => sfxMaster.Fade(UnMute, 0);
    public void MuteMusic() => musicMaster.Fade(Mute, 0.5f);
    public void UnMuteMusic() => musicMaster.Fade(UnMute, 0.5f);

    /// <summary>A minimised game is silent.</summary>
    public void SetInBackground(bool isInBackground) => stage.Sounds.Master.Fade(isInBackground ? Mute : UnMute, 0.3f);

    public void GameMusicVolumeDown(float fadeTime) => gameMusic.Fade(VolumeDown, fadeTime);
    public void GameMusicVolumeUp(float fadeTime) => gameMusic.Fade(VolumeUp, fadeTime);

    public void PlayMenuMusic() => Play(menuMusic, appMusic, gameMusic).Forget();
    public void PlayGameMusicShort() => Play(gameMusicShort, gameMusic, appMusic).Forget();
    public void PlayGameMusicLong() => Play(gameMusicLong, gameMusic, appMusic).Forget();

    /// <summary>
    /// One kind of music ends before the other begins, because they differ in key and tempo. The last request wins, even if an earlier one
    /// is still being carried out.
    /// </summary>
    async Task Play(SoundSource source, Mixer mixer, Mixer other)
    {
        const float EndTime = 1, FadeTime = 2;
        if (currentlyPlaying == source) return;
        currentlyPlaying = source;
        other.Fade(Mute, EndTime);
        await stage.Delay(EndTime);
        source.Clip ??= await SoundClip.Load(source.Object.Name);
        if (currentlyPlaying != source) return;
        // Several pieces share a mixer, so the previous one would be heard together with the new one.
        foreach (var piece in sources)
            if (piece != source && piece.Mixer == mixer) piece.Stop();
        if (!source.IsPlaying) source.Play();
        mixer.Fade(UnMute, FadeTime);
        await stage.Delay(FadeTime);
        foreach (var piece in sources)
            if (piece != currentlyPlaying) piece.Stop();
    }
}

sealed class SilenceInBackgroundCommand(AudioManager audio) : ICommand<EnterBackgroundAction>, ICommand<EnterForegroundAction>
{
    public void Execute(AppState state, EnterBackgroundAction action) => audio.SetInBackground(true);
    public void Execute(AppState state, EnterForegroundAction action) => audio.SetInBackground(false);
}
