using System.Globalization;
using System.Text.RegularExpressions;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Somebody looks at the game, presses one button of each kind, and writes down what they read.</summary>
/// <param name="screens">Those that are visited anyway. Others are read where a button leads to them.</param>
sealed class Tour(Evening evening, string[] screens)
{
    const int Width = 150;

    /// <summary>Some lead to the browser, the others to what chance decides.</summary>
    static readonly string[] Avoided = ["Help", "Terms", "Privacy", "About us", "Dice", "Challenge", "Traveler’s pack"];

    readonly List<(int Depth, string Pressed, string Read)> notes = [];
    readonly HashSet<string> pressed = [];
    readonly Dictionary<string, string[]> seen = [];
    string scene = "";

    public Evening Evening => evening;

    /// <summary>The popup that is open, or else the screen.</summary>
    Scene Front => evening.Test.Stage.Scenes.Loaded[^1];

    /// <summary>Opens a screen. The first time, there may be news in front of it.</summary>
    public void Visit(string name)
    {
        scene = name;
        seen.Clear();
        var pages = new HashSet<string>();
        for (Return([]); pages.Add(Front.Name); Return([])) Look(pages.Count == 1 ? name : null);
    }

    public void Look(string? title = null)
    {
        scene = evening.State.currentScene!;
        Note(title);
        Explore([], []);
    }

    public Evening Note(string? title = null)
    {
        if (title != null) notes.AddRange([(0, "", ""), (0, "", $"# {title}")]);
        notes.Add((0, "", Join(seen[Front.Name] = Read())));
        return evening;
    }

    /// <param name="way">The buttons that lead here.</param>
    /// <param name="old">Those that were already there before the last one was pressed.</param>
    void Explore(string[] way, string[] old)
    {
        var page = Front.Name;
        foreach (var key in Keys().Except(old))
        {
            if (!pressed.Add(key) || Front.Name != page && !Return(way) || Find(key) is not { } button) continue;
            var (open, front, keys, name) = (evening.Test.Stage.Scenes.Loaded.ToArray(), Front, Keys(), Name(button));
            Press(button);
            if (evening.State.currentScene != scene)
            {
                var next = evening.State.currentScene!;
                // Some screens begin with a show.
                if (!screens.Contains(next)) evening.Pass(3);
                Add($"→ {next} {(screens.Contains(next) ? "" : Join(Read()))}");
                continue;
            }
            var (now, isBack) = (Read(), Front != front && open.Contains(Front));
            Add((isBack ? "← " : "") + Join(open.Contains(Front) ? now.Except(seen.GetValueOrDefault(Front.Name, [])) : now));
            seen[Front.Name] = now;
            if (!isBack) Explore([.. way, key], keys);

            void Add(string read)
            {
                var (depth, others, former) = notes[^1];
                if (depth == way.Length + 1 && former == read) notes[^1] = (depth, $"{others}[{name}] ", read);
                else notes.Add((way.Length + 1, $"[{name}] ", read));
            }
        }
    }

    /// <summary>False if one can't get there again.</summary>
    bool Return(string[] way)
    {
        if (evening.State.currentScene != scene && evening.Game!.Resolve<Screens>().Is(scene, SceneKind.GamePlay)) return false;
        evening.Test.Stage.Post(() =>
        {
            evening.Game!.Resolve<IPopupService>().CloseAll();
            if (evening.State.currentScene != scene) evening.Game!.Resolve<SceneService>().Open(scene);
        });
        evening.UntilAt(scene);
        Wait();
        foreach (var key in way)
            if (Find(key) is { } button) Press(button);
            else return false;
        return true;
    }

    void Press(Button button)
    {
        evening.Test.Stage.Post(button.Click);
        Wait();
    }

    /// <summary>Until no number is counting up any more. Some pages never stand still.</summary>
    void Wait()
    {
        string[] before, now = [];
        var tries = 0;
        do
        {
            evening.Pass(1);
            (before, now) = (now, Read());
        }
        while (!now.SequenceEqual(before) && ++tries < 5);
    }

