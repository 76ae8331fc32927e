using System.Collections;

namespace GinRummy.Engine;

/// <summary>
/// All sounds that are playing. Time passes for a sound whether or not it can be heard: once unmuted, music continues where it would have
/// been.
/// </summary>
public sealed class Sounds
{
    readonly Stage stage;
    Speaker? speaker;
    readonly List<Voice> voices = [];
    Routine? watch, rest;

    internal Sounds(Stage stage, Speaker? speaker)
    {
        (this.stage, this.speaker) = (stage, speaker);
        Master = new Mixer(stage, null);
        (Effects, Music) = (Master.Add(), Master.Add());
    }

    public Mixer Master { get; }

    /// <summary>The group of all sounds for which no other is named.</summary>
    public Mixer Effects { get; }

    /// <summary>The group of all music, which is silent while nobody can see the window.</summary>
    public Mixer Music { get; }

    /// <summary>How the names of those sounds begin that are a little different each time: no card falls twice in the same way.</summary>
    public string[] Varied { get; set; } = [];

    /// <summary>How many sounds there are now, muted ones too.</summary>
    public int Count => voices.Count;

    /// <summary>Screens use <see cref="Sounding.PlaySound"/>, which knows whether the player is still there.</summary>
    internal void Play(string name, float volume = 1)
    {
        if (Find(name) is { } clip) Play(clip, Effects, volume, loops: false);
    }

    /// <summary>A sound from the assets folder. If it is missing or damaged, the game goes on without it.</summary>
    internal SoundClip? Find(string name)
    {
        try { return SoundClip.Get(name); }
        catch (Exception error) when (error is FileNotFoundException or InvalidDataException)
        {
            stage.Complain(error.Message);
            return null;
        }
    }

    internal Voice Play(SoundClip clip, Mixer mixer, float volume, bool loops)
    {
        var speed = Array.Exists(Varied, clip.Name.StartsWith) ? 0.92f + 0.16f * Random.Shared.NextSingle() : 1;
        var voice = new Voice(clip, mixer, speed, volume, loops) { Ends = stage.RealTime + clip.Seconds / speed };
        voices.Add(voice);
        Refresh(voice);
        // The new sound may end before the one that the watch is waiting for, so the watch starts again.
        watch?.Stop();
        watch = stage.Routines.Start(Watch());
        return voice;
    }

    /// <summary>
    /// Goes on with what another stage is playing, on the same device. Of its loops only the loudest music is kept, until a
    /// <see cref="SoundSource"/> takes it over.
    /// </summary>
    internal void GoOn(Sounds former)
    {
        var music = former.voices.Where(voice => voice.Loops && voice.Mixer != former.Effects).MaxBy(voice => voice.Mixer.Volume);
        foreach (var loop in former.voices.Where(voice => voice.Loops && voice != music).ToArray()) former.Stop(loop);
        foreach (var voice in former.voices) voice.Ends -= former.stage.RealTime;
        voices.AddRange(former.voices);
        former.voices.Clear();
        // The sounds stay with the speaker that plays them.
        (speaker, former.speaker) = (former.speaker, null);
        watch = stage.Routines.Start(Watch());
    }

    /// <summary>The loop with this clip that is playing, if there is one.</summary>
    internal Voice? FindLoop(string clip) => voices.Find(voice => voice.Loops && voice.Clip.Name == clip);

    /// <summary>Ends all sounds before the program ends.</summary>
    internal void Silence()
    {
        speaker?.Close();
        voices.Clear();
    }

    internal bool IsPlaying(Voice voice) => voices.Contains(voice);

    internal void Stop(Voice voice)
    {
        if (voices.Remove(voice)) Hush(voice);
    }

    /// <inheritdoc cref="Speaker.Removed"/>
    internal void DeviceRemoved(uint device) => speaker?.Removed(device);

    internal void Refresh()
    {
        foreach (var voice in voices) Refresh(voice);
    }

    void Refresh(Voice voice)
    {
        var volume = voice.Volume * voice.Mixer.Volume;
        if (volume == 0) Hush(voice);
        else if (voice.Stream != 0) speaker?.SetVolume(voice.Stream, volume);
        else voice.Stream = speaker?.Play(voice, voice.Clip.Seconds - (voice.Ends - stage.RealTime) * voice.Speed, volume) ?? 0;
    }

    /// <summary>Stops playing a sound that can't be heard. After a while of silence, the device is closed.</summary>
    void Hush(Voice voice)
    {
        if (voice.Stream == 0) return;
        speaker?.Stop(voice.Stream);
        voice.Stream = 0;
        rest?.Stop();
        rest = stage.Routines.Start(Rest());
    }

    IEnumerator Rest()
    {
        yield return Wait.RealSeconds(3);
        speaker?.Rest();
    }

    /// <summary>Removes sounds that are over, and queues the next round of loops.</summary>
    IEnumerator Watch()
    {
        while (voices.Count > 0)
        {
            yield return Wait.RealSeconds((float)Math.Max(0.01, voices.Min(voice => voice.Ends) - stage.RealTime));
            foreach (var voice in voices.Where(voice => voice.Ends <= stage.RealTime).ToArray())
            {
                if (voice.Loops)
                {
                    // Loops are queued one round ahead, so that the music doesn't break off when the game is busy.
                    voice.Ends += voice.Clip.Seconds;
                    speaker?.Continue(voice.Stream, voice.Clip);
                }
                else if (speaker?.IsLate(voice.Stream) == true) voice.Ends = stage.RealTime + 0.05;
                else Stop(voice);
            }
        }
    }
}

public static class Sounding
{
    /// <summary>
    /// Plays a sound from the assets folder once, unless the player has left the object's scene: what would have followed there isn't heard
    /// on the next one.
    /// </summary>
    public static void PlaySound(this IPlaced it, string name, float volume = 1)
    {
        if (!it.Object.Scene.IsLeft) it.Object.Stage.Sounds.Play(name, volume);
    }
}

/// <summary>One sound, from its beginning to its end.</summary>
sealed class Voice(SoundClip clip, Mixer mixer, float speed, float volume, bool loops)
{
    public SoundClip Clip { get; } = clip;
    public Mixer Mixer { get; set; } = mixer;
    public float Speed { get; } = speed;
    public float Volume { get; } = volume;
    public bool Loops { get; } = loops;
    public double Ends { get; set; }

    /// <summary>0 while nobody can hear it.</summary>
    public nint Stream { get; set; }
}
