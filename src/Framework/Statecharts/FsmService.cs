namespace GinRummy.Framework;

/// <summary>A service whose behaviour is a statechart.</summary>
public interface IFsmService
{
    void DefineFsm(FsmEditor fsm);
}

public static class FsmServices
{
    /// <summary>
    /// Runs other services within a state; several run side by side. The state is complete when all of them are. A service can run only
    /// once in a chart.
    /// </summary>
    public static void Run(this FsmState state, params IReadOnlyList<IFsmService> services)
    {
        if (services is [])
        {
            EngineConsole.Warn($"No Sub-FSM found for state: '{state.Name}'");
            return;
        }
        if (services is [var only])
        {
            if (!state.Fsm.Shared.TryAdd(only, state)) throw new InvalidOperationException($"Duplicate IFsmService: '{only}'");
            state.Name += $"<{only.GetType().Name}>";
            only.DefineFsm(state.SubFsm());
            return;
        }
        var region = state.Nest();
        // A fork and a join need states on both sides.
        var start = region.State("<start>");
        var fork = region.Fork("<fork>");
        region.Initial("<initial>").Transition().Target(start);
        start.Transition().Target(fork);
        var join = region.Join("<join>");
        foreach (var service in services)
        {
            var before = region.State($"<{service.GetType().Name}><start>");
            var part = region.State();
            fork.Transition().Target(before);
            before.Transition().Target(part);
            part.Run(service);
            part.Transition().Target(join);
        }
        var end = region.State("<end>");
        join.Transition().Target(end);
        end.Transition().Target(region.Final("<final>"));
    }
}
