using System.Collections;

namespace GinRummy.Game.Tests;

public sealed class UtilTests : IDisposable
{
    readonly TestStage test = new();
    public void Dispose() => test.Dispose();

    [Fact]
    public void Released_views_are_reused_in_order()
    {
        var factory = new TemplateFactory<Button>(parent => parent.Add<Button>("Tile").At(5, 7));
        var (first, second) = (factory.Get(test.Canvas), factory.Get(test.Canvas));
        factory.Release(first);
        factory.Release(second);
        Assert.False(first.IsRunning);
        var shelf = test.Canvas.Add("Shelf").At(100, 100);
        Assert.Same(first, factory.Get(shelf));
        Assert.Same(second, factory.Get(shelf));
        Assert.True(first.IsRunning);
        Assert.Equal((shelf, new(5, 7)), (first.Object.Parent, first.Object.Position));
    }

    [Theory]
    [InlineData(10, 2.0), InlineData(0.5, 0.5)]
    public void A_wait_ends_after_its_seconds_or_when_its_condition_holds(double holdsAfter, double ends)
    {
        var ended = 0.0;
        test.Stage.Routines.Start(Run());
        test.Play(3);
        Assert.Equal(ends, ended, 0.03);

        IEnumerator Run()
        {
            yield return new WaitForSecondsOrUntil(test.Stage, 2, () => test.Stage.Now > holdsAfter);
            ended = test.Stage.Now;
        }
    }

    [Fact]
    public void The_last_page_may_be_shorter_and_all_pages_count()
    {
        var pager = new Pager<int>(3, Enumerable.Range(1, 7));
        Assert.Equal([[1, 2, 3], [4, 5, 6], [7]], pager);
        for (var i = 0; i < pager.NumberPages; i++)
        {
            Assert.False(pager.AreAllPagesLoaded());
            pager.SetPageComplete();
        }
        Assert.True(pager.AreAllPagesLoaded());
        Assert.True(new Pager<int>(3, []).AreAllPagesLoaded());
    }

    [Theory]
    [InlineData(1, 1), InlineData(86_400, 1), InlineData(86_401, 2), InlineData(0, 0), InlineData(-5, 0)]
    public void Days_are_rounded_up(long seconds, int days) =>
        Assert.Equal(days, TimerUtil.TimeSpanInDays(1_000_000 + seconds, 1_000_000));

    [Theory]
    [InlineData(null, "blocked"), InlineData("00000000-0000-0000-0000-000000000000", "blocked"), InlineData("00a0-1", "allowed")]
    public void An_advertising_id_of_zeros_does_not_count(string? id, string status) => Assert.Equal(status, PlatformUtil.GetIdfaStatus(id));
}