    Button? Find(string key) => Buttons().LastOrDefault(button => Key(button) == key);

    string[] Keys() => [.. Buttons().Select(Key).Distinct()];

    /// <summary>Of many buttons in the same place, such as those of a list, only the last one is pressed.</summary>
    string Key(Button button)
    {
        var path = button.Object.Path;
        var isOneOfMany = path.Contains("/Row/") || Buttons().Count(other => other.Object.Path == path) > 4;
        return $"{Front}{path}{(isOneOfMany ? "" : Regex.Replace(Name(button), @"\d", ""))}";
    }

    IEnumerable<Button> Buttons() => Front.Roots.SelectMany(root => root.All<Button>(inactiveToo: false))
        .Where(button => button.IsRunning && button.Answers && !Avoided.Contains(Name(button)) && IsShown(button.Object));

    bool IsShown(SceneObject? node) => node == null || node.Opacity > 0 && !IsBar(node) && IsShown(node.Parent);

    /// <summary>The bars are the same everywhere, so players look at them only at home.</summary>
    bool IsBar(SceneObject node) => scene != SceneNames.Home && node.Name is "Top bar" or "Bottom bar";

    static string Name(Button button) => button.Object.All<Label>(inactiveToo: false).Select(label => Plain(label.Text))
        .FirstOrDefault(text => text.Any(char.IsLetter)) ?? button.Object.Name;

    string[] Read() => [.. Front.Roots.Concat(evening.Test.Stage.Overlay.Roots).SelectMany(Read)];

    IEnumerable<string> Read(SceneObject node)
    {
        if (!node.IsActive || node.Opacity <= 0) return [];
        if (IsBar(node)) return [node.Name];
        if (node.Get<CardView>() is { } card) return [card.face == null ? "card back" : "card"];
        var parts = node.Children.SelectMany(Read);
        if (node.Get<Label>() is { IsRunning: true, Text: not "" } label) parts = parts.Prepend(Plain(label.Text));
        if (node.Name == "Check" && node.Get<Image>()!.IsRunning) parts = parts.Prepend("✓");
        if (node.Get<Button>() is not { } button) return parts;
        var text = string.Join(", ", parts.DefaultIfEmpty(node.Name));
        return [button.Answers ? $"[{text}]" : $"({text})"];
    }

    /// <summary>Without what depends on the machine's time zone, or on how many minutes have passed.</summary>
    static string Plain(string text)
    {
        text = Regex.Replace(Label.Plain(text), @"<sprite=(\d+)>",
            tag => $"{(TextSpriteTypes)int.Parse(tag.Groups[1].Value, CultureInfo.InvariantCulture)}");
        // Whether the server has noticed yet that the player has come is a matter of moments.
        text = text.Replace("Founder · Away", "Founder · Online");
        text = Regex.Replace(Regex.Replace(text, @"\d\d/\d\d/\d{4}", "(date)"), @"\d\d:\d\d", "(time)");
        return Regex.Replace(Regex.Replace(text, @"(\d+h) \d+m", "$1"), @"\s+", " ");
    }

    static string Join(IEnumerable<string> parts)
    {
        var all = new List<(string Part, int Count)>();
        foreach (var part in parts)
            if (all.Count > 0 && all[^1].Part == part) all[^1] = (part, all[^1].Count + 1);
            else all.Add((part, 1));
        return string.Join(" | ", all.Select(one => one.Count > 1 ? $"{one.Count} × {one.Part}" : one.Part));
    }

    public IEnumerable<string> Write()
    {
        foreach (var (depth, pressed, read) in notes)
        {
            var line = new string(' ', 2 * depth);
            foreach (var word in (pressed + read).TrimEnd().Split(' '))
            {
                if (line.Length + word.Length > Width)
                {
                    yield return line.TrimEnd();
                    line = new string(' ', 2 * depth + 4);
                }
                line += word + " ";
            }
            yield return line.TrimEnd();
        }
    }
}
