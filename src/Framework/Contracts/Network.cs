namespace GinRummy.Framework;

public enum NetworkType { NotReachable, ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork }

public interface INetworkStatus
{
    bool IsOnline { get; }
    NetworkType Type { get; }
}

public interface INetworkStatusService
{
    /// <summary>Whether the network can be reached. Offline until the first check has succeeded.</summary>
    IObservableProperty<INetworkStatus> Status { get; }
}

/// <summary>How long messages take. Zero if there is no connection.</summary>
public interface INetworkQualityMonitor
{
    TimeSpan AveragePingTime { get; }
    TimeSpan LastPingTime { get; }
}
