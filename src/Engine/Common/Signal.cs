namespace GinRummy.Engine;

/// <summary>
/// Calls its listeners in turn, also if the same one was added twice; one removal then ends both. Listeners may come and go while the
/// signal is raised: that raise still reaches those who listened when it began.
/// </summary>
public class Signal
{
    Action? listeners;

    public void AddListener(Action listener) => listeners += listener;
    public void RemoveListener(Action listener) => listeners = (Action?)Delegate.RemoveAll(listeners, listener);
    public void RemoveAllListeners() => listeners = null;
    public void Invoke() => listeners?.Invoke();

    /// <summary>Done the next time the signal is raised.</summary>
    public Task Next()
    {
        var next = new TaskCompletionSource();
        AddListener(Hear);
        return next.Task;

        void Hear()
        {
            RemoveListener(Hear);
            next.TrySetResult();
        }
    }
}

/// <inheritdoc cref="Signal"/>
public class Signal<T>
{
    Action<T>? listeners;

    public void AddListener(Action<T> listener) => listeners += listener;
    public void RemoveListener(Action<T> listener) => listeners = (Action<T>?)Delegate.RemoveAll(listeners, listener);
    public void RemoveAllListeners() => listeners = null;
    public void Invoke(T value) => listeners?.Invoke(value);
}

/// <inheritdoc cref="Signal"/>
public class Signal<T, U>
{
    Action<T, U>? listeners;

    public void AddListener(Action<T, U> listener) => listeners += listener;
    public void RemoveListener(Action<T, U> listener) => listeners = (Action<T, U>?)Delegate.RemoveAll(listeners, listener);
    public void RemoveAllListeners() => listeners = null;
    public void Invoke(T first, U second) => listeners?.Invoke(first, second);
}

/// <inheritdoc cref="Signal"/>
public class Signal<T, U, V>
{
    Action<T, U, V>? listeners;

    public void AddListener(Action<T, U, V> listener) => listeners += listener;
    public void RemoveListener(Action<T, U, V> listener) => listeners = (Action<T, U, V>?)Delegate.RemoveAll(listeners, listener);
    public void RemoveAllListeners() => listeners = null;
    public void Invoke(T first, U second, V third) => listeners?.Invoke(first, second, third);
}

/// <inheritdoc cref="Signal"/>
public class Signal<T, U, V, W>
{
    Action<T, U, V, W>? listeners;

    public void AddListener(Action<T, U, V, W> listener) => listeners += listener;
    public void RemoveListener(Action<T, U, V, W> listener) => listeners = (Action<T, U, V, W>?)Delegate.RemoveAll(listeners, listener);
    public void RemoveAllListeners() => listeners = null;
    public void Invoke(T first, U second, V third, W fourth) => listeners?.Invoke(first, second, third, fourth);
}
