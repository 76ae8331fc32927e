using GinRummy.Testbed;

// A statechart to try out by hand. To use your own, derive from FsmTestbed and create it here.
return GameWindow.Run("Statechart testbed", window =>
{
    var stage = new Stage(window);
    new FsmTestbedView(stage).Open(new Connection());
    return stage;
});
