using SkiaSharp;

namespace GinRummy.Engine;

// Stand-ins until the real ones land: whoever brings one deletes it here, and the file with the last.

public sealed class Painter
{
    public void Begin(SKCanvas canvas, float pixelsPerUnit) { }
    public float Opacity { get; set; }
    public SKSize Size { get; set; }
}

public sealed class Tweens
{
    public int Count { get; }
    public void Advance(float seconds) { }
    public void Cancel(object owner) { }
}

public class Signal
{
    event Action? Listeners;
    public void AddListener(Action listener) => Listeners += listener;
    public void Invoke() => Listeners?.Invoke();
}

public class Signal<T>
{
    event Action<T>? Listeners;
    public void AddListener(Action<T> listener) => Listeners += listener;
    public void Invoke(T value) => Listeners?.Invoke(value);
}
