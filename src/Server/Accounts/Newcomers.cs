namespace GinRummy.Server;

partial class World
{
    public Newcomers Newcomers { get; } = new();
}

/// <summary>
/// Lets in a few new guests at once, and then one each second. The others wait. Nobody notices that on a machine where people play, but a
/// program could create so many guests that the game gets slow for good.
/// </summary>
sealed class Newcomers
{
    const int AtOnce = 20, Pause = 1000;

    readonly SemaphoreSlim places = new(AtOnce);

    /// <summary>When the last of the places that are taken is free again, in milliseconds.</summary>
    long free;

    /// <summary>Makes places for a crowd.</summary>
    public void Expect(int guests) => places.Release(guests);

    public async Task Admit(CancellationToken cancel)
    {
        await places.WaitAsync(cancel);
        _ = Return();
    }

    async Task Return()
    {
        int pause;
        lock (places)
        {
            var now = Environment.TickCount64;
            free = Math.Max(free, now) + Pause;
            pause = (int)(free - now);
        }
        await Task.Delay(pause);
        places.Release();
    }
}
