namespace GinRummy.Framework.Tests;

/// <summary>Compares random charts with <see cref="PlainChart"/>, which follows the same rules.</summary>
public sealed class RandomChartTests
{
    [Fact]
    public void Makes_the_same_calls_in_the_same_order()
    {
        for (var seed = 0; seed < 3000; seed++)
        {
            var nodes = new RandomChart(seed).Nodes;
            var busy = nodes.Where(node => node.Work == Work.Long).ToArray();
            var random = new Random(seed);
            var real = new RealChart(nodes);
            var plain = new PlainChart(nodes);
            for (var turn = 0; turn < 25; turn++)
            {
                real.Turn = plain.Turn = turn;
                var command = random.Next(RandomChart.Events + busy.Length);
                if (!real.IsRunning)
                {
                    real.Start();
                    plain.Start();
                }
                else if (command < RandomChart.Events)
                {
                    real.Trigger(command);
                    plain.Trigger(command);
                }
                else
                {
                    real.EndWork(busy[command - RandomChart.Events]);
                    plain.EndWork(busy[command - RandomChart.Events]);
                }
                if (real.Log.SequenceEqual(plain.Log) && real.IsRunning == plain.IsRunning) continue;
                var same = real.Log.Zip(plain.Log).TakeWhile(pair => pair.First == pair.Second).Count();
                Assert.Fail($"""
                    Seed {seed}, turn {turn}, {(command < RandomChart.Events ? $"event {command}" : $"end of work {busy[command - RandomChart.Events].Id}")}
                    {string.Join('\n', nodes)}
                    both: {string.Join(", ", real.Log.Take(same).TakeLast(20))}
                    real: {string.Join(", ", real.Log.Skip(same).Take(20))}
                    plain: {string.Join(", ", plain.Log.Skip(same).Take(20))}
                    """);
            }
        }
    }

    /// <summary>The same chart as the game would run it.</summary>
    sealed class RealChart
    {
        readonly Fsm fsm;
        readonly FsmEvent[] events = [.. Enumerable.Range(0, RandomChart.Events).Select(number => new FsmEvent(number.ToString()))];
        readonly Dictionary<Node, FsmActivity> work = [];
        readonly HashSet<(int, Node)> raised = [];

        public RealChart(IReadOnlyList<Node> nodes)
        {
            fsm = new(editor => Define(editor, nodes));
            fsm.EventRejectedEvent += trigger => Log.Add($"rejected {trigger}");
            fsm.TerminateEvent += (_, _) => Log.Add("terminated");
            fsm.FinishEvent += _ => Log.Add("finished");
        }

        public List<string> Log { get; } = [];
        public int Turn { get; set; }
        public bool IsRunning => fsm.Started;

        public void Start() => Try(() => fsm.Start());
        public void Trigger(int trigger) => Try(() => fsm.Trigger(events[trigger]));
        public void EndWork(Node state) => Try(() => work.GetValueOrDefault(state)?.Complete());

        static void Try(Action act)
        {
            try { act(); }
            catch (ArithmeticException) { }
        }

        void Define(FsmEditor top, IReadOnlyList<Node> nodes)
        {
            var vertices = new Dictionary<Node, FsmVertex>();
            foreach (var node in nodes)
            {
                var region = node.Parent == null ? top : ((FsmState)vertices[node.Parent]).Nest();
                vertices[node] = node.Kind switch
                {
                    Kind.State => Define(region.State(), node),
                    Kind.Initial => region.Initial(),
                    Kind.Choice => region.Choice(),
                    Kind.Final => region.Final(),
                    Kind.History => region.ShallowHistory(),
                    Kind.Terminate => region.Terminate(),
                    _ => region.Synchronization(),
                };
            }
            foreach (var way in nodes.SelectMany(node => node.Ways))
            {
                var source = vertices[way.Source];
                var transition = way.Event is { } trigger ? ((FsmState)source).Event(events[trigger]) : source.Transition();
                transition.Effect(args => Log.Add($"way {way.Id} on {args.Event}"));
                if (way.IsGuarded) transition.Condition(() => way.IsFree(Turn));
                if (way.Target != null) transition.Target(vertices[way.Target]);
                if (way.Deferral == Deferral.All) transition.Defer();
                if (way.Deferral == Deferral.LastOnly) transition.DeferLastOnly();
                if (way.Deferral == Deferral.FirstOnly) transition.DeferFirstOnly();
            }
        }

        FsmState Define(FsmState state, Node node)
        {
            state.Entry(args =>
            {
                Log.Add($"enter {node.Id} on {args.Event}");
                if (node.Raises is { } trigger && raised.Add((Turn, node))) fsm.Trigger(events[trigger]);
                if (node.IsBroken(Turn)) throw new ArithmeticException();
            });
            state.Exit(args => Log.Add($"leave {node.Id} on {args.Event}"));
            if (node.Work != Work.None) state.Do(activity =>
            {
                Log.Add($"work {node.Id} on {activity.Event}");
                work[node] = activity;
                activity.AbortEvent += () => Log.Add($"abort {node.Id}");
                if (node.Work == Work.Short) activity.Complete();
            });
            return state;
        }
    }
}
