using System.Text.Json;

namespace GinRummy.Framework.Tests;

public sealed class TrackingTests : IDisposable
{
    const string Main = "/social/rest/gin/tracking/messages", Anonymous = "/social/rest/gin/tracking/anonymousMessages", Probe = "/gen_204";

    readonly Pings pings = new();
    readonly Client client;

    public TrackingTests() => client = new(install: bindings => bindings.Instance<INetworkQualityMonitor>(pings));
    public void Dispose() => client.Dispose();

    ITrackingService Service => client.Get<ITrackingService>();
    string Sent => string.Join(' ',
        client.Server.Events.Select(record => $"{record.GetProperty("event_name")}{record.GetProperty("client_event_id")}"));

    [Fact]
    public void Events_are_sent_together()
    {
        Start();
        Track(20);
        client.Play(1);
        Assert.Equal(20, Bodies(Main).Single().GetArrayLength());
        // After each batch there is a pause, and then a while for the next one to fill.
        client.Play(10);
        Track(3);
        client.Play(9);
        Assert.Single(Bodies(Main));
        client.Play(2);
        Track(1);
        client.Play(20);
        Assert.Equal([JsonValueKind.Array, JsonValueKind.Array, JsonValueKind.Object], Bodies(Main).Select(body => body.ValueKind));
        Assert.Equal(Ids(0, 24), Sent);
    }

    [Fact]
    public void No_event_is_lost_or_sent_twice_while_the_server_is_away()
    {
        Start();
        client.Server.Fail(new(Main) { Status = 503, Times = 100 });
        Track(30);
        client.Play(20);
        client.Restart();
        Start();
        Track(30);
        client.Play(20);
        // This run ends before its last events have been processed.
        Track(2);
        client.Restart();
        client.Server.Heal();
        Start();
        client.Play(60);
        Assert.Equal(Ids(0, 62), Sent);
        Assert.Equal(["NextTrackingEventId", "NextDevTrackingEventId"], client.Storage.Saved.Keys);
    }

    [Fact]
    public void Early_events_wait_for_the_start()
    {
        Service.Track("a", 1);
        Service.TrackAnonymously("b");
        client.Play(30);
        Assert.Equal("", Sent);
        Service.ActivateAnonymous();
        Service.Track("c", 1);
        client.Play(30);
        Assert.Equal("b0", Sent);
        Service.Activate();
        client.Play(30);
        Assert.Equal("b0 a0 c1", Sent);
    }

    [Fact]
    public void An_event_contains_its_own_data_and_that_of_its_kind()
    {
        Start();
        Service.Track("Main", 3, new()
        {
            ["event_name"] = "x", ["a"] = 1, ["b"] = null, ["c"] = true, ["d"] = 0.5f, ["e"] = double.NaN,
            ["f"] = DayOfWeek.Monday, ["g"] = long.MaxValue
        });
        Service.Track("Main", 3, new() { ["message_version"] = 7 });
        Service.TrackDev("Scene_Tracing");
        Service.TrackAnonymously("Anonymous");
        client.Play(30);
        var device = client.Get<Device>();
        Assert.Equal(
        [
            """{"event_name":"Main","a":1,"b":null,"c":true,"d":0.5,"e":"NaN","f":"Monday","g":9223372036854775807,"message_version":3,"tracking_version":"1.0.0","client_event_id":0}""",
            """{"event_name":"Main","message_version":7,"tracking_version":"1.0.0","client_event_id":1}""",
            """{"event_name":"Scene_Tracing","message_version":1,"category":"dev","net":"w","client_event_id":0}""",
            $$"""{"event_name":"Anonymous","message_version":1,"category":"anonymous","guest_id":"{{device.Id}}","device_model":"{{device.Model}}","platform":"Android","app_version":"{{device.AppVersion}}","client_event_id":0}""",
        ], client.Server.Events.OrderByDescending(record => record.GetProperty("event_name").ToString()[0] == 'M')
            .ThenByDescending(record => record.GetProperty("event_name").ToString()).Select(WithoutTimes));
    }

    [Fact]
    public void A_failed_batch_is_sent_again_after_growing_pauses()
    {
        Start();
        client.Server.Fail(new(Main) { Status = 500, Times = 3 });
        Track(20);
        client.Play(20);
        Assert.Equal([2, 4, 6], client.Wire.PausesOf(Main));
        client.Wire.Forget();
        client.Server.Fail(new(Main) { Status = 500 });
        Track(20);
        client.Play(20);
        Assert.Equal([2], client.Wire.PausesOf(Main));
        Assert.Equal(Ids(0, 40), Sent);

        // Anonymous events that the server refuses as unauthorised are dropped, and don't hold up later ones.
        client.Server.Fail(new(Anonymous) { Status = 401 });
        Service.TrackAnonymously("lost");
        client.Play(10);
        Service.TrackAnonymously("found");
        client.Play(10);
        Assert.EndsWith(" found1", Sent);
    }

    [Theory]
    [InlineData(400)]
    [InlineData(413)]
    public void Events_that_the_server_cannot_take_do_not_hold_up_later_ones(int status)
    {
        Start();
        client.Server.Fail(new(Main) { Status = status });
        Track(20);
        client.Play(1);
        Track(2);
        client.Play(20);
        Assert.Equal("Event20 Event21", Sent);
    }

