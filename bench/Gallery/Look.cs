using SkiaSharp;

namespace GinRummy.Gallery;

/// <summary>Colours, types and shapes that the pages share.</summary>
static class Look
{
    public static readonly SKColor Quiet = SKColor.Parse("#9FB1D1"), Gold = SKColor.Parse("#FFD978"), Information = SKColor.Parse("#58C7FF");

    public static readonly TextStyle Title = new(34, 700), Heading = new(18, 700), Body = new(17), Note = new(14) { Colour = Quiet };
    public static readonly TextStyle OnButton = new(24, 700) { LineHeight = 1.1f, Shadow = new(0, 0, 0, 60) };

    public static readonly Picture Panel = Shapes.Panel(22, SKColor.Parse("#1D2B49"), edge: new(255, 255, 255, 24));
    public static readonly Picture Bar = Shapes.Panel(0, SKColor.Parse("#0B1326"));
    public static readonly Picture Field = Shapes.Panel(14, SKColor.Parse("#0B1326"), edge: new(255, 255, 255, 36));
    public static readonly Picture Counter = Shapes.Pill(SKColor.Parse("#0B1326"), edge: new(255, 255, 255, 34));

    static readonly (Picture Face, Picture Foot) Green = Button("#58D68A", "#1F9E57", "#0F6B39");
    static readonly (Picture Face, Picture Foot) Golden = Button("#FFD978", "#E59A1F", "#A8660B");

    static (Picture, Picture) Button(string top, string bottom, string foot) =>
        (Shapes.ButtonFace(20, SKColor.Parse(top), SKColor.Parse(bottom)), Shapes.Panel(20, SKColor.Parse(foot)));

    public static readonly Picture Night = Picture.Paint(540, 960, canvas =>
    {
        using var paint = new SKPaint
        {
            Shader = SKShader.CreateLinearGradient(default, new(0, 960), [SKColor.Parse("#1B2B4B"), SKColor.Parse("#0C1529")], SKShaderTileMode.Clamp),
        };
        canvas.DrawPaint(paint);
    });

    public static readonly Picture Felt = Picture.Paint(540, 960, canvas =>
    {
        using var paint = new SKPaint
        {
            Shader = SKShader.CreateRadialGradient(new(270, 440), 700,
                [SKColor.Parse("#1E8467"), SKColor.Parse("#115744"), SKColor.Parse("#062A24")], [0, 0.55f, 1], SKShaderTileMode.Clamp),
        };
        canvas.DrawPaint(paint);
    });

    /// <summary>A button whose face sinks when it is held.</summary>
    public static Button AddButton(this SceneObject parent, string text, Action action, bool golden = false)
    {
        var (face, foot) = golden ? Golden : Green;
        var button = parent.Add<Button>(text).OnClick(action).Size(200, 60);
        button.Object.Add<Image>("Foot").Show(foot).Fill(0, 5, 0, 0);
        button.Face = button.Object.Add<Image>("Face").Show(face).Fill(0, 0, 0, 5).Object;
        button.Face.Add<Label>("Text").Write(text, OnButton).Fill(12, 6, 12, 6).Fit = new(Shrinks: 0.4f);
        return button;
    }
}
