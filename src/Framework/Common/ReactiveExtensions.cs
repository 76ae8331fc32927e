using R3;

namespace GinRummy.Framework;

/// <summary>For streams that only do their work while somebody is interested in them.</summary>
public static class ReactiveExtensions
{
    /// <summary>Calls back when somebody subscribes for the first time.</summary>
    public static Observable<T> DoOnDemand<T>(this Observable<T> source, Action onDemand)
    {
        var isWanted = 0;
        return source.Do(onSubscribe: () =>
        {
            if (Interlocked.Exchange(ref isWanted, 1) == 0) onDemand();
        });
    }

    /// <summary>
    /// Calls back when the first subscriber comes and when the last one leaves, which also disposes the source. Subscribers who stay until
    /// the source ends don't count as leaving.
    /// </summary>
    public static Observable<T> DoOnDemand<T>(this Observable<T> source, Action? onDemand, Action? onDemandEnd)
    {
        var subscribers = 0;
        return Observable.Create<T>(observer =>
        {
            var hasEnded = false;
            if (Interlocked.Increment(ref subscribers) == 1) onDemand?.Invoke();
            var subscription = source.Do(onCompleted: _ => hasEnded = true).Subscribe(observer);
            return Disposable.Create(() =>
            {
                subscription.Dispose();
                if (hasEnded || Interlocked.Decrement(ref subscribers) != 0) return;
                onDemandEnd?.Invoke();
                (source as IDisposable)?.Dispose();
            });
        });
    }
}