    [Theory]
    [InlineData("offline")]
    [InlineData("background")]
    [InlineData("match")]
    [InlineData("slow")]
    public void Nothing_is_sent_at_the_wrong_time(string time)
    {
        Start();
        Set(true);
        client.Play(70);
        Service.TrackDev("Event");
        client.Play(30);
        Assert.Equal("", Sent);
        Assert.Contains("Event", (string)client.Storage.Saved["PendingDevTrackingEvents"]);
        Set(false);
        client.PlayUntil(() => Sent == "Event0");

        void Set(bool isWrong)
        {
            if (time == "offline" && isWrong) client.Server.Fail(new(Probe) { Status = 200, Times = 1000 });
            else if (time == "offline") client.Server.Heal();
            else if (time == "match") client.Get<LifeCycleHost>().InGamePlay = isWrong;
            else if (time == "slow") pings.AveragePingTime = TimeSpan.FromSeconds(isWrong ? 1 : 0.999);
            else if (isWrong) client.Minimise();
            else client.Restore();
        }
    }

    [Fact]
    public void A_full_queue_takes_no_more_events_and_reports_that_once()
    {
        client.Server.Fail(new(Anonymous) { Status = 500, Times = 1000 });
        Start();
        for (var i = 0; i < 15; i++) Service.TrackAnonymously("Event");
        client.Play(5);
        client.Server.Heal();
        client.Play(30);
        Assert.Equal($"{Ids(0, 9)} Error_Tracing10", Sent);
        Assert.Equal("Anonymous tracking storage is full (9)", client.Server.Events[^1].GetProperty("message").ToString());
        Service.TrackAnonymously("Event");
        client.Play(5);
        Assert.EndsWith("Event16", Sent);
    }

    [Fact]
    public void The_server_sets_the_limits()
    {
        Start();
        var wanted = client.Tracking.main with { batchSize = 2, minPingTime = 201, eventSizeLimit = 130 };
        Service.Configure(new(wanted, default, wanted with { minPingTime = 200 }));
        Service.Track("Event", 1, new() { ["text"] = new string('x', 100) });
        Track(2);
        client.Play(1);
        Assert.Equal(Ids(0, 2), Sent);
        // It also says where reports go, even if nothing else has changed.
        Service.Configure(new(wanted with { url = Anonymous[1..] }, default, default));
        Track(2);
        client.Play(10);
        Assert.Single(Bodies(Anonymous));
    }

    /// <summary>The events on the disk, and those that are sent, together with a new one.</summary>
    [Theory]
    [InlineData("""[{"event_name":"a","client_event_id":3},{"event_name":"b","client_event_id":9}]""", "a3 b9 Event10")]
    [InlineData("""[{"event_name":"a"},{"event_name":"b","client_event_id":"x"}]""", "a4 b5 Event6")]
    [InlineData("""[{"event_name":"a","client_event_id":3}""", "Event4")]
    [InlineData("""[{"event_name":"a"},1]""", "Event4")]
    [InlineData("""[null]""", "Event4")]
    [InlineData("""{}""", "Event4")]
    [InlineData("null", "Event4")]
    public void Damaged_events_on_the_disk_do_no_harm(string stored, string sent)
    {
        client.Storage.SetString("PendingTrackingEvents", stored);
        client.Storage.SetInt("NextTrackingEventId", 4);
        Service.Track("Event", 1);
        Service.Activate();
        client.Play(30);
        Assert.Equal(sent, Sent);
    }

    [Fact]
    public void Statecharts_send_the_developers_at_most_two_hundred_lines()
    {
        var logger = new TrackingFsmLogger(Service, client.Get<IFrequencyFuse>());
        logger.Attach("/src/Service.cs", 5);
        Start();
        for (var i = 0; i < 30; i++) logger.Log(LogLevel.Warn, "line");
        client.Play(30);
        Assert.Equal("Service.cs  W line",
            string.Join(' ', new[] { "source", "type", "message" }.Select(name => client.Server.Events[0].GetProperty(name))));
        for (var i = 0; i < 171; i++) logger.Log(LogLevel.Warn, "line");
        client.Play(3700);
        logger.Log(LogLevel.Warn, "line");
        client.Play(30);
        Assert.InRange(client.Server.Events.Count(record => record.GetProperty("event_name").ToString() == "FSM"), 30, 200);
    }

    void Start()
    {
        Service.Activate();
        client.Play(1);
    }

    void Track(int count)
    {
        for (var i = 0; i < count; i++) Service.Track("Event", 1);
    }

    static string Ids(int first, int count) => string.Join(' ', Enumerable.Range(first, count).Select(id => $"Event{id}"));

    JsonElement[] Bodies(string path) => [.. client.Wire.CallsOf(path).Select(call => JsonDocument.Parse(call.Body).RootElement)];

    static string WithoutTimes(JsonElement record) =>
        $"{{{string.Join(',', record.EnumerateObject().Where(member => !member.Name.EndsWith("timestamp")).Select(member => $"\"{member.Name}\":{member.Value.GetRawText()}"))}}}";

    sealed class Pings : INetworkQualityMonitor
    {
        public TimeSpan AveragePingTime { get; set; }
        public TimeSpan LastPingTime => AveragePingTime;
    }
}
