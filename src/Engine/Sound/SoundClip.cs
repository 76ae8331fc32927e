using System.Collections.Concurrent;
using SDL;
using static SDL.SDL3;

namespace GinRummy.Engine;

/// <summary>A recorded sound. Immutable, read once from a WAV file in the assets folder.</summary>
public sealed unsafe class SoundClip
{
    static readonly AssetFolder Files = new(".wav");
    static readonly ConcurrentDictionary<string, SoundClip> Known = new();

    readonly byte[] samples;

    /// <summary>The bytes of one moment, all channels together.</summary>
    readonly int moment;

    SoundClip(string name, in SDL_AudioSpec format, ReadOnlySpan<byte> samples)
    {
        Name = name;
        Format = format;
        // Pinned, since the sound device reads it at its own pace.
        this.samples = GC.AllocateUninitializedArray<byte>(samples.Length, pinned: true);
        samples.CopyTo(this.samples);
        moment = format.channels * (SDL_AUDIO_BITSIZE(format.format) / 8);
        Seconds = (double)samples.Length / (format.freq * moment);
    }

    public string Name { get; }
    public double Seconds { get; }
    internal SDL_AudioSpec Format { get; }

    /// <summary>What is left to play after so many seconds.</summary>
    internal ReadOnlySpan<byte> From(double seconds) => samples.AsSpan(Math.Min((int)(seconds * Format.freq) * moment, samples.Length));

    public static SoundClip Get(string name)
    {
        var file = Files.Find(name) ?? throw new FileNotFoundException($"There is no sound \"{name}\".", name);
        return Known.TryGetValue(file, out var clip) ? clip : Known.GetOrAdd(file, Read(file));
    }

    /// <summary>Reads a sound on another thread, unless it was read before.</summary>
    public static Task<SoundClip> Load(string name) =>
        Files.Find(name) is { } file && Known.TryGetValue(file, out var clip) ? Task.FromResult(clip) : Task.Run(() => Get(name));

    static SoundClip Read(string file)
    {
        SDL_AudioSpec format;
        byte* samples;
        uint length;
        if (!SDL_LoadWAV(file, &format, &samples, &length)) throw new InvalidDataException($"{file} isn't a sound file: {SDL_GetError()}");
        try { return new(Path.GetFileNameWithoutExtension(file), format, new(samples, (int)length)); }
        finally { SDL_free(samples); }
    }
}
