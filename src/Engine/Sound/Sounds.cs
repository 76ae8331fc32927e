using System.Collections;

namespace GinRummy.Engine;

/// <summary>All that sounds. Time passes for a sound whether or not there is a device to hear it on.</summary>
public sealed class Sounds
{
    readonly Stage stage;
    readonly Speaker? speaker;
    readonly List<Voice> voices = [];
    Routine? watch;

    internal Sounds(Stage stage, Speaker? speaker)
    {
        (this.stage, this.speaker) = (stage, speaker);
        Master = new Mixer(stage, null);
        Effects = Master.Add();
    }

    public Mixer Master { get; }

    /// <summary>Where sounds go for which no other group is named.</summary>
    public Mixer Effects { get; }

    /// <summary>How many sounds can be heard now.</summary>
    public int Count => voices.Count;

    /// <summary>Plays a sound of the assets folder once.</summary>
    public void Play(string name, float volume = 1) => Play(SoundClip.Get(name), Effects, volume, loops: false);

    internal Voice Play(SoundClip clip, Mixer mixer, float volume, bool loops)
    {
        var voice = new Voice(clip, mixer, volume, loops) { Ends = stage.RealTime + clip.Seconds };
        voice.Stream = speaker?.Play(clip, volume * mixer.Volume, loops) ?? 0;
        voices.Add(voice);
        // The new sound may be over before the one that the watch waits for, so the watch begins anew.
        watch?.Stop();
        watch = stage.Routines.Start(Watch());
        return voice;
    }

    /// <summary>Ends everything at once, before the program does.</summary>
    internal void Silence()
    {
        foreach (var voice in voices) speaker?.Stop(voice.Stream);
        voices.Clear();
        speaker?.Close();
    }

    internal bool IsPlaying(Voice voice) => voices.Contains(voice);

    internal void Stop(Voice voice)
    {
        if (voices.Remove(voice)) speaker?.Stop(voice.Stream);
    }

    internal void Refresh()
    {
        foreach (var voice in voices) speaker?.SetVolume(voice.Stream, voice.Volume * voice.Mixer.Volume);
    }

    /// <summary>Ends sounds that are over, gives loops their next round, and closes the device after a while of silence.</summary>
    IEnumerator Watch()
    {
        while (voices.Count > 0)
        {
            yield return Wait.RealSeconds((float)Math.Max(0.01, voices.Min(voice => voice.Ends) - stage.RealTime));
            foreach (var voice in voices.Where(voice => voice.Ends <= stage.RealTime).ToArray())
            {
                if (voice.Loops)
                {
                    // One round ahead, so that a busy moment does not tear the music.
                    voice.Ends += voice.Clip.Seconds;
                    speaker?.Continue(voice.Stream, voice.Clip);
                }
                else Stop(voice);
            }
            if (voices.Count == 0) yield return Wait.RealSeconds(3);
        }
        speaker?.Close();
    }
}

/// <summary>One sound while it can be heard.</summary>
sealed class Voice(SoundClip clip, Mixer mixer, float volume, bool loops)
{
    public SoundClip Clip { get; } = clip;
    public Mixer Mixer { get; } = mixer;
    public float Volume { get; } = volume;
    public bool Loops { get; } = loops;
    public double Ends { get; set; }
    public nint Stream { get; set; }
}
