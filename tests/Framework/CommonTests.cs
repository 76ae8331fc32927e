using Microsoft.Extensions.Time.Testing;
using R3;

namespace GinRummy.Framework.Tests;

public class CommonTests
{
    [Fact]
    public void A_fuse_blows_when_there_are_too_many_calls_within_its_period()
    {
        var time = new FakeTimeProvider();
        var fuse = new FrequencyFuse(new DateTimeProvider(time));
        Assert.Equal("Time limit too short",
            Assert.Throws<InvalidOperationException>(() => fuse.Init(TimeSpan.Zero, 0, "a.cs", 1)).Message);
        Assert.Equal("Volume limit too small",
            Assert.Throws<InvalidOperationException>(() => fuse.Init(TimeSpan.FromHours(1), 0, "a.cs", 1)).Message);
        fuse.Init(TimeSpan.FromHours(1), 3, "a.cs", 1);
        for (var i = 0; i < 10; i++)
        {
            Assert.True(fuse.Load());
            time.Advance(TimeSpan.FromMinutes(20.1));
        }
        Assert.True(fuse.Load());
        Assert.False(fuse.Load());
        time.Advance(TimeSpan.FromDays(1));
        Assert.False(fuse.Load());
        fuse.Reset();
        Assert.True(fuse.Load());
    }

    [Fact]
    public void A_full_queue_drops_its_oldest_items()
    {
        var queue = new CircularQueue<int>(3);
        foreach (var i in Enumerable.Range(1, 4)) queue.Enqueue(i);
        foreach (var item in queue) queue.Enqueue(item + 10);
        Assert.Equal([12, 13, 14], queue);
        queue.Capacity = 1;
        queue.Capacity = 5;
        Assert.Equal(14, queue.Dequeue());
        Assert.Throws<InvalidOperationException>(() => queue.Dequeue());
        Assert.Equal("Capacity", Assert.Throws<ArgumentOutOfRangeException>(() => queue.Capacity = 0).ParamName);
    }

    [Theory]
    [InlineData("2.15.3", 2015003), InlineData("4.7", 4007), InlineData("12", 12), InlineData("1.-2.3", 998003)]
    [InlineData("1.2.3.4", 1003), InlineData("1..2", 1003), InlineData("", 1003), InlineData("1.2b", 1003)]
    public void A_version_is_one_number(string version, int number) =>
        Assert.Equal(number, new ClientVersionService(version).GetClientVersion());

    [Fact]
    public void Timestamps_in_seconds_and_milliseconds_give_the_same_date()
    {
        var date = new DateTime(2026, 1, 15, 20, 0, 0, DateTimeKind.Utc);
        var seconds = (long)date.ToTimestamp().TotalSeconds;
        Assert.True(seconds.ToDateTime().IsEqual(date));
        Assert.True((seconds * 1000).ToDateTime().IsEqual(date));
        // What never ends may have the largest number there is.
        Assert.Equal((9999, 1), (long.MaxValue.ToDateTime().Year, long.MinValue.ToDateTime().Year));
        Assert.True(date.ToLocalTime().IsBefore(date.AddTicks(1)));
        Assert.False(date.IsEqual(date.AddSeconds(2), TimeSpan.FromSeconds(1)));
    }

    [Fact]
    public async Task A_property_reports_its_changes_on_the_main_thread()
    {
        using var test = new GinRummy.Tests.TestStage();
        var property = new ObservableProperty<int>(1, test.Stage.Context);
        var heard = new List<(int, int)>();
        property.Observe().Subscribe(value => heard.Add((value, Environment.CurrentManagedThreadId)));
        await Task.Run(() => property.OnNext(2), TestContext.Current.CancellationToken);
        Assert.Equal(2, property.Value);
        Assert.Empty(heard);
        test.Stage.Post(() => property.OnNext(2));
        test.Frame();
        Assert.Equal([(2, Environment.CurrentManagedThreadId), (2, Environment.CurrentManagedThreadId)], heard);
    }

    [Fact]
    public void A_stream_hears_when_it_is_wanted_and_when_it_no_longer_is()
    {
        var log = new List<string>();
        var source = new Subject<int>();
        var once = source.DoOnDemand(() => log.Add("first"));
        once.Subscribe().Dispose();
        once.Subscribe().Dispose();
        var shared = source.DoOnDemand(() => log.Add("wanted"), () => log.Add("unwanted"));
        var (one, two) = (shared.Subscribe(), shared.Subscribe());
        one.Dispose();
        Assert.Equal(["first", "wanted"], log);
        two.Dispose();
        Assert.Equal("unwanted", log[^1]);
        Assert.True(source.IsDisposed);

        var ending = new Subject<int>();
        using (ending.DoOnDemand(null, () => log.Add("ended")).Subscribe()) ending.OnCompleted();
        Assert.Equal("unwanted", log[^1]);
    }
}
