using SkiaSharp;
namespace GinRummy.Engine;
public sealed class Painter { public void Begin(SKCanvas c, float p) {} public float Opacity; public SKSize Size; }
public sealed class Tweens { public int Count;  public void Advance(float s) {} public void Cancel(object o) {} public void Value(float a, float b, float s, Action<float> f) => Count = 1; }
public class Signal { event Action? e; public void AddListener(Action a) => e += a; public void Invoke() => e?.Invoke(); }
public class Signal<T> { event Action<T>? e; public void AddListener(Action<T> a) => e += a; public void Invoke(T t) => e?.Invoke(t); }
