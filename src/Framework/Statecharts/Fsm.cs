using System.Runtime.ExceptionServices;

namespace GinRummy.Framework;

/// <summary>
/// A statechart: states within states, some side by side, that react to events. Services whose behaviour depends on what happened before
/// are written as statecharts.
/// </summary>
/// <example><code>
/// new Fsm(top =>
/// {
///     var offline = top.State("Offline");
///     var online = top.State("Online").Do(ReadMessages).Exit(CloseSocket);
///     top.Initial().Transition().Target(offline);
///     offline.Event(connected).Condition(IsSignedIn).Target(online);
///     online.Event(lost).Target(offline);
/// }).Start();
/// </code></example>
/// <remarks>
/// Any thread may start, trigger and stop it; threads wait for each other. Events triggered by callbacks are taken once the callbacks are
/// done.
/// </remarks>
public sealed partial class Fsm : IDisposable
{
    readonly Lock interaction = new();
    readonly List<FsmVertex> vertices = [];
    object context = new();
    bool isRunning;
    int vertexCount;

    /// <param name="define">Defines the vertices and the transitions between them.</param>
    public Fsm(Action<FsmEditor> define)
    {
        var editor = new FsmEditor(this, null);
        define(editor);
        editor.Close();
        CheckRegion(null);
    }

    /// <summary>Raised for an event that no active state reacts to.</summary>
    public event Action<FsmEvent>? EventRejectedEvent;

    /// <summary>
    /// The chart has reached its final vertex. This and the next two events also pass on the events that were still waiting.
    /// </summary>
    public event Action<IReadOnlyList<FsmEvent>>? FinishEvent;

    /// <summary>The chart was stopped from outside.</summary>
    public event Action<IReadOnlyList<FsmEvent>>? StopEvent;

    /// <summary>
    /// The chart was terminated, by an error if there was one. When it is started again, it takes the events that were waiting.
    /// </summary>
    public event Action<Exception?, IReadOnlyList<FsmEvent>>? TerminateEvent;

    public bool Started { get; private set; }
    public FsmTelemetry Telemetry { get; } = new();
    public IReadOnlyList<FsmVertex> Vertices => vertices;

    /// <summary>All events that some state reacts to.</summary>
    public IEnumerable<FsmEvent> Events =>
        vertices.SelectMany(vertex => vertex.Transitions).SelectMany(transition => transition.Events).Distinct();

    /// <summary>The event that is being processed.</summary>
    internal FsmEvent? Current { get; set; }

    internal FsmArgs Args => new(this, Current);
    internal bool HasFinished { get; set; }
    internal bool HasTerminated { get; set; }
    internal FsmVertex? Initial { get; set; }
    internal Dictionary<object, FsmVertex> Shared { get; } = [];

    internal int NextVertexId() => vertexCount++;
    internal void Add(FsmVertex vertex) => vertices.Add(vertex);

    internal void CheckRegion(FsmState? around)
    {
        foreach (var vertex in vertices)
            if (vertex.Parent == around) vertex.Check();
    }

    /// <param name="contextLock">Held while states change, so that code which locks it too sees the chart at rest.</param>
    public void Start(object? contextLock = null) => Run("[ START ]", () =>
    {
        if (Started)
        {
            Telemetry.Error("INVALID START, FSM ALREADY STARTED.");
            return false;
        }
        queue.Clear();
        Current = null;
        (HasTerminated, HasFinished) = (false, Initial == null);
        if (Initial == null) return true;
        Started = true;
        context = contextLock ?? context;
        Initial.Prepare();
        Initial.Enter(new(this));
        TakeCompletions();
        return true;
    });

    /// <summary>Passes an event to this chart only.</summary>
    public void Trigger(FsmEvent? trigger)
    {
        if (trigger == null) Telemetry.Error("INVALID TRIGGER null.");
        else Run(null, () =>
        {
            if (!Started)
            {
                EventRejectedEvent?.Invoke(trigger);
                Telemetry.Error($"INVALID TRIGGER '{trigger}'; NOT STARTED.");
                return false;
            }
            queue.Enqueue(trigger);
            Telemetry.Log(2, $"[ TRIGGER ]  '{trigger}'");
            return true;
        });
    }

    /// <summary>An activity has ended, which may complete its state.</summary>
    internal void Finish(FsmActivity.Group activity) => Run("[ PROCESSING ] [ DO ACTIVITY ]", () =>
    {
        if (Started) ended.Enqueue(activity);
        else Telemetry.Error("INVALID DO ACTIVITY COMPLETE, FSM NOT STARTED.");
        return Started;
    });

    /// <summary>
    /// Aborts all activities without calling any exit callbacks. Returns the events that were still waiting, or null if the chart wasn't
    /// started.
    /// </summary>
    public IReadOnlyList<FsmEvent>? Stop()
    {
        lock (interaction)
        {
            if (!Started)
            {
                Telemetry.Error("INVALID STOP, FSM NOT STARTED.");
                return null;
            }
            var rest = deferred.ToArray();
            deferred.Clear();
            if (Halt())
            {
                Telemetry.Log(5, $"[ STOP ]");
                StopEvent?.Invoke(rest);
            }
            return rest;
        }
    }

    public void Dispose()
    {
        if (Started) Stop();
        foreach (var trigger in Events) trigger.RemoveUser(this);
    }

    /// <param name="begin">Gives the run its work; false if there is none.</param>
    void Run(string? part, Func<bool> begin)
    {
        Exception? failure = null;
        Action tell;
        lock (interaction)
        {
            Telemetry.Begin(part);
            if (isRunning)
            {
                // This was called by a callback. The run that made that call does the new work too.
                if (begin()) Telemetry.End(part);
                return;
            }
            isRunning = true;
            try
            {
                if (!begin()) return;
                RunToCompletion();
                Telemetry.End(part);
                HasTerminated |= vertices.Exists(vertex => vertex.IsStuck);
            }
            catch (Exception error) { failure = error; }
            finally { isRunning = false; }
            if (failure == null && !HasTerminated && !HasFinished) return;
            tell = End(failure);
        }
        tell();
        if (failure != null) ExceptionDispatchInfo.Throw(failure);
    }

    /// <summary>Ends the chart. Returns the call that raises the events, to be made when listeners may use the chart again.</summary>
    Action End(Exception? failure)
    {
        Halt();
        deferred.AddRange(queue);
        queue.Clear();
        var rest = deferred.ToArray();
        var hasTerminated = HasTerminated || failure != null;
        var hasFinished = HasFinished && failure == null;
        if (hasTerminated) Telemetry.Log(5, $"[ TERMINATE ]");
        if (hasFinished) Telemetry.Log(5, $"[ FINISH ]");
        if (hasFinished) deferred.Clear();
        return () =>
        {
            if (hasTerminated) TerminateEvent?.Invoke(failure, rest);
            if (hasFinished) FinishEvent?.Invoke(rest);
        };
    }

    /// <summary>Makes all vertices inactive; false if they already were.</summary>
    bool Halt()
    {
        Started = false;
        var wasActive = vertices.Exists(vertex => vertex.Status != FsmStatus.Inactive);
        foreach (var vertex in vertices)
            try { vertex.Stop(); }
            catch (Exception error) { Log.Error(error.ToString()); } // One activity that fails to end must not stop the others from ending.
        return wasActive;
    }
}
