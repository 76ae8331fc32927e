using System.Text.Json;

namespace GinRummy.Framework;

/// <inheritdoc cref="IServerTimeService"/>
sealed class ServerTimeService(IGraphQlService graphQl, DateTimeProvider clock, Stage stage) : IServerTimeService
{
    static readonly TimeSpan Timeout = TimeSpan.FromSeconds(10), Pause = TimeSpan.FromSeconds(5);

    readonly ObservableProperty<IServerTime> time = new(new ServerTime(clock, stage.Time), stage.Context);
    Task<IServerTime>? update;
    Task renewal = Task.CompletedTask;

    public IObservableProperty<IServerTime> Time
    {
        get
        {
            if ((Known.HasLapsed || HasFailed) && renewal.IsCompleted) renewal = Renew();
            return time;
        }
    }

    ServerTime Known => (ServerTime)time.Value;

    bool HasFailed => update is { IsCompleted: true, IsCompletedSuccessfully: false };

    public Task<IServerTime> Update() => update is { IsCompleted: false } ? update : update = Ask();

    /// <summary>
    /// The time is read in every frame, so there is a pause after a failure. Otherwise a struggling server would be flooded.
    /// </summary>
    async Task Renew()
    {
        try { await Update(); }
        catch (Exception) { await Task.Delay(Pause, stage.Time); } // The reason is already in the log.
    }

    async Task<IServerTime> Ask()
    {
        using var end = new CancellationTokenSource(Timeout, stage.Time);
        try
        {
            var answer = await graphQl.MakePublicRequest(new GraphQlRequest("{serverUnixTime}"), end.Token);
            using var json = JsonDocument.Parse(answer.Data);
            var timestamp = json.RootElement.GetProperty("data").GetProperty("serverUnixTime").GetDouble();
            // A valid answer is between the years 2001 and 2286.
            if (timestamp is not (>= 1e9 and < 1e10)) throw new FormatException($"The server's time is out of range: {timestamp}");
            Known.Set(timestamp);
            time.OnNext(time.Value);
            return time.Value;
        }
        catch (Exception error)
        {
            Log.Debug($"Error fetching ServerUnixTime! {error.Message}");
            throw;
        }
    }
}

/// <summary>
/// Continues from the time that the server gave, whatever happens to this machine's clock. Until the server has answered, it is this
/// machine's time.
/// </summary>
sealed class ServerTime(DateTimeProvider clock, TimeProvider time) : IServerTime
{
    static readonly TimeSpan Tolerance = TimeSpan.FromSeconds(10);

    (double Timestamp, long Moment, TimeSpan Clock)? known;

    /// <summary>
    /// Whether the server has to be asked again. Counting stops while the machine sleeps, which shows as a difference from the machine's
    /// clock. If somebody has merely set that clock, asking again does no harm.
    /// </summary>
    public bool HasLapsed =>
        known is { } answer && (clock.TimestampNow - answer.Clock - time.GetElapsedTime(answer.Moment)).Duration() > Tolerance;

    public void Set(double timestamp) => known = (timestamp, time.GetTimestamp(), clock.TimestampNow);

    public double GetInterpolatedTime() =>
        known is { } answer ? answer.Timestamp + time.GetElapsedTime(answer.Moment).TotalSeconds : clock.TimestampNow.TotalSeconds;

    public DateTime GetTime() => GetInterpolatedTime().ToDateTime();
}
