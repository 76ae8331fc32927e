namespace GinRummy.Framework.Tests;

/// <summary>The rules of statecharts, written as plainly as possible and without regard to speed.</summary>
sealed class PlainChart(IReadOnlyList<Node> nodes)
{
    enum Mode { Off, Busy, Done, AtJoin, Passing }

    readonly Dictionary<Node, Mode> modes = nodes.ToDictionary(node => node, _ => Mode.Off);
    readonly Dictionary<Node, (Node State, int? Event)> lastEntered = [];
    readonly Dictionary<Node, List<string>> joins = [];
    readonly HashSet<Node> hadTheirPart = [], arriving = [], working = [];
    readonly HashSet<(int Turn, Node State)> raised = [];
    readonly List<int> queue = [], deferred = [];
    int? current;
    bool isTaking, hasFinished, hasTerminated;

    public List<string> Log { get; } = [];
    public int Turn { get; set; }
    public bool IsRunning { get; private set; }

    public void Start()
    {
        (IsRunning, current) = (true, null);
        hasFinished = hasTerminated = false;
        queue.Clear();
        Run(() =>
        {
            modes[nodes.Single(node => node is { Kind: Kind.Initial, Parent: null })] = Mode.Passing;
            GoOn();
        });
    }

    public void Trigger(int trigger)
    {
        queue.Add(trigger);
        if (!isTaking) Run(() => { });
    }

    public void EndWork(Node state)
    {
        if (!working.Remove(state)) return;
        Run(() =>
        {
            modes[state] = Mode.Done;
            GoOn();
        });
    }

    void Run(Action first)
    {
        isTaking = true;
        try
        {
            first();
            if (queue.Count == 0) Recall();
            while (queue.Count > 0)
            {
                var trigger = queue[0];
                queue.RemoveAt(0);
                Take(trigger);
            }
        }
        catch (ArithmeticException)
        {
            // Events that are still waiting are taken when the chart is started again.
            deferred.AddRange(queue);
            queue.Clear();
            (hasTerminated, hasFinished) = (true, false);
        }
        isTaking = false;
        if (modes.ContainsValue(Mode.Passing)) hasTerminated = true;
        if (!hasTerminated && !hasFinished) return;
        IsRunning = false;
        foreach (var node in nodes)
        {
            if (working.Remove(node)) Log.Add($"abort {node.Id}");
            modes[node] = Mode.Off;
        }
        joins.Clear();
        if (hasTerminated) Log.Add("terminated");
        if (hasFinished) Log.Add("finished");
        if (hasFinished) deferred.Clear();
    }

    void Recall()
    {
        queue.AddRange(deferred);
        deferred.Clear();
    }

    void Take(int trigger)
    {
        if (MustWait(trigger)) return;
        hadTheirPart.Clear();
        current = trigger;
        if (Move(trigger))
        {
            while (Move(trigger)) { }
            GoOn();
            if (queue.Count == 0) Recall();
        }
        else Log.Add($"rejected {trigger}");
        current = null;
    }

    /// <summary>
    /// The innermost state that has a transition for the event decides. If it doesn't defer the event, only states that are not around it
    /// are asked.
    /// </summary>
    bool MustWait(int trigger)
    {
        var knowing = new List<Node>();
        foreach (var state in nodes.Reverse())
        {
            var ways = state.Ways.FindAll(way => way.Event == trigger);
            if (ways.Count == 0 || modes[state] is not (Mode.Busy or Mode.Done) || knowing.Exists(inner => inner.IsWithin(state))) continue;
            knowing.Add(state);
            var deferral = ways.Find(way => way.Deferral != Deferral.None)?.Deferral;
            if (deferral == null) continue;
            if (deferral == Deferral.LastOnly) deferred.RemoveAll(waiting => waiting == trigger);
            if (deferral != Deferral.FirstOnly || !deferred.Contains(trigger)) deferred.Add(trigger);
            return true;
        }
        return false;
    }

    /// <summary>Takes all ways that need no event.</summary>
    void GoOn()
    {
        bool hasMoved;
        do hasMoved = Move(null);
        while (hasMoved && !hasFinished && !hasTerminated);
    }

    bool Move(int? trigger)
    {
        foreach (var node in nodes.Reverse())
        {
            if (trigger != null && hadTheirPart.Contains(node)) continue;
            var hears = trigger == null ? modes[node] is Mode.Done or Mode.Passing : modes[node] is Mode.Busy or Mode.Done or Mode.AtJoin;
            if (!hears) continue;
            if (node.Kind == Kind.History) GoBack(node);
            else if (InOrder(node).FirstOrDefault(way => way.Event == trigger && way.IsFree(Turn)) is { } way) Go(way);
            else continue;
            // The state was complete but is still active. It becomes busy again, so that it doesn't take the same way again at once.
            if (trigger == null && modes[node] == Mode.Done) modes[node] = Mode.Busy;
            HaveTheirPart(node);
            return true;
        }
        return false;
    }

    /// <summary>A choice takes its way without a guard only if no other can be taken.</summary>
    static IEnumerable<Way> InOrder(Node node) => node.Ways.OrderBy(way => node.Kind == Kind.Choice && !way.IsGuarded);

