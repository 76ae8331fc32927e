namespace GinRummy.Framework.Tests;

enum Kind { State, Initial, Choice, Final, Synchronization, History, Terminate }

enum Work { None, Long, Short }

enum Deferral { None, All, LastOnly, FirstOnly }

/// <summary>A vertex of a random chart.</summary>
sealed class Node(int id, Kind kind, Node? parent)
{
    public int Id => id;
    public Kind Kind => kind;
    public Node? Parent => parent;
    public List<Way> Ways { get; } = [];

    /// <summary>The state's work while it is active. Short work is over at once.</summary>
    public Work Work { get; set; }

    /// <summary>The event that is triggered when the state is entered, once each turn.</summary>
    public int? Raises { get; set; }

    /// <summary>Whether entering the state ends in an error.</summary>
    public bool IsBroken(int turn) => (id * 5 + turn * 3) % 61 == 0;

    public bool IsWithin(Node other) => parent != null && (parent == other || parent.IsWithin(other));

    public override string ToString() =>
        $"{kind} {id}{(parent == null ? "" : $" in {parent.Id}")}{(Work == Work.None ? "" : $", {Work} work")}"
        + (Raises is { } raised ? $", raises {raised}" : "") + string.Concat(Ways.Select(way => $"\n    {way}"));
}

sealed record Way(int Id, Node Source, Node? Target, int? Event, bool IsGuarded, Deferral Deferral)
{
    /// <summary>Guards change from turn to turn.</summary>
    public bool IsFree(int turn) => !IsGuarded || (Id * 7 + turn * 13) % 5 < 3;

    public override string ToString() => $"way {Id}: event {Event}, guarded {IsGuarded}, to {Target?.Id}, {Deferral}";
}

/// <summary>
/// Makes charts of all kinds of vertices. Ways without events lead only to later vertices of the same region, so no chart runs forever.
/// </summary>
sealed class RandomChart
{
    public const int Events = 4;

    readonly Random random;
    int ways;

    public RandomChart(int seed)
    {
        random = new(seed);
        AddRegion(null, depth: 0);
        foreach (var state in Nodes.Where(node => node.Kind == Kind.State)) AddEvents(state);
    }

    public List<Node> Nodes { get; } = [];

    void AddRegion(Node? parent, int depth)
    {
        var region = new List<Node>();
        for (var rest = random.Next(2, 7); rest > 0; rest--) region.Add(Add(rest == 1 ? Kind.State : PickKind(parent), parent));
        var states = region.Where(node => node.Kind == Kind.State).ToArray();
        for (var i = 0; i < region.Count - 1; i++)
        {
            var later = region.Skip(i + 1).Where(node => node.Kind != Kind.History).ToArray();
            var count = region[i].Kind switch
            {
                Kind.State when Chance(0.5) => 1,
                Kind.Choice => 2,
                Kind.Synchronization => random.Next(1, 4),
                _ => 0,
            };
            for (var way = 0; way < count; way++)
                AddWay(region[i], Pick(later),
                    isGuarded: region[i].Kind == Kind.Choice ? way > 0 || Chance(0.1) : region[i].Kind == Kind.State && Chance(0.2));
        }
        if (parent == null || Chance(0.9)) AddWay(Add(Kind.Initial, parent), Pick(states));
        foreach (var state in states)
        {
            state.Work = random.Next(8) switch { 0 or 1 => Work.Long, 2 => Work.Short, _ => Work.None };
            if (Chance(0.15)) state.Raises = random.Next(Events);
            if (depth < 3 && Chance(0.35)) AddRegion(state, depth + 1);
        }
    }

    void AddEvents(Node state)
    {
        var targets = Nodes.Where(node => node.Kind is not (Kind.Initial or Kind.Synchronization)).ToArray();
        for (var count = random.Next(4); count > 0; count--)
        {
            var trigger = random.Next(Events);
            if (Chance(0.15)) AddWay(state, null, trigger, deferral: (Deferral)random.Next(1, 4));
            else AddWay(state, Chance(0.15) ? null : Pick(targets), trigger, Chance(0.3));
        }
    }

    Kind PickKind(Node? parent) => random.Next(12) switch
    {
        0 => Kind.Choice,
        1 => Kind.Final,
        2 or 3 => Kind.Synchronization,
        4 when parent != null => Kind.History,
        5 when Chance(0.2) => Kind.Terminate,
        _ => Kind.State,
    };

    Node Add(Kind kind, Node? parent)
    {
        var node = new Node(Nodes.Count, kind, kind == Kind.Terminate ? null : parent);
        Nodes.Add(node);
        return node;
    }

    void AddWay(Node source, Node? target, int? trigger = null, bool isGuarded = false, Deferral deferral = Deferral.None) =>
        source.Ways.Add(new(ways++, source, target, trigger, isGuarded, deferral));

    T Pick<T>(IReadOnlyList<T> items) => items[random.Next(items.Count)];
    bool Chance(double chance) => random.NextDouble() < chance;
}
