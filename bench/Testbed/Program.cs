using GinRummy.Testbed;

// A statechart to be played by hand. For one of your own, derive from FsmTestbed and name it here.
return GameWindow.Run("Statechart testbed", window =>
{
    var stage = new Stage(window);
    new FsmTestbedView(stage).Open(new Connection());
    return stage;
});
