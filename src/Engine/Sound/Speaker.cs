using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>
/// The machine's sound device, open only while something is playing. Sounds begin as soon as it is open; without a device they are not
/// heard.
/// </summary>
/// <remarks>
/// The game never waits for the device: whatever does is a step on another thread, and one follows the other. Streams stay with an open
/// device even when they are silent. If one were taken away just when another device takes over, the library would leave the old device
/// locked, and the window would wait for it for ever.
/// </remarks>
sealed unsafe class Speaker
{
    const SDL_InitFlags Audio = SDL_InitFlags.SDL_INIT_AUDIO;

    /// <summary>More sounds at once than anybody could tell apart.</summary>
    const int Most = 24;

    static readonly TimeSpan Patience = TimeSpan.FromSeconds(30), OpeningTime = TimeSpan.FromSeconds(2);

    readonly nint[] streams = new nint[Most];
    readonly Stack<nint> free = new(Most);
    Task steps = Task.CompletedTask;
    volatile SDL_AudioDeviceID device;
    long wanted, failed;

    public bool IsOpen => device != 0;

    bool IsSilent => free.Count == Most;

    /// <summary>Begins a sound, or goes on with it some seconds into its clip. Returns its stream, or 0 if there are too many.</summary>
    public nint Play(Voice voice, double start, float volume)
    {
        var format = voice.Clip.Format;
        if (streams[0] == 0) MakeStreams(format);
        if (!free.TryPop(out var next)) return 0;
        var stream = (SDL_AudioStream*)next;
        SDL_SetAudioStreamFormat(stream, &format, null);
        SDL_SetAudioStreamFrequencyRatio(stream, voice.Speed);
        SDL_SetAudioStreamGain(stream, volume);
        Continue(next, voice.Clip, start);
        // A loop is always queued one round ahead. Any other sound is flushed, or the stream would hold back its last samples.
        if (voice.Loops) Continue(next, voice.Clip);
        else SDL_FlushAudioStream(stream);
        return next;
    }

    void MakeStreams(SDL_AudioSpec format)
    {
        for (var i = 0; i < Most; i++)
        {
            var stream = SDL_CreateAudioStream(&format, &format);
            // They outlive the library's part for sound, which begins anew when the device is lost.
            SDL_SetBooleanProperty(SDL_GetAudioStreamProperties(stream), SDL_PROP_AUDIOSTREAM_AUTO_CLEANUP_BOOLEAN, false);
            free.Push(streams[i] = (nint)stream);
        }
    }

    /// <summary>Queues the clip after what the stream is already playing.</summary>
    public void Continue(nint stream, SoundClip clip, double start = 0)
    {
        if (stream == 0) return;
        var rest = clip.From(start);
        fixed (byte* samples = rest) SDL_PutAudioStreamDataNoCopy((SDL_AudioStream*)stream, (nint)samples, rest.Length, null, 0);
        if (!IsOpen) wanted = Stopwatch.GetTimestamp();
        Then(Open);
    }

    /// <summary>Whether a sound isn't over yet although its time is, because it had to wait for the device.</summary>
    public bool IsLate(nint stream) =>
        stream != 0 && Stopwatch.GetElapsedTime(wanted) < OpeningTime && SDL_GetAudioStreamAvailable((SDL_AudioStream*)stream) > 0;

    public void SetVolume(nint stream, float volume) => SDL_SetAudioStreamGain((SDL_AudioStream*)stream, volume);

    public void Stop(nint stream)
    {
        if (stream == 0) return;
        SDL_ClearAudioStream((SDL_AudioStream*)stream);
        free.Push(stream);
    }

    /// <summary>Closes the device until the next sound.</summary>
    public void Rest() => Then(CloseIfSilent);

    /// <summary>
    /// Fades out what is playing, and closes the device before the program ends. If the sound service doesn't answer for a moment, the
    /// device is left alone. Otherwise the window would stay open until the system gives up.
    /// </summary>
    public void Close()
    {
        Then(() =>
        {
            if (!IsOpen) return;
            // It would otherwise end with a click.
            var volume = 1f;
            SDL_SetAudioPostmixCallback(device, &FadeOut, (nint)(&volume));
            Thread.Sleep(100);
            SDL_CloseAudioDevice(device);
            device = 0;
        });
        steps.Wait(TimeSpan.FromSeconds(1));
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void FadeOut(nint volume, SDL_AudioSpec* format, float* samples, int bytes)
    {
        const float Seconds = 0.05f;
        for (var i = 0; i < bytes / sizeof(float); i++)
        {
            samples[i] *= *(float*)volume;
            *(float*)volume = Math.Max(0, *(float*)volume - 1 / (Seconds * format->freq * format->channels));
        }
    }

    /// <summary>
    /// A device has been removed. Usually the library goes on with the next one, and forgets it. If it hasn't after a while, there is no
    /// other, or the system's sound service has ended. Only a new beginning finds what comes back.
    /// </summary>
    public void Removed(uint removed) => Then(() =>
    {
        if (!IsOpen) return;
        Thread.Sleep(1500);
        if (SDL_GetAudioDeviceName((SDL_AudioDeviceID)removed) == null) return;
        End();
        // The service needs a moment to start.
        Thread.Sleep(2000);
        Open();
    });

    void Then(Action step) => steps = steps.ContinueWith(_ => step(), TaskScheduler.Default);

    void Open()
    {
        if (IsOpen || IsSilent || failed != 0 && Stopwatch.GetElapsedTime(failed) < Patience) return;
        if (!TryOpen())
        {
            // The system's sound service may have been started anew since the library has found it.
            End();
            TryOpen();
        }
        failed = IsOpen ? 0 : Stopwatch.GetTimestamp();
    }

    bool TryOpen()
    {
        if (SDL_WasInit(Audio) == 0 && !SDL_InitSubSystem(Audio)) return false;
        if (SDL_GetCurrentAudioDriver() == "alsa") snd_lib_error_set_handler(&IgnoreAlsaError);
        device = SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null);
        fixed (nint* all = streams) SDL_BindAudioStreams(device, (SDL_AudioStream**)all, Most);
        return IsOpen;
    }

    /// <summary>Where there is no sound card, ALSA would write eight lines to the terminal at each attempt.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void IgnoreAlsaError(nint file, int line, nint function, int error, nint format) { }

    [DllImport("libasound.so.2")]
    static extern int snd_lib_error_set_handler(delegate* unmanaged[Cdecl]<nint, int, nint, int, nint, void> handler);

    void CloseIfSilent()
    {
        if (!IsOpen || !IsSilent) return;
        SDL_CloseAudioDevice(device);
        device = 0;
    }

    void End()
    {
        if (IsOpen) SDL_CloseAudioDevice(device);
        device = 0;
        SDL_QuitSubSystem(Audio);
    }
}
