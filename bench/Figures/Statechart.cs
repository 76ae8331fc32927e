namespace GinRummy.Figures;

/// <summary>An event that leads out of three nested states and into three others. Target: under 10 µs.</summary>
static class Statechart
{
    public static void Measure()
    {
        var go = new FsmEvent("go");
        var calls = 0;
        var fsm = new Fsm(top =>
        {
            FsmState Tower(FsmEditor region, int height)
            {
                var state = region.State($"{height}").Entry(() => calls++).Exit(() => calls++);
                if (height > 1) state.Nest().Initial().Transition().Target(Tower(state.Nest(), height - 1));
                return state;
            }
            var (here, there) = (Tower(top, 3), Tower(top, 3));
            top.Initial().Transition().Target(here);
            here.Event(go).Target(there);
            there.Event(go).Target(here);
        });
        fsm.Start();
        Figure.Print("An event through three levels of a statechart", go.Trigger);
    }
}
