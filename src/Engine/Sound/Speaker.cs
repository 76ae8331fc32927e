using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>
/// The machine's sound device, open only while something sounds. It is opened on another thread, since some systems take their time;
/// sounds begin as soon as it is there. Without a device they are not heard.
/// </summary>
sealed unsafe class Speaker
{
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    readonly Lock gate = new();
    readonly List<nint> waiting = [];
    SDL_AudioDeviceID device;
    Task opening = Task.CompletedTask;
    long failed;

    public nint Play(SoundClip clip, float volume, bool loops)
    {
        var format = clip.Format;
        var stream = SDL_CreateAudioStream(&format, &format);
        if (stream == null) return 0;
        SDL_SetAudioStreamGain(stream, volume);
        Continue((nint)stream, clip);
        // A loop is always one round ahead. Any other sound is flushed, or the stream would keep its last samples.
        if (loops) Continue((nint)stream, clip);
        else SDL_FlushAudioStream(stream);
        lock (gate)
        {
            if (device != 0) SDL_BindAudioStream(device, stream);
            else
            {
                waiting.Add((nint)stream);
                if (opening.IsCompleted && (failed == 0 || Stopwatch.GetElapsedTime(failed) > Patience)) opening = Task.Run(Open);
            }
        }
        return (nint)stream;
    }

    void Open()
    {
        var opened = SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO) ? SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null) : 0;
        lock (gate)
        {
            device = opened;
            failed = opened == 0 ? Stopwatch.GetTimestamp() : 0;
            if (opened != 0)
                foreach (var stream in waiting) SDL_BindAudioStream(opened, (SDL_AudioStream*)stream);
            waiting.Clear();
        }
    }

    /// <summary>Has the clip follow what the stream already plays.</summary>
    public void Continue(nint stream, SoundClip clip)
    {
        fixed (byte* samples = clip.Samples)
            if (stream != 0) SDL_PutAudioStreamDataNoCopy((SDL_AudioStream*)stream, (nint)samples, clip.Samples.Length, null, 0);
    }

    public void SetVolume(nint stream, float volume)
    {
        if (stream != 0) SDL_SetAudioStreamGain((SDL_AudioStream*)stream, volume);
    }

    public void Stop(nint stream)
    {
        lock (gate) waiting.Remove(stream);
        if (stream != 0) SDL_DestroyAudioStream((SDL_AudioStream*)stream);
    }

    /// <summary>A device that can't be opened in a moment is left alone, or the window would stay until the system gives up.</summary>
    public void Close()
    {
        if (!opening.Wait(TimeSpan.FromSeconds(1)) || device == 0) return;
        SDL_CloseAudioDevice(device);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        device = 0;
    }
}
