using System.Text.Json;

namespace GinRummy.Framework;

/// <inheritdoc cref="IServerTimeService"/>
sealed class ServerTimeService(IGraphQlService graphQl, DateTimeProvider clock, Stage stage) : IServerTimeService
{
    static readonly TimeSpan timeout = TimeSpan.FromSeconds(10);

    readonly ObservableProperty<IServerTime> time = new(new ServerTime(clock, stage.Time), stage.Context);
    Task<IServerTime>? update;

    public IObservableProperty<IServerTime> Time => time;

    public Task<IServerTime> Update() => update is { IsCompleted: false } ? update : update = Ask();

    async Task<IServerTime> Ask()
    {
        using var end = new CancellationTokenSource(timeout, stage.Time);
        try
        {
            var answer = await graphQl.MakePublicRequest(new GraphQlRequest("{serverUnixTime}"), end.Token);
            using var json = JsonDocument.Parse(answer.Data);
            ((ServerTime)time.Value).Set(json.RootElement.GetProperty("data").GetProperty("serverUnixTime").GetDouble());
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

/// <summary>Counts on from what the server said, whatever happens to the clock of this machine. Until then it is this machine's.</summary>
sealed class ServerTime(DateTimeProvider clock, TimeProvider time) : IServerTime
{
    (double Timestamp, long Moment)? known;

    public void Set(double timestamp) => known = (timestamp, time.GetTimestamp());

    public double GetInterpolatedTime() =>
        known is var (timestamp, moment) ? timestamp + time.GetElapsedTime(moment).TotalSeconds : clock.TimestampNow.TotalSeconds;

    public DateTime GetTime() => GetInterpolatedTime().ToDateTime();
}
