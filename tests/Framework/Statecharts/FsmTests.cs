/*
 * Checks the state chart engine from outside: the order of its callbacks, its log, its refusal of
 * bad definitions, event queueing, activities, nested charts and its lifecycle. Most tests build a
 * chart with Chart, trigger the shared events go, back and other, and compare the lines that
 * callbacks added to log with the expected order. Because order is what they assert, moving a
 * trigger, a log.Clear or a subscription changes what a test proves. Charts whose start matters
 * are built with start: false and started by the test.
 */
namespace GinRummy.Framework.Tests;

public sealed class FsmTests
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so events and log begin fresh and
    /// nothing has to be reset between tests.
    /// </summary>
    readonly FsmEvent go = new("go"), back = new("back"), other = new("other");
    readonly List<string> log = [];

    /// <summary>Each line starts with the lowest level at which it is written.</summary>
    const string FromAToB = """
        2 [ TRIGGER ]  'go'
        5 [ PROCESSING ] [ Event Queue ]...
        4 [ ACTIVE STATES ] 'S', 'S/A'
        5 [ PROCESSING ] [ TRIGGER ]...
        5 [ EXECUTING TRIGGER ] go
        2 [ TRANSITION ] [ S ]----out:go--->[ T ]
        6 [ VERTEX STATE CHANGE ] [ S ] Aborting
        6 [ VERTEX STATE CHANGE ] [ S ] Exiting
        6 [ VERTEX STATE CHANGE ] [ S ] Inactive
        0 [ DO-ACTIVITY ] 'S/A' [ABORTED]
        0 abort A
        6 [ VERTEX STATE CHANGE ] [ A ] Exiting
        6 [ VERTEX STATE CHANGE ] [ A ] Inactive
        6 [ VERTEX STATE CHANGE ] [ T ] EnteringRelated
        6 [ VERTEX STATE CHANGE ] [ start ] Entering
        6 [ VERTEX STATE CHANGE ] [ T ] Entering
        5 [ SYNC ]...
        5 [ SYNC ]...[ end ]
        6 [ VERTEX STATE CHANGE ] [ T ] Entered
        6 [ VERTEX STATE CHANGE ] [ T ] Doing
        6 [ VERTEX STATE CHANGE ] [ start ] WaitingCompletion
        5 [ EVENT ACTIONS ]...
        5 [ EVENT ACTIONS ]...[ end ]
        5 [ EXIT ACTIONS ]...
        3 [ EXIT ] 'S/A'...
        0 exit A
        4 [ EXIT ] 'S/A'...[ end ]
        3 [ EXIT ] 'S'...
        0 exit S
        4 [ EXIT ] 'S'...[ end ]
        5 [ EXIT ACTIONS ]...[ end ]
        5 [ TRANSITION ACTIONS ]...
        0 effect
        5 [ TRANSITION ACTIONS ]...[ end ]
        5 [ ENTRY ACTIONS ]...
        3 [ ENTRY ] 'T'...
        0 enter T
        4 [ ENTRY ] 'T'...[ end ]
        5 [ ENTRY ACTIONS ]...[ end ]
        5 [ DO ACTIONS ]...
        5 [ DO ACTIONS ]...[ end ]
        5 [ EXECUTING TRIGGER ] go
        5 [ EXECUTING TRIGGER ] completion
        2 [ TRANSITION ] [ T/start ]------------>[ T/B ]
        6 [ VERTEX STATE CHANGE ] [ start ] Inactive
        6 [ VERTEX STATE CHANGE ] [ B ] EnteringRelated
        6 [ VERTEX STATE CHANGE ] [ B ] Entering
        5 [ SYNC ]...
        5 [ SYNC ]...[ end ]
        6 [ VERTEX STATE CHANGE ] [ B ] Entered
        6 [ VERTEX STATE CHANGE ] [ B ] Doing
        6 [ VERTEX STATE CHANGE ] [ B ] Done
        5 [ EVENT ACTIONS ]...
        5 [ EVENT ACTIONS ]...[ end ]
        5 [ EXIT ACTIONS ]...
        5 [ EXIT ACTIONS ]...[ end ]
        5 [ TRANSITION ACTIONS ]...
        5 [ TRANSITION ACTIONS ]...[ end ]
        5 [ ENTRY ACTIONS ]...
        3 [ ENTRY ] 'T/B'...
        0 enter B
        4 [ ENTRY ] 'T/B'...[ end ]
        5 [ ENTRY ACTIONS ]...[ end ]
        5 [ DO ACTIONS ]...
        5 [ DO ACTIONS ]...[ end ]
        5 [ EXECUTING TRIGGER ] completion
        4 [ DOING STATES ] 'T'
        4 [ ACTIVE STATES ] 'T', 'T/B'
        5 [ PROCESSING ] [ TRIGGER ]...[ end ]
        5 [ PROCESSING ] [ Event Queue ]...[ end ]
        """;

    [Fact]
    public void Logs_as_much_of_each_step_as_its_level_asks_for()
    {
        // The same transition is run once per level on a new chart. Charts from earlier passes
        // stay started and share go, so the event is sent through fsm.Trigger to address this one.
        for (var level = 0; level <= 6; level++)
        {
            var fsm = Chart(top =>
            {
                var s = Logged(top.State("S"));
                var t = Logged(top.State("T"));
                // The activity has no end of its own, so leaving A aborts it. That puts 'abort A'
                // ahead of 'exit A' in the expected lines.
                var a = Logged(s.Nest().State("A")).Do(activity => activity.AbortEvent += () => log.Add("abort A"));
                s.Nest().Initial().Transition().Target(a);
                t.Nest().Initial("start").Transition().Target(Logged(t.Nest().State("B")));
                s.Event(go, "out").Effect(() => log.Add("effect")).Target(t);
                return s;
            });
            fsm.Telemetry.LogLevel = level;
            fsm.Telemetry.OnLog += (_, line, _) => log.Add(line);
            // Starting the chart has already logged the entries of S and A, which are not part of
            // the expected transition.
            log.Clear();
            fsm.Trigger(go);
            // The leading digit decides whether a line is expected, and line[2..] cuts off the
            // digit and the space. At level 0 seven lines remain, from the aborted activity to
            // 'enter B'; level 1 expects the same seven, since no line starts with 1. The split
            // relies on LF line endings in this source, as a raw string keeps them.
            Assert.Equal(FromAToB.Split('\n').Where(line => line[0] - '0' <= level).Select(line => line[2..]), log);
        }
    }

    [Fact]
    public void Reports_what_is_wrong_with_a_definition()
    {
        // The tuple is just a way to make two calls in one expression: both run from left to right
        // and the second makes the duplicate.
        Refuses("Duplicated initial vertex", top => (top.Initial(), top.Initial()));
        Refuses("Error, vertex already exist", top => (top.State(id: "x"), top.State(id: "x")));
        Refuses("Error, shallow history must be a sub-state element", top => top.ShallowHistory());
        Refuses("Error, can't have transition", top => top.Final().Transition());
        Refuses("Error, can't have transition", top => top.Terminate().Transition());
        Refuses("Duplicated transition target", top => top.State().Transition().Target(top.Final()).Target(top.Final()));
        // The comparison serves to evaluate both sides in order: the left one gives the state a
        // sub-FSM, then the right one asks the same state, found by its id, for a nested level.
        // The next line does it the other way round.
        Refuses("Error, can't add sub-state to the state with sub-FSM", top => top.State("S", "x").SubFsm() != top.GetState("x")!.Nest());
        Refuses("Error, can't add sub-FSM to the state with sub-state", top => top.State("S", "x").Nest() != top.GetState("x")!.SubFsm());

        // Effect and Target are chained after the call that creates a transition, so a missing one
        // can be noticed only once the definition has ended.
        Refuses("Error, must have effect", top => top.State().Event(go));
        Refuses("Error, must have target", top => top.State().Transition());
        Refuses("Error, can't have more then 1 completion", top => Ways(top.State(), 2, top.Final()));
        Refuses("Error, deferred even can't have condition", top => Deferred(top.State().Event(go).Condition(() => true)));
        Refuses("Error, deferred even can't have target", top => Deferred(top.State().Event(go).Target(top.Final())));

        const string WrongNumber = "Error, invalid number of transitions";
        // Each count lies just outside what the vertex accepts: an initial vertex or
        // synchronization with none, a junction, join or history with two, a choice or fork with
        // one.
        Refuses(WrongNumber, top => top.Initial());
        Refuses(WrongNumber, top => Ways(top.Junction(), 2, top.Final()));
        Refuses(WrongNumber, top => Ways(top.Choice(), 1, top.Final()));
        Refuses(WrongNumber, top => Ways(top.Fork(), 1, top.Final()));
        Refuses(WrongNumber, top => Ways(top.Join(), 2, top.Final()));
        Refuses(WrongNumber, top => top.Synchronization());
        Refuses(WrongNumber, top => Ways(top.State().Nest().ShallowHistory(), 2, top.Final()));
        // A null target leaves the transitions without one. The counts are valid for their
        // vertices here, so that the number check doesn't answer first.
        Refuses("Error, must have target", top => Ways(top.Initial(), 1, null));
        Refuses("Error, must have target", top => Ways(top.Join(), 1, null));
        Refuses("Error, must have target", top => Ways(top.Choice(), 2, null));
        // Ways returns the last transition it made, so the condition lands on that one; for the
        // fork the first stays unconditional.
        Refuses("Error, can't have condition", top => Ways(top.Initial(), 1, top.Final()).Condition(() => true));
        Refuses("Error, can't have condition", top => Ways(top.Fork(), 2, top.Final()).Condition(() => true));
        Refuses("Error, can't have more than 1 transition without condition", top => Ways(top.Choice(), 2, top.Final()));
        // The final vertex belongs to the top level while the history vertex lies inside the
        // state, one level lower.
        Refuses("Error, default shallow history vertex must be at same level as the history vertex itself",
            top => Ways(top.State().Nest().ShallowHistory(), 1, top.Final()));

        // Compares the whole message, so rewording one in the engine breaks its test. The
        // exception has to come out of the constructor, without a start.
        static void Refuses(string problem, Func<FsmEditor, object> define) =>
            Assert.Equal(problem, Assert.Throws<InvalidOperationException>(() => new Fsm(top => define(top))).Message);

        // Adds count transitions by calling itself with one less, and returns the last: Ways(v, 2,
        // t) adds one, then Ways(v, 1, t) adds and returns the second. The count must be at least
        // 1, since the recursion stops at exactly 1.
        static FsmTransition Ways(FsmVertex source, int count, FsmVertex? target)
        {
            var way = source.Transition();
            if (target != null) way.Target(target);
            return count == 1 ? way : Ways(source, count - 1, target);
        }

        static FsmTransition Deferred(FsmTransition way)
        {
            way.Defer();
            return way;
        }
    }

    [Fact]
    public void Keeps_events_with_their_data_until_a_state_takes_them()
    {
        FsmState idle = null!, taking = null!;
        var fsm = Chart(top =>
        {
            idle = top.State("Idle");
            idle.Event(go).Defer();
            idle.Event(back).DeferLastOnly();
            // The assignment inside the argument sets taking before the next line uses it.
            idle.Event(other).Target(taking = top.State("Taking"));
            taking.Events([go, back]).Effect(args => log.Add($"{args.Event} {args.Data<string>()}"));
            return idle;
        });
        // Idle defers all four. DeferLastOnly lets 'new' replace 'old' and take its place after
        // the second go, so Taking receives go with 'first', go without data, then back with
        // 'new'. Missing data is null and prints as nothing, which leaves the trailing space in
        // 'go '.
        go.Trigger("first");
        back.Trigger("old");
        go.Trigger();
        back.Trigger("new");
        Assert.True(fsm.HasDeferred(back));
        other.Trigger();
        Assert.Equal(["go(String) first", "go ", "back(String) new"], log);
        Assert.False(fsm.HasDeferred());
    }

    [Fact]
    public void An_event_from_another_thread_waits_for_the_current_run()
    {
        using var isInside = new AutoResetEvent(false);
        using var mayGoOn = new AutoResetEvent(false);
        Chart(top =>
        {
            var state = top.State("State");
            // Both transitions accept a go without data, and the one declared first takes it. The
            // go with 'queued' fails this condition and falls to the second.
            state.Event(go).Effect(() =>
            {
                isInside.Set();
                mayGoOn.WaitOne();
                // Triggered from within an effect, the event is queued and the call returns at
                // once, so 'first' is logged before 'go(String)'.
                go.Trigger("queued");
                log.Add("first");
            }).Condition(args => args.Data<string>() == null);
            state.Events([go, other]).Effect(args => log.Add($"{args.Event}"));
            return state;
        });
        var first = new Thread(() => go.Trigger());
        first.Start();
        isInside.WaitOne();
        var second = new Thread(() => other.Trigger());
        second.Start();
        // The second thread is held inside Trigger while the first is still in its effect. When
        // released, the first thread also works off its own queued go before other gets its turn.
        Assert.False(second.Join(50));
        mayGoOn.Set();
        // Both threads must have ended before log is read, as a List is not safe to read during
        // writes.
        first.Join();
        second.Join();
        Assert.Equal(["first", "go(String)", "other"], log);
    }

    [Fact]
    public void An_error_ends_the_chart_and_waiting_events_are_taken_after_the_next_start()
    {
        var isBroken = true;
        var fsm = Chart(top =>
        {
            var state = top.State("State");
            // The first effect queues other while go is still being handled, so it is waiting when
            // the second effect throws.
            state.Event(go).Effect(other.Trigger).Effect(() =>
            {
                if (isBroken) throw new ArithmeticException("broken");
                log.Add("go");
            });
            state.Event(other).Effect(() => log.Add("other"));
            return state;
        });
        fsm.TerminateEvent += (error, rest) =>
        {
            log.Add($"{error?.Message}: {string.Join(", ", rest)}");
            // The handler doesn't trigger the remaining events itself; the chart has kept other
            // and takes it after this start, even though go.Trigger still throws to its caller.
            fsm.Start();
        };
        Assert.Throws<ArithmeticException>(go.Trigger);
        Assert.Equal(["broken: other", "other"], log);
        isBroken = false;
        go.Trigger();
        Assert.Equal(["go", "other"], log.TakeLast(2));
    }

    [Fact]
    public void Activities_complete_their_state_or_end_with_it()
    {
        // Made without options, so continuations may run inline within SetResult; the assertions
        // that follow directly count on it.
        var request = new TaskCompletionSource();
        FsmActivity? timer = null;
        FsmEvent? answer = null;
        var fsm = Chart(top =>
        {
            // Asking has two activities, and its completion transition needs both to finish. The
            // request ends with its task or by cancellation, the other when Complete is called.
            var asking = top.State("Asking").Do(async cancellation =>
            {
                try { await request.Task.WaitAsync(cancellation); }
                finally { log.Add($"request ends, cancelled: {cancellation.IsCancellationRequested}"); }
            }).Do(activity =>
            {
                timer = activity;
                answer = activity.Bind(other);
                activity.CompleteEvent += () => log.Add("all complete");
                new Disposable(() => log.Add("disposed")).DisposeWith(activity);
            });
            asking.Event(go).Target(asking);
            asking.Event(other).Effect(() => log.Add("answer"));
            asking.Transition().Target(top.State("Done").Entry(() => log.Add("done")));
            return asking;
        });
        answer!.Trigger();
        // Re-entering Asking overwrites timer and answer with those of the new activity, so the
        // old pair is saved first.
        var left = (timer, answer);
        go.Trigger();
        // The old activity ended with the state's first visit. Completing it or triggering its
        // bound event does nothing, so there is neither a second 'answer' nor a 'done'.
        left.timer!.Complete();
        left.answer.Trigger();
        Assert.Equal(["answer", "request ends, cancelled: True", "disposed"], log);

        log.Clear();
        // One finished activity doesn't leave the state yet. Once the request finishes too, Done
        // is entered first, and then the complete event and the disposal follow.
        timer!.Complete();
        request.SetResult();
        Assert.Equal(["request ends, cancelled: False", "done", "all complete", "disposed"], log);
        Assert.Null(timer.Split());
    }

    [Fact]
    public void An_activity_completed_by_a_callback_waits_for_the_end_of_the_step()
    {
        FsmActivity? work = null;
        Chart(top =>
        {
            var outer = top.State("Outer").Do(activity => work = activity);
            var (a, b) = (outer.Nest().State("A"), outer.Nest().State("B"));
            outer.Nest().Initial().Transition().Target(a);
            // Complete is called in the middle of the step from A to B. The step still runs to its
            // end, effect and entry of B included, before Outer's completion leaves B and enters
            // End.
            a.Exit(() => work!.Complete()).Event(go).Effect(() => log.Add("effect")).Target(b);
            b.Entry(() => log.Add("enter B")).Exit(() => log.Add("leave B"));
            outer.Transition().Target(top.State("End").Entry(() => log.Add("end")));
            return outer;
        });
        go.Trigger();
        Assert.Equal(["effect", "enter B", "leave B", "end"], log);
    }

    [Fact]
    public void An_activity_that_fails_ends_the_chart()
    {
        var request = new TaskCompletionSource();
        var fsm = Chart(top => top.State("State").Do(_ => request.Task).Do(activity => activity.AbortEvent += () => log.Add("aborted")));
        fsm.TerminateEvent += (error, _) => log.Add(error!.Message);
        // No trigger is running that could throw to a caller, so the failure arrives through
        // TerminateEvent, after the other activity of the state was aborted.
        request.SetException(new ArithmeticException("broken"));
        Assert.Equal(["aborted", "broken"], log);
        Assert.False(fsm.Started);
    }

    [Fact]
    public void A_chart_within_a_state_is_checked_when_it_is_entered()
    {
        FsmEditor inner = null!;
        var fsm = Chart(top =>
        {
            var first = top.State("First");
            var outer = top.State("Outer");
            inner = outer.SubFsm();
            inner.EntryPoint("in");
            first.Event(go).Target(top.EntryPoint("in"));
            first.Event(other).Target(outer);
            outer.Transition().Target(top.State("End").Entry(() => log.Add("end")));
            return first;
        });
        // The outer chart is already started, yet the sub-FSM can still be edited because Outer
        // has not been entered. Entering it through 'in' checks it and closes it, so the later
        // inner.State() is refused.
        inner.EntryPoint("in").Transition().Target(inner.State("Inner").Entry(() => log.Add("inner")));
        go.Trigger();
        Assert.Equal(["inner"], log);
        Assert.Equal("Error, the state is closed for editing", Assert.Throws<InvalidOperationException>(() => inner.State()).Message);

        fsm = Chart(top =>
        {
            var outer = top.State("Outer");
            // An initial vertex without a transition is refused by the constructor at the top
            // level, but here it passes until Start enters Outer.
            outer.SubFsm().Initial();
            return outer;
        }, start: false);
        Assert.Equal("Error, invalid number of transitions", Assert.Throws<InvalidOperationException>(() => fsm.Start()).Message);
    }

    [Fact]
    public void Starts_and_stops_only_once()
    {
        var fsm = Chart(top =>
        {
            var state = top.State("State").Do(activity => activity.AbortEvent += () => log.Add("aborted"));
            state.Event(go).Defer();
            state.Event(other).Target(top.Final());
            return state;
        }, start: false);
        fsm.Telemetry.LogLevel = 1;
        fsm.Telemetry.LogCategory = "test";
        fsm.Telemetry.OnLog += (_, line, _) => log.Add(line);
        fsm.EventRejectedEvent += trigger => log.Add($"rejected {trigger}");
        fsm.StopEvent += rest => log.Add($"stopped with {rest.Count}");
        fsm.FinishEvent += rest => log.Add($"finished with {rest.Count}");
        // Stop before a start returns null, and a trigger is rejected rather than kept: the later
        // Stop returns just the one go deferred after the start.
        Assert.Null(fsm.Stop());
        fsm.Trigger(go);
        fsm.Start();
        fsm.Start();
        go.Trigger();
        Assert.Equal([go], fsm.Stop()!);
        // The go handed back by Stop isn't carried into this run. The new go is still deferred
        // when other reaches the final vertex, so it is rejected first and FinishEvent reports 0
        // left.
        fsm.Start();
        go.Trigger();
        other.Trigger();
        Assert.False(fsm.Started);
        // Contains is case-sensitive, so this drops the engine's own upper-case lines and keeps
        // 'aborted' and 'rejected go' from the callbacks.
        Assert.Equal(
        [
            "[ test ] [ ERROR ] - INVALID STOP, FSM NOT STARTED.",
            "rejected go", "[ test ] [ ERROR ] - INVALID TRIGGER 'go'; NOT STARTED.",
            "[ test ] [ ERROR ] - INVALID START, FSM ALREADY STARTED.",
            "aborted", "stopped with 1",
            "aborted", "rejected go", "finished with 0",
        ], log.Where(line => !line.Contains("ABORTED") && !line.Contains("REJECTED")));
    }

    /// <summary>A chart that begins with the given state.</summary>
    static Fsm Chart(Func<FsmEditor, FsmState> define, bool start = true)
    {
        // The initial vertex is created here before define runs, so a definition passed in must
        // not call top.Initial() itself; a second one is refused as a duplicate.
        var fsm = new Fsm(top => top.Initial().Transition().Target(define(top)));
        if (start) fsm.Start();
        return fsm;
    }

    /// <summary>
    /// Returns the state from the chain, so it can wrap a state right where it is defined or used
    /// as a target.
    /// </summary>
    FsmState Logged(FsmState state) => state.Entry(() => log.Add($"enter {state.Name}")).Exit(() => log.Add($"exit {state.Name}"));

    sealed class Disposable(Action dispose) : IDisposable
    {
        public void Dispose() => dispose();
    }
}
