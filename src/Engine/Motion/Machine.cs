using System.Globalization;

namespace GinRummy.Engine;

/// <summary>
/// What an <see cref="Animator"/> does, as a table: its states, each with its motion and the ways out of it. Each time its object appears,
/// an animator is at the end of the first state.
/// </summary>
/// <remarks>
/// Conditions name parameters: "isVisible", "!isVisible", "count > 2", "count = 2", "count &lt; 2". A trigger is spent by the way that it
/// opens. Layers play side by side. Dots in a state's name put it into groups: "Sort.Discard".
/// </remarks>
/// <example><code>
/// static readonly Machine Fader = new Machine()
///     .State("Open", new Clip().Fade(0)).Go("Closing", "fadeOut")
///     .State("Closing", new Clip(0.2f).Fade(1)).Then("Closed")
///     .State("Closed").Go("Opening", "fadeIn")
///     .State("Opening", new Clip(0.2f).Fade(0)).Then("Open");
/// </code></example>
public sealed class Machine
{
    readonly HashSet<string> parameters = [];

    public Machine(string firstLayer = "Base Layer") => Layer(firstLayer);

    internal List<MachineLayer> Layers { get; } = [];

    /// <summary>Starts another layer; what follows belongs to it.</summary>
    public Machine Layer(string name)
    {
        Layers.Add(new(name));
        return this;
    }

    public Machine State(string name, Clip? motion = null) => Add(name, motion, motion?.Length ?? 0);

    /// <summary>A state in which nothing moves for some time.</summary>
    public Machine State(string name, float seconds) => Add(name, null, seconds);

    /// <summary>Leaves the state above as soon as all conditions hold.</summary>
    public Machine Go(string target, params string[] conditions) => Add(Layers[^1].States[^1].Ways, target, waits: false, conditions);

    /// <summary>Leaves the state above at its end, once all conditions hold.</summary>
    public Machine Then(string target, params string[] conditions) => Add(Layers[^1].States[^1].Ways, target, waits: true, conditions);

    /// <summary>Leaves any state of the layer as soon as all conditions hold.</summary>
    public Machine Any(string target, params string[] conditions) => Add(Layers[^1].Anywhere, target, waits: false, conditions);

    Machine Add(string name, Clip? motion, float seconds)
    {
        Layers[^1].States.Add(new($"{Layers[^1].Name}.{name}", motion, seconds));
        return this;
    }

    Machine Add(List<Way> ways, string target, bool waits, string[] conditions)
    {
        var parsed = Array.ConvertAll(conditions, Condition.Parse);
        parameters.UnionWith(parsed.Select(condition => condition.Name));
        ways.Add(new(target, waits, parsed));
        return this;
    }

    internal bool Knows(string parameter) => parameters.Contains(parameter);
    internal bool HasState(string name) => Layers.Exists(layer => layer.Find(name) != null);

    /// <summary>Says which ways lead to a state that doesn't exist.</summary>
    internal IEnumerable<string> Faults() =>
        from layer in Layers
        from way in layer.States.SelectMany(state => state.Ways).Concat(layer.Anywhere)
        where layer.Find(way.Target) == null
        select $"{layer.Name} has no state '{way.Target}'";
}

/// <summary>One line of a <see cref="Machine"/>.</summary>
public sealed class AnimatorState
{
    internal AnimatorState(string path, Clip? motion, float length) =>
        (Path, Name, Motion, Length) = (path, path[(path.LastIndexOf('.') + 1)..], motion, length);

    /// <summary>With the layer and all groups: "Basic Interactions.Sort.Discard".</summary>
    public string Path { get; }

    public string Name { get; }

    /// <summary>In seconds; 0 where nothing moves.</summary>
    public float Length { get; }

    internal Clip? Motion { get; }
    internal List<Way> Ways { get; } = [];

    /// <summary>Whether this is the state's name, alone or with its groups and layer in front.</summary>
    public bool Is(string name) =>
        Path.EndsWith(name, StringComparison.Ordinal) && (Path.Length == name.Length || Path[^(name.Length + 1)] == '.');

    public override string ToString() => Path;
}

sealed record MachineLayer(string Name)
{
    public List<AnimatorState> States { get; } = [];
    public List<Way> Anywhere { get; } = [];

    public AnimatorState? Find(string name)
    {
        foreach (var state in States)
            if (state.Is(name)) return state;
        return null;
    }
}

sealed record Way(string Target, bool Waits, Condition[] Conditions);

readonly record struct Condition(string Name, char Test, float Value)
{
    public static Condition Parse(string text)
    {
        if (text[0] == '!') return new(text[1..], '!', 0);
        var test = text.IndexOfAny(['<', '=', '>']);
        return test < 0
            ? new(text, '?', 0)
            : new(text[..test].Trim(), text[test], float.Parse(text[(test + 1)..], CultureInfo.InvariantCulture));
    }

    public bool Holds(float value, bool fired) => Test switch
    {
        '?' => fired || value != 0,
        '!' => !fired && value == 0,
        '<' => value < Value,
        '>' => value > Value,
        _ => value == Value,
    };
}
