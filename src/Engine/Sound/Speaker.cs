using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>The machine's sound device, open only while something sounds. Without one everything here does nothing.</summary>
sealed unsafe class Speaker
{
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(30);

    SDL_AudioDeviceID device;
    long failed;

    bool Open()
    {
        if (device != 0) return true;
        if (failed != 0 && Stopwatch.GetElapsedTime(failed) < Patience) return false;
        if (SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO) != 0 || SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
            device = SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null);
        if (device == 0) failed = Stopwatch.GetTimestamp();
        return device != 0;
    }

    public void Close()
    {
        if (device != 0) SDL_CloseAudioDevice(device);
        device = 0;
    }

    public nint Play(SoundClip clip, float volume, bool loops)
    {
        if (!Open()) return 0;
        var format = clip.Format;
        var stream = SDL_CreateAudioStream(&format, null);
        if (stream == null) return 0;
        if (!SDL_BindAudioStream(device, stream))
        {
            SDL_DestroyAudioStream(stream);
            return 0;
        }
        SDL_SetAudioStreamGain(stream, volume);
        Continue((nint)stream, clip);
        // Without more to come the last samples have to be let out.
        if (loops) Continue((nint)stream, clip);
        else SDL_FlushAudioStream(stream);
        return (nint)stream;
    }

    /// <summary>Has the clip follow what the stream already plays.</summary>
    public void Continue(nint stream, SoundClip clip)
    {
        if (stream == 0) return;
        fixed (byte* samples = clip.Samples)
            SDL_PutAudioStreamDataNoCopy((SDL_AudioStream*)stream, (nint)samples, clip.Samples.Length, null, 0);
    }

    public void SetVolume(nint stream, float volume)
    {
        if (stream != 0) SDL_SetAudioStreamGain((SDL_AudioStream*)stream, volume);
    }

    public void Stop(nint stream)
    {
        if (stream != 0) SDL_DestroyAudioStream((SDL_AudioStream*)stream);
    }
}
