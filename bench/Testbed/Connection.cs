namespace GinRummy.Testbed;

/// <summary>
/// A client that connects, sends, and tries again when the server doesn't answer. Messages that it can't send yet are sent later.
/// </summary>
sealed class Connection : FsmTestbed
{
    readonly FsmEvent connect = new("connect"), send = new("send"), lose = new("lose"), quit = new("quit");

    bool DoesServerAnswer => View.GetSlider(0).GetValue() is true;

    public override void DefineFsm(FsmEditor fsm)
    {
        var client = fsm.State("Client");
        var region = client.Nest();
        var offline = region.State("Offline");
        var connecting = region.State("Connecting").Do(activity => View.AddDoActivity(activity, "connect"));
        var answer = region.Choice("Answer?");
        var online = region.State("Online");
        var waiting = region.State("Waiting").Do(cancellation => View.AddRoutineDoActivity("wait", cancellation));

        fsm.Initial().Transition().Target(client);
        region.Initial().Transition().Target(offline);
        client.Event(send).Defer();
        client.Event(quit).Target(fsm.Final());
        offline.Event(connect).Target(connecting);
        connecting.Transition().Target(answer);
        answer.Transition("yes").Condition(() => DoesServerAnswer).Target(online);
        answer.Transition("no").Target(waiting);
        waiting.Transition().Target(connecting);
        online.Event(send).Effect(() => View.Write("Sent"));
        online.Event(lose).Target(offline);
    }

    public override void Setup()
    {
        View.GetSlider(0).SetValueMap<bool>();
        View.GetSlider(0).SetLabel("Server answers");
        View.AddAction(() => View.GetSlider(0).Animate(100, 300).Forget(), "Server up");
    }
}
