using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>A window without a screen: its content is drawn only when a picture is asked for.</summary>
public sealed class MemoryWindow : IWindow
{
    public string Clipboard { get; set; } = "";
    public GRContext? Graphics => null;
    public GraphicsCard Card => GraphicsCard.None;
    public bool IsClosed { get; private set; }
    public SKRect? TextInput { get; private set; }

    public event Action<TimeSpan>? Shown { add { } remove { } }

    public void Wake() { }
    public void Raise() { }
    public void Close() => IsClosed = true;
    public SKImage? TakePicture() => null;

    /// <summary>Makes what the window shall show instead; null if nothing has asked for that. Whoever runs the content calls it.</summary>
    public Func<IWindowContent>? Next { get; set; }

    public void Replace(Func<IWindowContent> create) => Next = create;
    public void ShowTextInput(SKRect? area) => TextInput = area;
}
