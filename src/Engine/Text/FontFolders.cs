using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>
/// The fonts of a Linux machine. Skia finds the fonts of other systems by itself, but on Linux it needs a library that not every machine
/// has.
/// </summary>
static class FontFolders
{
    /// <summary>Words in the names of fonts that would look odd beside ours. Such fonts are taken last.</summary>
    static readonly string[] Oddities = ["Mono", "Serif", "Italic", "Oblique", "Condensed", "Thin", "Light", "Black"];

    static readonly Lazy<List<SKFont>> Fonts = new(Read);

    public static SKTypeface? Find(int letter, int weight)
    {
        // Other fonts have faces and flags, too, but in black. Older signs, such as ♠, take the colour of the text.
        lock (Fonts) return Fonts.Value.Where(font => font.ContainsGlyph(letter)).Select(font => font.Typeface)
            .MinBy(face => (face.FamilyName.Contains("Emoji") != letter > char.MaxValue, Math.Abs(face.FontWeight - weight)));
    }

    static List<SKFont> Read()
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        string[] folders = ["/usr/share/fonts", "/usr/local/share/fonts", Path.Combine(home, ".fonts"),
            Path.Combine(home, ".local/share/fonts")];
        var all = new EnumerationOptions { RecurseSubdirectories = true };
        return
        [
            .. folders.Where(Directory.Exists).SelectMany(folder => Directory.EnumerateFiles(folder, "*.?t?", all))
                .OrderBy(file => Oddities.Count(Path.GetFileName(file).Contains)).ThenBy(file => file)
                .Select(file => SKTypeface.FromFile(file)).OfType<SKTypeface>().Select(face => new SKFont(face)),
        ];
    }
}
