namespace GinRummy.Framework;

/// <summary>Three attempts in all.</summary>
public sealed class LimitedRetryStrategy : IRetryStrategy
{
    const int MaxRetries = 3;

    int count;

    public void Next() => count++;
    public bool TryAgain() => count < MaxRetries;
    public float GetDelayInSeconds() => 1;
}

public sealed class ForeverRetryStrategy : IRetryStrategy
{
    public void Next() { }
    public bool TryAgain() => true;
    public float GetDelayInSeconds() => 1;
}
