using SkiaSharp;

namespace GinRummy.Engine;

// Stand-ins until the real ones land: whoever brings one deletes it here, and the file with the last.

public sealed class Painter
{
    public void Begin(SKCanvas canvas, float pixelsPerUnit) { }
    public float Opacity { get; set; }
    public SKSize Size { get; set; }
}
