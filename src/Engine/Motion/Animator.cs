using System.Numerics;

namespace GinRummy.Engine;

/// <summary>
/// Plays a <see cref="Machine"/> on its object. The game sets parameters and waits for states, so every state that is entered reports its
/// entry and, once, its end: even if nothing moves in it, and at the latest when it is left.
/// </summary>
/// <remarks>Hiding the object resets the animator: first state, no parameters, everything where it was before it moved.</remarks>
public sealed class Animator(Machine machine) : Component, IUpdate
{
    readonly Dictionary<string, float> values = [];
    readonly HashSet<string> fired = [], spent = [];
    readonly Dictionary<(SceneObject, Channel), Vector2> rest = [];
    readonly List<(string State, TaskCompletionSource Ended)> waiting = [];
    AnimatorLayer[] layers = [];
    bool begun, changed;

    public Signal<AnimatorState> Entered { get; } = new();

    /// <summary>Raised when a state has at most 0.05 s left.</summary>
    public Signal<AnimatorState> Ended { get; } = new();

    /// <summary>Raised when a state gives way to another one, after its end.</summary>
    public Signal<AnimatorState> Left { get; } = new();

    public float Speed { get; set; } = 1;

    public void SetBool(string name, bool value) => SetFloat(name, value ? 1 : 0);

    public void SetFloat(string name, float value)
    {
        if (!Check(machine.Knows(name), "parameter", name) || GetFloat(name) == value) return;
        values[name] = value;
        changed = true;
        Wake();
    }

    public float GetFloat(string name) => values.GetValueOrDefault(name);

    /// <summary>The trigger stays set until a way out of a state uses it. On a hidden object it is lost.</summary>
    public void SetTrigger(string name)
    {
        if (!Check(machine.Knows(name), "parameter", name) || !Object.IsActive) return;
        fired.Add(name);
        spent.Remove(name);
        changed = true;
        Wake();
    }

    /// <summary>
    /// Sets a trigger. Done when the state that it leads to has ended, or when the object is hidden or gone, so nobody waits forever.
    /// </summary>
    public Task Play(string trigger, string state)
    {
        SetTrigger(trigger);
        if (!fired.Contains(trigger) || !Check(machine.HasState(state), "state", state) || IsDestroyed) return Task.CompletedTask;
        var ended = new TaskCompletionSource();
        waiting.Add((state, ended));
        return ended.Task;
    }

    public void ResetTrigger(string name) => fired.Remove(name);

    public Animator OnEnter(string state, Action action) => Listen(Entered, state, action);
    public Animator OnEnd(string state, Action action) => Listen(Ended, state, action);
    public Animator OnLeave(string state, Action action) => Listen(Left, state, action);

    Animator Listen(Signal<AnimatorState> signal, string state, Action action)
    {
        if (Check(machine.HasState(state), "state", state))
            signal.AddListener(now =>
            {
                if (now.Is(state)) action();
            });
        return this;
    }

    /// <summary>Completes the tasks that wait for the end of a state; without a state, all of them.</summary>
    void Release(AnimatorState? state = null)
    {
        foreach (var entry in waiting.ToArray())
            if (state?.Is(entry.State) != false && waiting.Remove(entry)) entry.Ended.TrySetResult();
    }

    bool Check(bool exists, string kind, string name)
    {
        if (!exists) Stage.Complain($"The animator of {Object} has no {kind} '{name}'");
        return exists;
    }

    /// <summary>False as soon as a listener has hidden the object, even if it has been shown again since.</summary>
    bool IsPlaying => begun && IsRunning;

    protected override void Created()
    {
        foreach (var fault in machine.Faults()) Stage.Complain($"The animator of {Object}: {fault}");
        layers = [.. machine.Layers.Select(layer => new AnimatorLayer(this, layer, new ClipPlayer(Object, rest)))];
    }

    protected override void OnEnabled()
    {
        Wake();
        // By the end of the frame the object has its children, and it has not been drawn yet.
        if (!begun) Stage.AtEndOfFrame(Begin);
    }

    protected override void OnDisabled()
    {
        if (Object.IsActive) return; // Only switched off: it goes on where it stopped.
        begun = false;
        values.Clear();
        fired.Clear();
        foreach (var layer in layers) layer.Reset();
        foreach (var ((node, channel), value) in rest)
            if (!node.IsDestroyed) channel.Set(node, value);
        rest.Clear();
        Release();
    }

    protected override void Destroyed() => Release();

    void Begin()
    {
        if (begun || !IsRunning) return;
        begun = true;
        foreach (var layer in layers)
            if (IsPlaying) layer.Begin();
    }

    void IUpdate.Update(float seconds)
    {
        Begin();
        changed = false;
        var busy = false;
        foreach (var layer in layers)
            if (IsPlaying) busy |= layer.Advance(seconds * Speed);
        if (spent.Count > 0) fired.ExceptWith(spent);
        spent.Clear();
        if (!busy && !changed) Sleep();
    }

    internal bool Holds(Way way)
    {
        foreach (var condition in way.Conditions)
            if (!condition.Holds(GetFloat(condition.Name), fired.Contains(condition.Name))) return false;
        return true;
    }

    /// <summary>Whether a trigger opens the way.</summary>
    internal bool IsFired(Way way) => Array.Exists(way.Conditions, condition => condition.Test == '?' && fired.Contains(condition.Name));

    /// <summary>Uses up the triggers that opened a way, once all layers have seen them.</summary>
    internal void Spend(Way way)
    {
        foreach (var condition in way.Conditions)
            if (condition.Test == '?') spent.Add(condition.Name);
    }

    internal void Tell(Signal<AnimatorState> signal, AnimatorState state)
    {
        try { signal.Invoke(state); }
        catch (Exception error) { Stage.Report(error); }
        if (signal == Ended && waiting.Count > 0) Release(state);
    }
}
