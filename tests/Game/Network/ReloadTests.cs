namespace GinRummy.Game.Tests;

public sealed class ReloadTests
{
    readonly Reload reload = new();
    readonly List<TaskCompletionSource> loads = [];

    Task Ask() => reload.Run(() =>
    {
        loads.Add(new());
        return loads[^1].Task;
    });

    [Fact]
    public void Whoever_asks_during_a_load_gets_a_newer_one_and_shares_it()
    {
        Task[] waiting = [Ask(), Ask(), Ask()];
        Assert.Single(loads);
        loads[0].SetResult();
        Assert.Equal((2, false), (loads.Count, waiting.Any(task => task.IsCompleted)));
        loads[1].SetResult();
        Assert.All(waiting, task => Assert.True(task.IsCompletedSuccessfully));
        Assert.Equal((2, false), (loads.Count, Ask().IsCompleted));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public void A_failure_is_told_unless_a_newer_load_succeeds(bool succeeds)
    {
        Task[] waiting = [Ask(), Ask()];
        loads[0].SetException(new ResponseException("down"));
        if (succeeds) loads[1].SetResult();
        else loads[1].SetException(new ResponseException("still down"));
        Assert.All(waiting, task => Assert.Equal(succeeds ? null : "still down", task.Exception?.InnerException!.Message));
        // After a failure the next one who asks gets a load as well.
        Assert.False(Ask().IsCompleted);
    }
}
