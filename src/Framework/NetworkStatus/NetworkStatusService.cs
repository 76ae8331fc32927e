namespace GinRummy.Framework;

/// <param name="ProbingRequest">Sent again and again to find out whether the network can be reached.</param>
/// <param name="AcceptedStatusCodes">With any other answer, the network counts as unreachable.</param>
public sealed record NetworkStatusConfig(WebRequest ProbingRequest, params int[] AcceptedStatusCodes);

/// <summary>
/// Finds out whether the network can be reached by sending requests. Observers are told the first result, and then only changes.
/// </summary>
sealed class NetworkStatusService(IFsmLogger logger, NetworkStatusConfig config, INetworkTester tester, WebRequests web, Stage stage)
    : SupervisedFsmService(logger), INetworkStatusService
{
    const float PauseOnline = 60, PauseOffline = 5;

    readonly FsmEvent evNetworkStatusChange = new(nameof(evNetworkStatusChange));
    readonly ObservableProperty<INetworkStatus> status = new(new NetworkStatus(false, NetworkType.NotReachable), stage.Context);
    readonly Uri? address = Uri.TryCreate(config.ProbingRequest.Url, UriKind.Absolute, out var uri) ? uri : null;
    bool isAnswered, isKnown;

    public IObservableProperty<INetworkStatus> Status => status;

    public override void DefineFsm(FsmEditor fsm)
    {
        var watching = fsm.State("Watching");
        fsm.Initial().Transition().Target(watching);

        var region = watching.Nest();
        var isReachable = region.Choice("Is network reachable?");
        var invalid = region.State("Invalid URL").Entry(() => SetOnline(false)).Entry(() => OnFaulty());
        var checking = region.State("Checking").Do(CheckServer);
        var isSuccess = region.Choice("Is server check success?");
        var success = region.State("Success").Entry(() => SetOnline(true)).Do(cancellation => stage.Delay(PauseOnline, cancellation));
        // Not every system tells that a network is back, so this looks again even if there was none.
        var offline = region.State("Offline").Entry(() => SetOnline(false)).Do(cancellation => stage.Delay(PauseOffline, cancellation));

        region.Initial().Transition().Target(isReachable);
        watching.Event(evNetworkStatusChange).Target(isReachable);
        isReachable.Transition().Condition(() => address == null).Target(invalid);
        // A server on this machine needs no network.
        isReachable.Transition().Condition(() => address!.IsLoopback || tester.IsReachable()).Target(checking);
        isReachable.Transition().Target(offline);
        checking.Transition().Target(isSuccess);
        isSuccess.Transition().Condition(() => isAnswered).Target(success);
        isSuccess.Transition().Target(offline);
        success.Transition().Effect(() => OnHealthy()).Target(isReachable);
        offline.Transition().Effect(() => OnHealthy()).Target(isReachable);
    }

    public override void Initialize()
    {
        tester.Changed += OnNetworkChanged;
        base.Initialize();
    }

    public override void Dispose()
    {
        tester.Changed -= OnNetworkChanged;
        base.Dispose();
    }

    protected override void OnBeforeRestart() => SetOnline(false);

    void OnNetworkChanged() => stage.Post(() =>
    {
        // Connections through the former network are dead, though nothing reports that.
        web.LeaveConnections();
        if (status.Value.IsOnline != tester.IsReachable()) evNetworkStatusChange.Trigger();
    });

    async Task CheckServer(CancellationToken cancellation)
    {
        var response = await web.Send(config.ProbingRequest, cancellation);
        isAnswered = config.AcceptedStatusCodes.Contains(response.StatusCode);
    }

    void SetOnline(bool isOnline)
    {
        if (isKnown && status.Value.IsOnline == isOnline) return;
        isKnown = true;
        status.OnNext(new NetworkStatus(isOnline, isOnline ? tester.GetReachability() : NetworkType.NotReachable));
    }

    sealed record NetworkStatus(bool IsOnline, NetworkType Type) : INetworkStatus;
}
