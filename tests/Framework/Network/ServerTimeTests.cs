using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Framework.Tests;

public sealed class ServerTimeTests
{
    [Fact]
    public void The_servers_clock_counts_rather_than_this_machines()
    {
        var server = new FakeTimeProvider(new DateTimeOffset(2026, 1, 16, 20, 0, 0, TimeSpan.Zero));
        using var client = new Client(options => options with { Time = server });
        var time = client.Get<IServerTimeService>();
        client.Server.Fail(new("serverUnixTime") { Status = 500 });
        Assert.Throws<ResponseException>(() => client.Finish(time.Update()));
        foreach (var absurd in new[] { "1e300", "-1", "1768500000000", "\"soon\"" })
        {
            client.Server.Fail(new("serverUnixTime") { Status = 200, Body = $$$"""{"data":{"serverUnixTime":{{{absurd}}}}}""" });
            Assert.ThrowsAny<Exception>(() => client.Finish(time.Update()));
        }
        Assert.Equal(new DateTime(2026, 1, 15, 20, 0, 0, DateTimeKind.Utc), time.Time.Value.GetTime().ToUniversalTime(),
            TimeSpan.FromSeconds(5));

        client.Finish(Task.WhenAll(time.Update(), time.Update()));
        Assert.Equal(6, client.Wire.CallsOf("/public").Length);
        var start = server.GetUtcNow().ToUnixTimeSeconds();
        Assert.Equal(start, time.Time.Value.GetInterpolatedTime(), 0.5);
        client.Play(30);
        Assert.Equal(start + 30, time.Time.Value.GetInterpolatedTime(), 0.5);
    }

    [Fact]
    public void The_server_is_asked_again_after_the_machine_has_slept()
    {
        var wall = new FakeTimeProvider(new DateTimeOffset(2026, 1, 15, 20, 0, 0, TimeSpan.Zero));
        using var client = new Client(options => options with { Time = wall }, bindings => bindings.Instance(new DateTimeProvider(wall)));
        var time = client.Get<IServerTimeService>();
        client.Finish(time.Update());
        client.Play(1);
        Assert.Equal(wall.GetUtcNow().ToUnixTimeSeconds(), time.Time.Value.GetInterpolatedTime(), 2.0);
        client.Play(1);
        Assert.Single(client.Wire.CallsOf("/public"));
        wall.Advance(TimeSpan.FromHours(8));
        _ = time.Time;
        client.Play(1);
        Assert.Equal(wall.GetUtcNow().ToUnixTimeSeconds(), time.Time.Value.GetInterpolatedTime(), 2.0);

        // The game reads the time in every frame. That must not flood a struggling server.
        wall.Advance(TimeSpan.FromHours(8));
        client.Wire.Forget();
        client.Server.Fail(new("serverUnixTime") { Status = 500, Times = 1000 });
        for (var end = client.Now + 60; client.Now < end; client.Play(0.1)) _ = time.Time;
        Assert.InRange(client.Wire.CallsOf("/public").Length, 2, 13);
        client.Server.Heal();
        client.PlayUntil(() => Math.Abs(wall.GetUtcNow().ToUnixTimeSeconds() - time.Time.Value.GetInterpolatedTime()) < 2);
    }

    [Fact]
    public void A_request_to_a_slow_server_is_given_up_and_repeated()
    {
        var server = new FakeTimeProvider(new DateTimeOffset(2026, 1, 16, 20, 0, 0, TimeSpan.Zero));
        using var client = new Client(options => options with { Time = server });
        var time = client.Get<IServerTimeService>();
        client.Wire.Silent = "/public";
        Assert.ThrowsAny<OperationCanceledException>(() => client.Finish(time.Update()));
        Assert.Equal(10, client.Now, 0.2);
        client.Wire.Silent = null;
        client.PlayUntil(() => Math.Abs(server.GetUtcNow().ToUnixTimeSeconds() - time.Time.Value.GetInterpolatedTime()) < 10);
    }
}
