namespace GinRummy.Framework;

/// <summary>
/// Defines a region of a statechart: the top level, or the inside of a state. First make the vertices, then the transitions between them,
/// which may lead from one region to another. When an event arrives, the vertices defined last are checked first.
/// </summary>
public sealed class FsmEditor
{
    readonly FsmState? parent;
    bool isClosed;

    internal FsmEditor(Fsm fsm, FsmState? parent) => (Fsm, this.parent) = (fsm, parent);

    /// <summary>The chart that is being defined. It can be started when its definition is complete.</summary>
    public Fsm Fsm { get; }

    /// <param name="id">Identifies the state for <see cref="GetState"/>, in all regions of the chart.</param>
    public FsmState State(string? name = null, object? id = null)
    {
        if (id != null && Fsm.Shared.ContainsKey(id)) throw new InvalidOperationException("Error, vertex already exist");
        return Share(id, Add(new FsmState(Fsm, parent, name)));
    }

    /// <summary>Where the region starts.</summary>
    public FsmVertex Initial(string? name = null)
    {
        if (parent == null && Fsm.Initial != null) throw new InvalidOperationException("Duplicated initial vertex");
        var initial = Add(new FsmPseudoState(Fsm, parent, name, isChoice: false));
        if (parent == null) Fsm.Initial = initial;
        else parent.Initial = initial;
        return initial;
    }

    /// <summary>Where the region ends.</summary>
    public FsmVertex Final(string? name = null) => Add(new FsmFinal(Fsm, parent, name));

    /// <summary>Ends the whole chart. Whoever supervises its service starts it again.</summary>
    public FsmVertex Terminate(string? name = null) => new FsmTerminate(Fsm, name);

    /// <summary>Takes the first transition whose conditions hold; the one without conditions is tried last.</summary>
    public FsmVertex Choice(string? name = null) => Add(new FsmPseudoState(Fsm, parent, name, isChoice: true));

    /// <summary>Merges several transitions into one.</summary>
    public FsmVertex Junction(string? name = null) => Add(new FsmPseudoState(Fsm, parent, name, isChoice: false));

    /// <summary>Enters several states, which are then active side by side.</summary>
    public FsmVertex Fork(string? name = null) => Synchronization(name, 2, int.MaxValue);

    /// <summary>Continues when all states that lead here are complete.</summary>
    public FsmVertex Join(string? name = null) => Synchronization(name, 1, 1);

    /// <summary>A join and a fork in one.</summary>
    public FsmVertex Synchronization(string? name = null) => Synchronization(name, 1, int.MaxValue);

    /// <summary>Leads to the state of this region that was active last.</summary>
    public FsmVertex ShallowHistory(string? name = null) =>
        Add(new FsmShallowHistory(Fsm,
            parent ?? throw new InvalidOperationException("Error, shallow history must be a sub-state element"), name));

    /// <summary>A junction that is shared by charts defined in different places. The first call creates it.</summary>
    public FsmVertex EntryPoint(object id, string? name = null)
    {
        var point = Fsm.Shared.GetValueOrDefault(id) ?? Share(id, Junction());
        point.Name = name ?? point.Name;
        return point;
    }

    /// <summary>The same as <see cref="EntryPoint"/>, for transitions that lead out.</summary>
    public FsmVertex ExitPoint(object id, string? name = null) => EntryPoint(id, name);

    /// <summary>The state that was made with this id, if there is one.</summary>
    public FsmState? GetState(object id) => (FsmState?)Fsm.Shared.GetValueOrDefault(id);

    internal void Close() => isClosed = true;

    FsmVertex Synchronization(string? name, int least, int most) => Add(new FsmSynchronization(Fsm, parent, name, least, most));

    T Add<T>(T vertex) where T : FsmVertex
    {
        if (isClosed) throw new InvalidOperationException("Error, the state is closed for editing");
        Fsm.Add(vertex);
        parent?.SetComposite();
        return vertex;
    }

    T Share<T>(object? id, T vertex) where T : FsmVertex
    {
        if (id != null) Fsm.Shared.Add(id, vertex);
        return vertex;
    }
}
