namespace GinRummy.Framework;

/// <summary>The pause before a retry, in seconds. It grows with each retry, up to a limit.</summary>
public sealed class RequestDelay
{
    readonly float minDelay, maxDelay, delayIncrement;
    float currentDelay;

    public RequestDelay(float minDelay, float maxDelay, float delayIncrement)
    {
        if (minDelay > maxDelay) throw new InvalidOperationException("Invalid minDelay and maxDelay values");
        (this.minDelay, this.maxDelay, this.delayIncrement) = (minDelay, maxDelay, delayIncrement);
        currentDelay = minDelay;
    }

    public float Delay()
    {
        var delay = currentDelay;
        currentDelay = Math.Min(maxDelay, currentDelay + delayIncrement);
        return delay;
    }

    public void Reset() => currentDelay = minDelay;
}
