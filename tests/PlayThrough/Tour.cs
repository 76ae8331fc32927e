using System.Text.RegularExpressions;
using GinRummy.Game;

namespace GinRummy.PlayThrough.Tests;

/// <summary>Somebody looks at the game, presses one button of each kind, and writes down what they haven't seen before.</summary>
/// <param name="screens">Those that are visited anyway. Others are described where a button leads to them.</param>
sealed class Tour(Evening evening, string[] screens)
{
    /// <summary>Some lead to the browser, the others to what chance decides.</summary>
    static readonly string[] Avoided =
        ["Help", "Terms", "Privacy", "About us", "Dice", "Refresh", "Challenge", "Traveler’s pack", "Express pack", "Grand pack"];

    readonly List<(int Depth, string Pressed, string Seen)> notes = [];
    readonly HashSet<string> pressed = [];

    /// <summary>What has been seen of each screen and popup since the last heading.</summary>
    readonly Dictionary<string, HashSet<string>> seen = [];

    string scene = "", music = "";

    public Evening Evening => evening;

    /// <summary>The popup that is open, or else the screen.</summary>
    Scene Front => evening.Test.Stage.Scenes.Loaded[^1];

    /// <summary>Opens a screen. The first time, there may be news in front of it.</summary>
    public void Visit(string name)
    {
        scene = name;
        Begin(name);
        var pages = new HashSet<string>();
        for (Return([]); pages.Add(Front.Name); Return([])) Explore();
    }

    public void Begin(string heading)
    {
        seen.Clear();
        notes.AddRange([(0, "", ""), (0, "", $"# {heading}")]);
    }

    /// <summary>Looks at what is there now, and presses its buttons.</summary>
    public void Explore()
    {
        scene = evening.State.currentScene!;
        Look();
        Press([], []);
    }

    public Evening Look()
    {
        if (News() is { Length: > 0 } news) notes.Add((0, "", news));
        return evening;
    }

    string News()
    {
        if (!seen.TryGetValue(Front.Name, out var old)) old = seen[Front.Name] = [];
        var news = new List<(string Part, int Count)>();
        foreach (var part in See().Where(part => !old.Contains(part)))
            if (news.Count > 0 && news[^1].Part == part) news[^1] = (part, news[^1].Count + 1);
            else news.Add((part, 1));
        old.UnionWith(news.Select(one => one.Part));
        var before = music;
        music = Sight.MusicOf(evening.Test.Stage);
        if (music != before) news.Add((music == "" ? "no music" : music, 1));
        return string.Join(" | ", news.Select(one => one.Count > 1 ? $"{one.Count} × {one.Part}" : one.Part));
    }

    string[] See() => Sight.Of(evening.Test.Stage);

    /// <param name="way">The buttons that lead here.</param>
    /// <param name="old">Those that were already there before the last one was pressed.</param>
    void Press(string[] way, string[] old)
    {
        var page = Front.Name;
        foreach (var key in Keys().Except(old))
        {
            if (!pressed.Add(key)) continue;
            // Home may show its news again, until that is closed, too.
            for (var tries = 0; tries < 2 && Front.Name != page; tries++) Return(way);
            if (Find(key) is not { } button) continue;
            var (open, front, keys, name) = (evening.Test.Stage.Scenes.Loaded.ToArray(), Front, Keys(), Name(button));
            Press(button);
            if (evening.State.currentScene != scene)
            {
                var next = evening.State.currentScene!;
                // Some screens begin with a show.
                if (!screens.Contains(next)) evening.Pass(3);
                Add($"→ {next} {(screens.Contains(next) ? "" : News())}");
                continue;
            }
            var isBack = Front != front && open.Contains(Front);
            Add((isBack ? "← " : "") + News());
            if (!isBack) Press([.. way, key], keys);

            void Add(string news)
            {
                var (depth, others, former) = notes[^1];
                if (depth == way.Length + 1 && former == news) notes[^1] = (depth, $"{others}[{name}] ", news);
                else notes.Add((way.Length + 1, $"[{name}] ", news));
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
            (before, now) = (now, See());
        }
        while ((AreTablesOpening || !now.SequenceEqual(before)) && ++tries < 5);
    }

    /// <summary>New ones open one after the other, and nothing changes in between for more than a second.</summary>
    bool AreTablesOpening => Front.Roots.SelectMany(root => root.All<ListView<TableStake>>()).Any(list => !list.Object.Touchable);

    Button? Find(string key) => Buttons().LastOrDefault(button => Key(button) == key);

    string[] Keys() => [.. Buttons().Select(Key).Distinct()];

    /// <summary>Of many buttons beside each other, such as those of a list, only the last one is pressed.</summary>
    string Key(Button button)
    {
        var (path, place) = (button.Object.Path, button.Object.Parent!);
        if (Buttons().Count(other => other.Object.Parent == place) > 7) path = place.Path;
        else if (!$"{path}/".Contains("/Row/")) path += Name(button);
        return $"{Front}{Regex.Replace(path, @"\d", "")}";
    }

    IEnumerable<Button> Buttons() => Front.Roots.SelectMany(root => root.All<Button>(inactiveToo: false))
        .Where(button => button.IsRunning && button.Answers && !Avoided.Contains(Name(button)) && IsShown(button.Object));

    static bool IsShown(SceneObject? node) => node == null || node.Opacity > 0 && !Sight.IsBar(node) && IsShown(node.Parent);

    static string Name(Button button) => button.Object.All<Label>(inactiveToo: false).Select(label => Sight.Plain(label.Text))
        .FirstOrDefault(text => text.Any(char.IsLetter)) ?? button.Object.Name;

    /// <summary>Each button and each sentence ends its line, so that what changes leaves the other lines as they were.</summary>
    public IEnumerable<string> Write() => notes.SelectMany(note =>
    {
        var start = new string(' ', 2 * note.Depth);
        return Regex.Replace(start + note.Pressed + note.Seen, @"(?<=[\]).!?…]) \| ", $"\n{start}    ").TrimEnd().Split('\n');
    });
}
