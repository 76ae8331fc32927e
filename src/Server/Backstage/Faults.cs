using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Something that goes wrong on purpose, to see how the client copes.</summary>
/// <param name="Call">The beginning of a path, such as "/version", or a field of a GraphQL query, such as "configuration".</param>
public sealed record Fault(string Call)
{
    /// <summary>How many calls it spoils.</summary>
    public int Times { get; init; } = 1;

    /// <summary>Sent instead of the right answer. 0 cuts the connection. Without a status the right answer is sent, only late.</summary>
    public int? Status { get; init; }

    public string? Body { get; init; }

    /// <summary>How long to wait before answering. With <see cref="Timeout.InfiniteTimeSpan"/> there is no answer at all.</summary>
    public TimeSpan Delay { get; init; }
}

/// <summary>All faults that have yet to strike.</summary>
sealed class Faults
{
    readonly List<(Fault Fault, int Left)> ahead = [];
    CancellationTokenSource healing = new();

    /// <summary>No fault is waiting for its call any more.</summary>
    public bool HaveStruck { get { lock (ahead) return ahead.Count == 0; } }

    public void Add(Fault fault)
    {
        lock (ahead) ahead.Add((fault, fault.Times));
    }

    /// <summary>Forgets all faults. Calls that are held back get their right answer.</summary>
    public void Heal()
    {
        CancellationTokenSource before;
        lock (ahead)
        {
            ahead.Clear();
            (before, healing) = (healing, new());
        }
        before.Cancel();
    }

    /// <summary>Applies the next fault that is meant for this call.</summary>
    /// <returns>Whether the fault has answered the call.</returns>
    public async Task<bool> Strike(HttpContext context, Func<string, bool> isMeant)
    {
        if (Take(isMeant) is not var (fault, healed)) return false;
        context.Note("(a fault on purpose)");
        using (var release = CancellationTokenSource.CreateLinkedTokenSource(context.RequestAborted, healed))
            try { await Task.Delay(fault.Delay, release.Token); }
            catch (OperationCanceledException) when (!context.RequestAborted.IsCancellationRequested) { return false; }
        if (fault.Status == 0) context.Abort();
        else if (fault.Status != null || fault.Body != null)
        {
            context.Response.StatusCode = fault.Status ?? StatusCodes.Status200OK;
            await context.Response.WriteAsync(fault.Body ?? "", context.RequestAborted);
        }
        else return false;
        return true;
    }

    (Fault, CancellationToken)? Take(Func<string, bool> isMeant)
    {
        lock (ahead)
        {
            var index = ahead.FindIndex(next => isMeant(next.Fault.Call));
            if (index < 0) return null;
            var (fault, left) = ahead[index];
            if (left > 1) ahead[index] = (fault, left - 1);
            else ahead.RemoveAt(index);
            return (fault, healing.Token);
        }
    }
}
