namespace GinRummy.Game;

/// <summary>
/// Loads something once at a time, and again if somebody has asked for it in the meantime. All who wait get the latest outcome, which is at
/// least as new as what they asked for.
/// </summary>
sealed class Reload
{
    /// <summary>The load that is running, or the last one.</summary>
    public Task Running { get; private set; } = Task.CompletedTask;

    /// <summary>Somebody has asked since the latest load began, or it has failed, so there will be another one.</summary>
    public bool IsOutdated { get; private set; }

    /// <summary>What the running load brings won't do, so there will be another one.</summary>
    public void Repeat() => IsOutdated = true;

    /// <param name="load">Asks the server and takes over its answer. It must not wait for another reload of the same thing.</param>
    public Task Run(Func<Task> load)
    {
        IsOutdated = true;
        return Running.IsCompleted ? Running = Load(load) : Running;
    }

    async Task Load(Func<Task> load)
    {
        while (IsOutdated)
        {
            IsOutdated = false;
            try { await load(); }
            catch (Exception error) when (IsOutdated) { Log.Info($"Loading again after a failure: {error.Message}"); }
        }
    }
}
