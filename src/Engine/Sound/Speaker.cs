using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>
/// The machine's sound device, open only while something is playing. It is opened and closed on other threads, since both take a while;
/// sounds begin as soon as it is open. Without a device they are not heard.
/// </summary>
sealed unsafe class Speaker
{
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    readonly Lock gate = new();
    readonly List<nint> waiting = [];
    SDL_AudioDeviceID device;
    Task opening = Task.CompletedTask;
    long failed;
    int playing;

    /// <summary>Whether there was no device, and enough time has passed to look for one again.</summary>
    public bool MayTryAgain
    {
        get { lock (gate) return opening.IsCompleted && failed != 0 && Stopwatch.GetElapsedTime(failed) > Patience; }
    }

    /// <param name="start">Where in the clip to begin, in seconds.</param>
    public nint Play(SoundClip clip, double start, float volume, bool loops)
    {
        lock (gate)
        {
            var format = clip.Format;
            var stream = SDL_CreateAudioStream(&format, &format);
            if (stream == null) return 0;
            playing++;
            SDL_SetAudioStreamGain(stream, volume);
            Continue((nint)stream, clip, start);
            // A loop is always queued one round ahead. Any other sound is flushed, or the stream would hold back its last samples.
            if (loops) Continue((nint)stream, clip);
            else SDL_FlushAudioStream(stream);
            if (device != 0) SDL_BindAudioStream(device, stream);
            else
            {
                waiting.Add((nint)stream);
                if (MayTryAgain || opening.IsCompleted && failed == 0) opening = Task.Run(Open);
            }
            return (nint)stream;
        }
    }

    void Open()
    {
        const SDL_InitFlags Audio = SDL_InitFlags.SDL_INIT_AUDIO;
        var isReady = SDL_WasInit(Audio) != 0 || SDL_InitSubSystem(Audio);
        var opened = isReady ? SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null) : 0;
        lock (gate)
        {
            device = opened;
            failed = opened == 0 ? Stopwatch.GetTimestamp() : 0;
            // Music that began without a device is heard as soon as there is one.
            if (opened == 0) return;
            foreach (var stream in waiting) SDL_BindAudioStream(opened, (SDL_AudioStream*)stream);
            waiting.Clear();
        }
    }

    /// <summary>Queues the clip after what the stream is already playing.</summary>
    public void Continue(nint stream, SoundClip clip, double start = 0)
    {
        var rest = clip.From(start);
        fixed (byte* samples = rest)
            if (stream != 0) SDL_PutAudioStreamDataNoCopy((SDL_AudioStream*)stream, (nint)samples, rest.Length, null, 0);
    }

    public void SetVolume(nint stream, float volume) => SDL_SetAudioStreamGain((SDL_AudioStream*)stream, volume);

    public void Stop(nint stream)
    {
        if (stream == 0) return;
        lock (gate)
        {
            waiting.Remove(stream);
            SDL_DestroyAudioStream((SDL_AudioStream*)stream);
            playing--;
        }
    }

    /// <summary>Closes the device until the next sound.</summary>
    public void Rest() => Task.Run(CloseIfSilent);

    /// <summary>
    /// Closes the device before the program ends. If the sound service doesn't answer for a moment, the device is left alone. Otherwise the
    /// window would stay open until the system gives up.
    /// </summary>
    public void Close() => opening.ContinueWith(_ => CloseIfSilent(), TaskScheduler.Default).Wait(TimeSpan.FromSeconds(1));

    void CloseIfSilent()
    {
        SDL_AudioDeviceID silent;
        lock (gate)
        {
            if (playing > 0) return;
            (silent, device) = (device, 0);
        }
        // Not within the lock: if the sound service hangs, this never ends, and the next sound would wait for it with the whole game.
        if (silent != 0) SDL_CloseAudioDevice(silent);
        lock (gate)
        {
            // A sound may have begun in the meantime, and the library would drop it with all its streams.
            if (playing > 0 || device != 0 || !opening.IsCompleted) return;
            // The next sound looks for a device again, however short it is.
            if (MayTryAgain) failed = 0;
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        }
    }
}
