using System.Reflection;
using System.Text;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>Inter in all its weights, which comes with the program, and the system's fonts for letters that Inter lacks.</summary>
public static class Fonts
{
    static readonly (int Weight, string File)[] Files =
        [(100, "Thin"), (300, "Light"), (400, "Regular"), (500, "Medium"), (600, "SemiBold"), (700, "Bold")];

    static readonly Lazy<Dictionary<string, SKData>> Data = new(Read);
    static readonly Lazy<Face>[] Faces = [.. Files.Select(font => new Lazy<Face>(() => new Face(Data.Value[font.File], font.Weight)))];

    /// <summary>For pictures that draw letters themselves.</summary>
    public static SKTypeface Inter(int weight) => Get(weight).Typeface;

    internal static Face Get(int weight) => Faces[Nearest(weight)].Value;

    static int Nearest(int weight)
    {
        var nearest = 0;
        for (var i = 1; i < Files.Length; i++)
            if (Math.Abs(Files[i].Weight - weight) < Math.Abs(Files[nearest].Weight - weight)) nearest = i;
        return nearest;
    }

    /// <summary>A font of this machine that has the letter, if there is one.</summary>
    internal static SKTypeface? FindFallback(int letter, int weight) =>
        SKFontManager.Default.MatchCharacter(null, new SKFontStyle(weight, (int)SKFontStyleWidth.Normal, SKFontStyleSlant.Upright),
            null, letter)
        ?? FontFolders.Find(letter, weight);

    /// <summary>
    /// The font files are stored one after another in a resource. It starts with the length of the index, its version and count, then a
    /// name, offset and length for each file. The resource stays mapped in memory for as long as the program runs, so nothing is copied.
    /// </summary>
    static unsafe Dictionary<string, SKData> Read()
    {
        var library = Assembly.LoadFrom(Path.Combine(AppContext.BaseDirectory, "Inter.dll"));
        var resource = (UnmanagedMemoryStream)library.GetManifestResourceStream("!AvaloniaResources")!;
        var start = resource.PositionPointer;
        using var reader = new BinaryReader(resource, Encoding.UTF8);
        var data = start + 4 + reader.ReadInt32();
        reader.ReadInt32();
        var fonts = new Dictionary<string, SKData>();
        for (var count = reader.ReadInt32(); count > 0; count--)
        {
            var name = Path.GetFileNameWithoutExtension(reader.ReadString()).Replace("Inter-", "");
            var place = reader.ReadInt32();
            fonts[name] = SKData.Create((nint)(data + place), reader.ReadInt32());
        }
        return fonts;
    }
}
