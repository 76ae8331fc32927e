using System.Collections.Concurrent;

namespace GinRummy.Engine;

/// <summary>Pictures that aren't in the program's folder, such as those on the web.</summary>
public interface IPictureSource
{
    bool Has(string name);
    Task<Picture> Load(string name);
}

/// <summary>
/// The pictures by name: those in the program's assets folder, and those that the game finds elsewhere. A name can offer several, as in
/// "winter|usual": the first one that there is gets shown, and the next one stands in until it has been downloaded, or if that fails.
/// </summary>
public sealed class Pictures
{
    static readonly AssetFolder Files = new(".svg", ".png", ".jpg", ".jpeg");
    static readonly ConcurrentDictionary<string, Source> Known = new();

    /// <summary>Pictures that couldn't be downloaded. The log names each of them once.</summary>
    readonly ConcurrentDictionary<string, bool> missing = new();

    readonly RasterCache rasters;
    readonly Func<float> pixelsPerUnit;

    internal Pictures(RasterCache rasters, Func<float> pixelsPerUnit)
    {
        (this.rasters, this.pixelsPerUnit) = (rasters, pixelsPerUnit);
        InText = FindInText;
    }

    /// <summary>The pictures that texts refer to by number, as in "&lt;sprite=3&gt;".</summary>
    public IReadOnlyList<string> Numbered { get; set; } = [];

    /// <summary>Finds a picture that is shown among the letters of a text, by number or name.</summary>
    internal Func<string, Picture?> InText { get; }

    Picture? FindInText(string name)
    {
        if (int.TryParse(name, out var number)) name = number >= 0 && number < Numbered.Count ? Numbered[number] : "";
        return FindAtHand(name);
    }

    /// <summary>What it has comes before the pictures in the folder, which stand in for it in the same way.</summary>
    public IPictureSource? Elsewhere { get; set; }

    /// <summary>The names of all pictures in the folder, without extensions.</summary>
    public IEnumerable<string> Names => Files.Names;

    public bool Has(string name) => FindFirst(name) != null;

    string? FindFirst(string name) => Array.Find(name.Split('|'), one => IsElsewhere(one) || Files.Find(one) != null);

    bool IsElsewhere(string name) => Elsewhere?.Has(name) == true;

    /// <summary>Whether the picture comes from elsewhere, which may take long.</summary>
    internal bool IsFromElsewhere(string name) => FindFirst(name) is { } first && IsElsewhere(first);

    /// <summary>The picture, or what stands in for it if it hasn't been downloaded yet. Null: nothing can be shown at once.</summary>
    internal Picture? FindAtHand(string name) => name.Split('|').Select(FindNow).FirstOrDefault(picture => picture != null);

    Picture? FindNow(string name)
    {
        if (IsElsewhere(name) && Elsewhere!.Load(name) is { IsCompletedSuccessfully: true } loaded) return loaded.Result;
        return Files.Find(name) == null ? null : Get(name);
    }

    /// <summary>Reads a picture from the folder at once. Screens with many of them <see cref="Load"/> them.</summary>
    /// <exception cref="FileNotFoundException">There is no such picture.</exception>
    public Picture Get(string name)
    {
        var file = Files.Find(name) ?? throw new FileNotFoundException($"There is no picture \"{name}\".", name);
        return Known.GetOrAdd(file, static path => new(path)).Get();
    }

    /// <summary>Downloads a picture, or reads it on another thread and makes it ready to be drawn.</summary>
    public Task<Picture> Load(string name)
    {
        var (first, others) = name.Split('|', 2) is [var one, var more] ? (one, more) : (name, null);
        return IsElsewhere(first) ? Download() : LoadOwn();

        async Task<Picture> Download()
        {
            try { return await Elsewhere!.Load(first); }
            catch (Exception error)
            {
                if (missing.TryAdd(first, true)) EngineConsole.Warn($"The picture {first} can't be downloaded: {error.Message}");
                if (others == null && Files.Find(first) == null) throw;
                return await LoadOwn();
            }
        }

        Task<Picture> LoadOwn() => others == null || Files.Find(first) != null ? Read(first) : Load(others);
    }

    Task<Picture> Read(string name) =>
        Files.Find(name) is { } file && Known.TryGetValue(file, out var source) && source.Picture is { } picture
            ? Task.FromResult(picture)
            : Task.Run(() => Ready(Get(name)));

    /// <summary>Makes many pictures ready at once, on all processors, before a screen that shows them all.</summary>
    public void Prepare(IEnumerable<Picture> pictures) => Parallel.ForEach(pictures, picture => Ready(picture));

    /// <summary>
    /// Decodes a downloaded picture on another thread. It isn't rasterised yet, since nobody knows at what size it will be drawn.
    /// </summary>
    public static Task<Picture> Decode(byte[] bytes) => Task.Run(() => Picture.FromBytes(bytes));

    Picture Ready(Picture picture)
    {
        if (!picture.IsStretchable) rasters.Prepare(picture, pixelsPerUnit());
        return picture;
    }

    /// <summary>A file, and the picture in it for as long as it is shown, or was shown recently.</summary>
    sealed class Source(string file)
    {
        readonly WeakReference<Picture?> picture = new(null);
        readonly Lock reading = new();

        public Picture? Picture => picture.TryGetTarget(out var known) ? known : null;

        public Picture Get()
        {
            lock (reading)
            {
                if (Picture is { } known) return known;
                var read = Read();
                picture.SetTarget(read);
                return read;
            }
        }

        Picture Read()
        {
            try
            {
                if (!file.EndsWith(".svg", StringComparison.OrdinalIgnoreCase)) return Engine.Picture.FromBytes(File.ReadAllBytes(file));
                using var stream = File.OpenRead(file);
                return Engine.Picture.FromSvg(stream);
            }
            catch (Exception error)
            {
                // As designers know it: they edit the original, and not the copy beside the program.
                var name = Path.GetRelativePath(AppContext.BaseDirectory, file);
                throw new InvalidDataException($"{name} can't be shown: {error.Message}", error);
            }
        }
    }
}
