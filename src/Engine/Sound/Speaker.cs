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
                if (opening.IsCompleted && (failed == 0 || Stopwatch.GetElapsedTime(failed) > Patience)) opening = Task.Run(Open);
            }
            return (nint)stream;
        }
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
    /// Closes the device before the program ends. If it is still being opened after a moment, it is left alone. Otherwise the window would
    /// stay open until the system gives up.
    /// </summary>
    public void Close()
    {
        if (opening.Wait(TimeSpan.FromSeconds(1))) CloseIfSilent();
    }

    void CloseIfSilent()
    {
        // A sound that begins in the meantime has to wait, or the library would drop it with all its streams.
        lock (gate)
        {
            if (playing > 0 || device == 0) return;
            SDL_CloseAudioDevice(device);
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            device = 0;
        }
    }
}