    void GoBack(Node history)
    {
        var (target, trigger) = lastEntered.GetValueOrDefault(history.Parent!, (history.Parent!, current));
        current = trigger;
        HaveTheirPart(target);
        Change(history, target, []);
    }

    void Go(Way way)
    {
        var call = $"way {way.Id} on {current}";
        if (way.Target == null)
        {
            Change(way.Source, null, [call]);
            return;
        }
        HaveTheirPart(way.Target);
        if (way.Target.Kind != Kind.Synchronization)
        {
            Change(way.Source, way.Target, [call]);
            return;
        }
        joins.TryAdd(way.Target, []);
        joins[way.Target].Add(call);
        Change(way.Source, way.Target, []);
    }

    void Change(Node source, Node? target, List<string> effects)
    {
        var left = new List<Node>();
        if (target is { Kind: Kind.Terminate }) hasTerminated = true;
        else if (target is { Kind: Kind.Synchronization })
        {
            if (modes[source] == Mode.Passing) modes[source] = Mode.Off;
            else modes[source] = Mode.AtJoin;
        }
        else if (target != null)
        {
            // First the work ends, then the states are left, starting with the innermost.
            if (modes[source] == Mode.Passing) modes[source] = Mode.Off;
            else if (!target.IsWithin(source) || modes[source] == Mode.AtJoin) Leave(source, left, left.Count);
            for (var around = source.Parent; around != null && !target.IsWithin(around); around = around.Parent)
                Leave(around, left, left.Count);
            foreach (var inner in nodes.Where(node => node.IsWithin(source) && !target.IsWithin(node))) Leave(inner, left, 0);
            Arrive(target);
        }

        foreach (var join in nodes.Where(joins.ContainsKey))
        {
            var sources = nodes.Where(node => node.Ways.Exists(way => way.Target == join)).ToArray();
            if (sources.Length < 2 || sources.All(node => modes[node] == Mode.AtJoin))
            {
                effects.AddRange(joins[join]);
                foreach (var way in join.Ways)
                {
                    effects.Add($"way {way.Id} on {(join.Ways.Count > 1 ? current : null)}");
                    Arrive(way.Target!);
                }
                foreach (var waiting in sources.Where(node => modes[node] == Mode.AtJoin)) Leave(waiting, left, left.Count);
                joins.Remove(join);
            }
            else if (sources.All(node => modes[node] == Mode.Off)) joins.Remove(join);
        }

        var entered = new List<Node>();
        foreach (var node in nodes.Where(arriving.Contains)) Enter(node, entered);
        arriving.Clear();

        if (!hasTerminated) Log.AddRange(left.Select(state => $"leave {state.Id} on {current}"));
        Log.AddRange(effects);
        foreach (var state in entered)
        {
            Log.Add($"enter {state.Id} on {current}");
            if (state.Raises is { } trigger && raised.Add((Turn, state))) queue.Add(trigger);
            if (state.IsBroken(Turn)) throw new ArithmeticException();
        }
        foreach (var state in entered.Where(state => state.Work != Work.None))
        {
            Log.Add($"work {state.Id} on {current}");
            if (state.Work == Work.Long) working.Add(state);
        }
        var isOver = entered.FindAll(state => state.Work == Work.Short);
        foreach (var state in isOver) modes[state] = Mode.Done;
        if (isOver.Count > 0) GoOn();
    }

    void Leave(Node node, List<Node> left, int place)
    {
        if (modes[node] is Mode.Off or Mode.Passing) return;
        if (working.Remove(node)) Log.Add($"abort {node.Id}");
        left.Insert(place, node);
        modes[node] = Mode.Off;
    }

    void Arrive(Node target)
    {
        if (target.Kind == Kind.Terminate) hasTerminated = true;
        else if (target.Kind == Kind.Synchronization) joins.TryAdd(target, []);
        if (target.Kind is Kind.Terminate or Kind.Synchronization || modes[target] != Mode.Off || !arriving.Add(target)) return;
        if (target.Kind != Kind.State) return;
        for (var around = target.Parent; around != null; around = around.Parent)
            if (modes[around] == Mode.Off) arriving.Add(around);
        if (nodes.LastOrDefault(node => node.Kind == Kind.Initial && node.Parent == target) is { } initial && modes[initial] == Mode.Off)
            arriving.Add(initial);
    }

    void Enter(Node node, List<Node> entered)
    {
        if (node.Kind == Kind.Final)
        {
            if (node.Parent == null) hasFinished = true;
            else
            {
                lastEntered.Remove(node.Parent);
                if (modes[node.Parent] == Mode.Busy && node.Parent.Work == Work.None) modes[node.Parent] = Mode.Done;
            }
            return;
        }
        if (node.Kind != Kind.State)
        {
            modes[node] = Mode.Passing;
            return;
        }
        entered.Add(node);
        if (node.Parent != null) lastEntered[node.Parent] = (node, current);
        modes[node] = node.Work != Work.None || nodes.Any(inner => inner.Parent == node) ? Mode.Busy : Mode.Done;
    }

    void HaveTheirPart(Node node)
    {
        for (var around = node; around != null; around = around.Parent) hadTheirPart.Add(around);
    }
}
