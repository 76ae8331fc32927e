using System.Text.RegularExpressions;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Says in words what players see: texts, pictures by their names, [buttons], (buttons that don't answer), and how cards lie.</summary>
static partial class Sight
{
    /// <summary>More things of a kind look alike, and the rest of a longer text is in its file.</summary>
    const int MostOfAKind = 5, LongestText = 60;

    static readonly Dictionary<string, string> OnCards = new()
    {
        ["Lock"] = "locked", ["Shade"] = "dark", ["Group1"] = "framed", ["Group2"] = "framed", ["Face"] = "card", ["Back"] = "card back",
        ["Glow"] = "glowing",
    };

    static readonly Lock Naming = new();
    static Dictionary<Picture, string>? names;

    /// <summary>
    /// Finds out what the game's pictures are called. As long as we hold them, and the music, no screen has to wait until they have been read.
    /// </summary>
    public static void Prepare(Pictures pictures)
    {
        lock (Naming)
        {
            foreach (var music in new[] { "music-menu", "music-table", "music-table-short" }) SoundClip.Get(music);
            names ??= pictures.Names.AsParallel().Select(name => (Picture: pictures.Get(name), Name: name))
                .DistinctBy(one => one.Picture).ToDictionary(one => one.Picture, one => one.Name);
        }
    }

    /// <summary>The popup that is open, or else the screen, and the messages above it.</summary>
    public static string[] Of(Stage stage) => [.. stage.Scenes.Loaded[^1].Roots.Concat(stage.Overlay.Roots).SelectMany(Of)];

    public static string MusicOf(Stage stage) => string.Concat(stage.Ground.Roots.SelectMany(root => root.All<SoundSource>())
        .Where(source => source is { IsPlaying: true, Mixer.Volume: > 0 }).Select(source => $"♪ {source.Object.Name}"));

    /// <summary>The bars are the same everywhere, so it is enough to look at them at home.</summary>
    public static bool IsBar(SceneObject node) => node.Name is "Top bar" or "Bottom bar" && node.Scene.Name != SceneNames.Home;

    static IEnumerable<string> Of(SceneObject node)
    {
        if (!node.IsActive || node.Opacity <= 0 || IsBar(node)) return [];
        if (node.Get<CardView>() != null) return [OfCard(node)];
        var parts = node.Components.SelectMany(Of).Concat(Children(node).SelectMany(Of));
        if (node.Get<Button>() is not { } button) return parts;
        var text = (button is Toggle { IsOn: true } ? "● " : "") + string.Join(", ", parts.DefaultIfEmpty(node.Name));
        return [button.Answers ? $"[{text}]" : $"({text})"];
    }

    static IEnumerable<SceneObject> Children(SceneObject node)
    {
        IEnumerable<SceneObject> children = node.Children;
        // Lists use their rows again, so these are in any order.
        if (node.Child("Row") != null) children = children.OrderByDescending(row => row.WorldBounds.Center.Y);
        var counts = new Dictionary<string, int>();
        return children.Where(child =>
            child.Get<CardView>() != null || (counts[child.Name] = counts.GetValueOrDefault(child.Name) + 1) <= MostOfAKind);
    }

    static IEnumerable<string> Of(Component component) => component switch
    {
        { IsRunning: false } => [],
        Label { Text: not "" } label => [Plain(label.Text)],
        Image { Picture: { } picture } image when names!.TryGetValue(picture, out var name) && name != "Next" =>
            [image.Grey > 0 || image.Object.Opacity < 1 ? $"pale {name}" : name],
        Switch { IsOn: var isOn } => [isOn ? "on" : "off"],
        _ => [],
    };

    static string OfCard(SceneObject card)
    {
        var marks = card.All<Image>().Where(image => image is { Enabled: true, Object.Opacity: > 0 }).Select(image => image.Object.Name).ToHashSet();
        return string.Join(' ', OnCards.Where(mark => marks.Contains(mark.Key)).Select(mark => mark.Value));
    }

    /// <summary>Without what depends on the machine's time zone, or on how many minutes have passed.</summary>
    public static string Plain(string text)
    {
        text = Sign().Replace(Label.Plain(text), sign =>
            int.TryParse(sign.Groups[1].Value, out var number) ? $"{(TextSpriteTypes)number}" : sign.Groups[1].Value);
        text = Minutes().Replace(Date().Replace(text, "…"), "").ReplaceLineEndings(" ");
        // Whether the server has noticed yet that the player has come is a matter of moments.
        text = text.Replace("Founder · Away", "Founder · Online");
        return text.Length > LongestText ? text[..text.LastIndexOf(' ', LongestText)] + "…" : text;
    }

    [GeneratedRegex(@"<sprite=\|*([^|>]*)[^>]*>")]
    private static partial Regex Sign();

    [GeneratedRegex(@"(\d\d/\d\d/\d{4} )?\d\d:\d\d")]
    private static partial Regex Date();

    [GeneratedRegex(@"(?<=\dh) \d+m")]
    private static partial Regex Minutes();
}
