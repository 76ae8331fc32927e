namespace GinRummy.Engine;

/// <summary>Plays one sound. Playing it again starts it from the beginning.</summary>
public sealed class SoundSource : Component
{
    Voice? voice;

    public SoundClip? Clip { get; set; }

    /// <summary>The group that it is faded with; effects by default.</summary>
    public Mixer? Mixer { get; set; }

    public bool Loops { get; set; }
    public bool IsPlaying => voice != null && Stage.Sounds.IsPlaying(voice);

    public SoundSource With(string clip)
    {
        Clip = Stage.Sounds.Find(clip);
        return this;
    }

    public void Play()
    {
        Stop();
        if (IsRunning && Clip != null) voice = Stage.Sounds.Play(Clip, Mixer ?? Stage.Sounds.Effects, volume: 1, Loops);
    }

    /// <summary>Takes over a loop that the former stage was playing. False if it wasn't.</summary>
    public bool GoOn(string clip)
    {
        if (Stage.Sounds.FindLoop(clip) is not { } playing) return false;
        (voice, Clip, playing.Mixer) = (playing, playing.Clip, Mixer ?? Stage.Sounds.Effects);
        return true;
    }

    public void Stop()
    {
        if (voice != null) Stage.Sounds.Stop(voice);
        voice = null;
    }

    /// <summary>Short sounds play to their end when their object goes away: the tap that closes a popup is still heard.</summary>
    protected override void OnDisabled()
    {
        if (Loops) Stop();
    }
}
