namespace GinRummy.Game;

/// <summary>The round-trip times in milliseconds at which the network counts as good, and so on.</summary>
sealed record NetworkQualityThresholdConfig
{
    public long good, mediocre, bad, worst;
    public int pingInterval = 5000;
}

partial record VelloranConfiguration { public NetworkQualityThresholdConfig? network_quality_threshold_config; }

enum NetworkQuality { Error, Good, Mediocre, Bad, VeryBad }

/// <summary>
/// Rates the connection by how long messages take: those of the match during a match, and otherwise pushes.
/// </summary>
sealed class NetworkQualityService(Lazy<INetworkQualityMonitor> backupMonitor)
{
    static readonly NetworkQualityThresholdConfig Usual = new() { good = 70, mediocre = 200, bad = 500, worst = 1000 };

    NetworkQualityThresholdConfig threshold = Usual;
    INetworkQualityMonitor? mainMonitor;

    /// <summary>The time between two measurements of the match's connection.</summary>
    public TimeSpan PingInterval => TimeSpan.FromMilliseconds(threshold.pingInterval);

    public void SetMainMonitor(INetworkQualityMonitor monitor) => mainMonitor = monitor;
    public void ClearMainMonitor() => mainMonitor = null;

    /// <summary>Takes the server's limits, in milliseconds. If one is missing, the game uses its own.</summary>
    public void SetThresholds(NetworkQualityThresholdConfig? config)
    {
        var isComplete = config is { good: not 0, mediocre: not 0, bad: not 0, worst: not 0 };
        if (!isComplete) Log.Warn("Received invalid NetworkQualityThresholds");
        threshold = isComplete ? config! : Usual with { pingInterval = (config ?? Usual).pingInterval };
    }

    /// <summary>False before the first answer, and while there is no connection.</summary>
    public bool IsMeasured => Ping > 0;

    double Ping => (mainMonitor?.LastPingTime ?? backupMonitor.Value.AveragePingTime).TotalMilliseconds;

    public NetworkQuality GetNetworkQuality()
    {
        var ping = Ping;
        return ping == 0 ? NetworkQuality.Error
            : ping < threshold.good ? NetworkQuality.Good
            : ping < threshold.mediocre ? NetworkQuality.Mediocre
            : ping < threshold.bad ? NetworkQuality.Bad
            : ping < threshold.worst ? NetworkQuality.VeryBad
            : NetworkQuality.Error;
    }
}

/// <summary>The server says what counts as a good network.</summary>
sealed class SetNetworkThresholdsCommand(NetworkQualityService quality) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) =>
        quality.SetThresholds(action.configuration.network_quality_threshold_config);
}
