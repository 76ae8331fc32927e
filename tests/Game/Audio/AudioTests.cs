namespace GinRummy.Game.Tests;

public sealed class AudioTests : IDisposable
{
    static readonly string[] Tunes = ["music-menu", "music-table", "music-table-short"];

    readonly TestStage test = new();
    readonly AudioManager audio;
    readonly SynchronizationContext? before = SynchronizationContext.Current;

    public AudioTests()
    {
        SynchronizationContext.SetSynchronizationContext(test.Stage.Context);
        audio = new(test.Stage);
        // Load the music in advance, so that no test has to wait for it.
        foreach (var name in Tunes) SoundClip.Get(name);
        audio.Init(musicMuted: false, soundMuted: false);
    }

    public void Dispose()
    {
        test.Dispose();
        SynchronizationContext.SetSynchronizationContext(before);
    }

    SoundSource Music(string name) => test.Find(name).Get<SoundSource>()!;

    /// <summary>The sounds that can be heard, and their volumes.</summary>
    (string, float)[] Heard() =>
        [.. from name in Tunes where Music(name).IsPlaying select (name, Music(name).Mixer!.Volume)];

    [Fact]
    public void One_piece_of_music_follows_another()
    {
        audio.PlayMenuMusic();
        test.Play(4);
        Assert.Equal([("music-menu", AudioManager.MusicVolume)], Heard());
        audio.PlayGameMusicLong();
        test.Play(4);
        Assert.Equal([("music-table", AudioManager.MusicVolume)], Heard());
        audio.PlayGameMusicShort();
        test.Play(1.1);
        Assert.Equal([("music-table-short", AudioManager.MusicVolume)], Heard());
        // The player leaves the table again before its music is heard.
        audio.PlayMenuMusic();
        test.Play(3);
        audio.PlayGameMusicLong();
        test.Play(0.5);
        audio.PlayMenuMusic();
        test.Play(4);
        Assert.Equal([("music-menu", AudioManager.MusicVolume)], Heard());
    }

    [Fact]
    public void Music_goes_on_in_the_middle_when_another_game_begins()
    {
        audio.PlayMenuMusic();
        test.Play(4);
        test.Stage.Window.Replace(test.Stage.Next);
        test.Frame();
        SynchronizationContext.SetSynchronizationContext(test.Stage.Context);
        Assert.Equal(1, test.Stage.Sounds.Count);
        var next = new AudioManager(test.Stage);
        next.Init(musicMuted: false, soundMuted: false);
        next.PlayMenuMusic();
        Assert.Equal([("music-menu", AudioManager.MusicVolume)], Heard());
        next.PlayGameMusicLong();
        test.Play(4);
        Assert.Equal([("music-table", AudioManager.MusicVolume)], Heard());
        Assert.Equal(1, test.Stage.Sounds.Count);
    }

    [Fact]
    public void Players_who_turn_the_music_off_still_hear_the_cards()
    {
        audio.Init(musicMuted: true, soundMuted: false);
        audio.PlayMenuMusic();
        test.Play(3);
        Assert.Equal([("music-menu", 0f)], Heard());
        Assert.Equal(1, test.Stage.Sounds.Effects.Volume);
        audio.UnMuteMusic();
        audio.MuteSound();
        test.Play(0.6);
        Assert.Equal([("music-menu", AudioManager.MusicVolume)], Heard());
        Assert.Equal(0, test.Stage.Sounds.Effects.Volume);
    }

    [Fact]
    public void Players_who_read_something_else_hear_the_cards_but_no_music()
    {
        audio.PlayMenuMusic();
        test.Play(4);
        ((IWindowContent)test.Stage).Seen(false);
        test.Play(0.4);
        Assert.Equal([("music-menu", 0f)], Heard());
        Assert.Equal(1, test.Stage.Sounds.Effects.Volume);
    }
}
