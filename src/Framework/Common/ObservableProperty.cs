using R3;

namespace GinRummy.Framework;

/// <summary>A value that others can watch.</summary>
public interface IObservableProperty<T>
{
    T Value { get; }

    /// <summary>Tells each later value, on the main thread.</summary>
    Observable<T> Observe();
}

/// <param name="main">The main thread; by default the thread that makes the property.</param>
public sealed class ObservableProperty<T>(T value, SynchronizationContext? main = null) : IObservableProperty<T>
{
    readonly SynchronizationContext? main = main ?? SynchronizationContext.Current;
    readonly Subject<T> subject = new();

    public T Value { get; private set; } = value;

    public Observable<T> Observe() => subject;

    /// <summary>Sets the value and notifies all observers, even if it is the same as before.</summary>
    public void OnNext(T value)
    {
        Value = value;
        if (main == null || main == SynchronizationContext.Current) subject.OnNext(value);
        else main.Post(_ => subject.OnNext(value), null);
    }
}
