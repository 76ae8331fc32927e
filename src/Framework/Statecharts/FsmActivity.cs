using System.Runtime.ExceptionServices;

namespace GinRummy.Framework;

/// <summary>
/// Work that a state does while it is active. The state is complete when all its activities are. If it is left before that, they are
/// aborted, and nothing they do afterwards has any effect.
/// </summary>
public sealed class FsmActivity
{
    readonly Group group;

    FsmActivity(Group group) => this.group = group;

    /// <summary>Raised when the whole state is complete.</summary>
    public event Action? CompleteEvent;

    /// <summary>Raised when the state is left before it is complete.</summary>
    public event Action? AbortEvent;

    /// <summary>Raised when this activity is complete, even if others are still running.</summary>
    public event Action? SingleCompleteEvent;

    /// <summary>The event that led to the state.</summary>
    public FsmEvent? Event => group.Event;

    /// <summary>Completed or aborted.</summary>
    public bool IsCompleted { get; private set; }

    public void Complete()
    {
        if (IsCompleted) return;
        IsCompleted = true;
        SingleCompleteEvent?.Invoke();
        group.TryComplete();
    }

    /// <summary>Adds another activity to this state, which then has to be completed too. Null if this one is over.</summary>
    public FsmActivity? Split() => IsCompleted ? null : group.Add();

    /// <summary>An event that only works while this activity runs: for answers that may come too late.</summary>
    public FsmEvent Bind(FsmEvent trigger) => new BoundEvent(trigger, this);

    /// <summary>Disposes something when the state's activities are over.</summary>
    public void Bind(IDisposable disposable)
    {
        if (group.IsOver) disposable.Dispose();
        else group.Disposables.Add(disposable);
    }

    internal void Run(Func<CancellationToken, Task> work)
    {
        var cancellation = new CancellationTokenSource();
        AbortEvent += cancellation.Cancel;
        Await(work(cancellation.Token)).Forget();
    }

    async Task Await(Task work)
    {
        try { await work; }
        catch (OperationCanceledException) when (IsCompleted) { }
        catch (Exception error) when (!IsCompleted)
        {
            group.Fail(error);
            return;
        }
        Complete();
    }

    public override string ToString() => $"[type DoActivity {group.State}]";

    /// <summary>All activities of a state, from entering it to leaving it.</summary>
    internal sealed class Group(FsmState state, FsmEvent? trigger)
    {
        readonly List<FsmActivity> members = [];

        public FsmState State => state;
        public FsmEvent? Event => trigger;
        public List<IDisposable> Disposables { get; } = [];
        public bool IsOver { get; private set; }
        public ExceptionDispatchInfo? Error { get; private set; }

        public void Start(List<Action<FsmActivity>> work)
        {
            // All of them exist before the first one runs, so that it can't complete the state on its own.
            foreach (var _ in work) Add();
            for (var i = 0; i < work.Count; i++) work[i](members[i]);
        }

        public FsmActivity Add()
        {
            var member = new FsmActivity(this);
            members.Add(member);
            return member;
        }

        public void TryComplete()
        {
            if (IsOver || members.Exists(member => !member.IsCompleted)) return;
            try { state.Fsm.Finish(this); }
            finally { End(member => member.CompleteEvent); }
        }

        public void Fail(Exception error)
        {
            Error = ExceptionDispatchInfo.Capture(error);
            state.Fsm.Finish(this);
        }

        public void Abort() => End(member => member.AbortEvent);

        void End(Func<FsmActivity, Action?> what)
        {
            if (IsOver) return;
            IsOver = true;
            foreach (var member in members)
            {
                member.IsCompleted = true;
                what(member)?.Invoke();
            }
            foreach (var disposable in Disposables) disposable.Dispose();
        }
    }

    sealed class BoundEvent(FsmEvent trigger, FsmActivity activity) : FsmEvent(trigger, null)
    {
        private protected override void Fire(FsmEvent occurrence)
        {
            if (!activity.IsCompleted) base.Fire(occurrence);
            else activity.group.State.Fsm.Telemetry.Warn($"TRIGGER '{this}' bound to [ {activity.group.State} ] is rejected as expired");
        }
    }
}

public static class FsmActivityExtensions
{
    /// <summary>Disposes it when the state's activities are over.</summary>
    public static T DisposeWith<T>(this T disposable, FsmActivity activity) where T : IDisposable
    {
        activity.Bind(disposable);
        return disposable;
    }
}
