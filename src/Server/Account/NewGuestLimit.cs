namespace GinRummy.Server;

partial class World
{
    public NewGuestLimit NewGuestLimit { get; } = new();
}

/// <summary>
/// Lets in a few new guests at once, and then one each second. Nobody notices that on a machine where people play. But a program could
/// otherwise create so many guests that the game gets slow for good.
/// </summary>
sealed class NewGuestLimit
{
    const int AtOnce = 20;

    static readonly TimeSpan Pause = TimeSpan.FromSeconds(1);

    readonly List<TaskCompletionSource> waiting = [];
    int free = AtOnce;
    bool isCounting;

    /// <summary>Makes room for a crowd.</summary>
    public void Expect(int guests)
    {
        lock (waiting) free += guests;
    }

    /// <summary>Waits for a place.</summary>
    public async Task Admit(CancellationToken cancel)
    {
        var place = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        lock (waiting)
        {
            if (free > 0)
            {
                free--;
                place.SetResult();
            }
            else waiting.Add(place);
            if (!isCounting) _ = Count();
            isCounting = true;
        }
        using var leaving = cancel.Register(() =>
        {
            lock (waiting) waiting.Remove(place);
            place.TrySetCanceled(cancel);
        });
        await place.Task;
    }

    /// <summary>Every second there is a place. Anybody who waits may get it, so that a crowd doesn't keep out whoever comes last.</summary>
    async Task Count()
    {
        while (true)
        {
            await Task.Delay(Pause);
            TaskCompletionSource? next = null;
            lock (waiting)
                if (waiting.Count > 0)
                {
                    next = waiting[Random.Shared.Next(waiting.Count)];
                    waiting.Remove(next);
                }
                else if (++free >= AtOnce)
                {
                    isCounting = false;
                    return;
                }
            next?.TrySetResult();
        }
    }
}
