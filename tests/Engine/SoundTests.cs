using static SDL.SDL3;

namespace GinRummy.Engine.Tests;

// Not beside the tests of the window: the library ends all sound with it.
[Collection("Devices")]
public class SoundTests
{
    readonly TestStage test = new();

    [Fact]
    public void Sounds_last_as_long_as_their_clip_with_or_without_a_device()
    {
        var source = test.Canvas.Add<SoundSource>("Bell").With("reward");
        source.Play();
        test.Play(1);
        source.Play();
        Assert.Equal(1, test.Stage.Sounds.Count);
        test.Play(1.3);
        Assert.True(source.IsPlaying);
        test.Play(0.2);
        Assert.Equal(0, test.Stage.Sounds.Count);

        source.Loops = true;
        source.Play();
        test.Play(20);
        Assert.True(source.IsPlaying);
        source.Object.Active = false;
        Assert.Equal(0, test.Stage.Sounds.Count);
    }

    [Fact]
    public void Groups_fade_by_name_and_are_silent_below_a_muted_one()
    {
        var music = test.Stage.Sounds.Master.Add();
        var table = music.Add();
        table.Fade("VolumeDown", 0);
        music.Fade("Mute", 0.5f);
        test.Play(0.25);
        Assert.InRange(music.Volume, 0.4f, 0.6f);
        test.Play(0.3);
        Assert.Equal(0, table.Volume);
        music.Fade("UnMute", 0);
        Assert.Equal(0.35f, table.Volume);
        Assert.Throws<KeyNotFoundException>(() => music.Fade("Loud", 1));
    }

    [Fact]
    public void The_device_is_open_only_while_something_can_be_heard()
    {
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy"u8);
        var speaker = new Speaker();
        var sounds = new Sounds(test.Stage, speaker);
        sounds.Play(SoundClip.Get("music-menu"), sounds.Master, volume: 1, loops: true);
        AssertOpen(true);
        Fade("Mute");
        AssertOpen(false);
        Fade("UnMute");
        AssertOpen(true);
        // There is no other device to go on with, until the system's sound service has come back.
        sounds.DeviceRemoved(Device());
        AssertOpen(false);
        AssertOpen(true);
        sounds.Silence();
        AssertOpen(false);

        void Fade(string snapshot)
        {
            sounds.Master.Fade(snapshot, 0);
            sounds.Refresh();
            test.Play(3.1);
        }

        // It is opened on another thread.
        void AssertOpen(bool expected) => Assert.True(SpinWait.SpinUntil(() => speaker.IsOpen == expected, TimeSpan.FromSeconds(10)));

        static unsafe uint Device()
        {
            using var all = SDL_GetAudioPlaybackDevices()!;
            return (uint)all[0];
        }
    }

    [Fact]
    public void A_sound_that_has_to_wait_for_the_device_is_heard_to_its_end()
    {
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy"u8);
        var sounds = new Sounds(test.Stage, new Speaker());
        sounds.Play("reward");
        // The device plays at its own pace, and has only just begun.
        test.Play(1.5);
        Assert.Equal(1, sounds.Count);
        Assert.True(SpinWait.SpinUntil(IsOver, TimeSpan.FromSeconds(10)));
        sounds.Silence();

        bool IsOver()
        {
            test.Play(0.1);
            return sounds.Count == 0;
        }
    }

    [Fact]
    public void A_button_works_even_if_its_sound_is_missing()
    {
        var clicks = 0;
        test.Canvas.Add<Button>("Play").OnClick(() => test.Stage.Sounds.Play("no such sound")).OnClick(() => clicks++);
        test.Stage.IsStrict = false;
        test.Tap("Play");
        Assert.Equal(1, clicks);
    }

    [Fact]
    public void A_short_sound_ends_while_music_plays_on()
    {
        test.Canvas.Add<SoundSource>("Music").With("music-menu").Play();
        test.Frame().Stage.Sounds.Play("tap");
        test.Play(2);
        Assert.Equal(1, test.Stage.Sounds.Count);
    }
}
