using SkiaSharp;

namespace GinRummy.Game;

/// <summary>How the game looks: its colours, types and shapes.</summary>
static class Look
{
    public static readonly SKColor
        Quiet = SKColor.Parse("#9FB1D1"),
        QuietOnFelt = SKColor.Parse("#BFD8CF"),
        Gold = SKColor.Parse("#FFD978"),
        Alert = SKColor.Parse("#E5484D"),
        Information = SKColor.Parse("#58C7FF"),
        Deep = SKColor.Parse("#0B1326"),
        Hairline = new(255, 255, 255, 30);

    public static readonly TextStyle
        Title = new(34, 700),
        Heading = new(22, 700),
        Body = new(17),
        Note = new(14) { Colour = Quiet },
        Number = new(18, 700) { EqualDigits = true },
        OnButton = new(24, 700) { LineHeight = 1.1f, Shadow = new(0, 0, 0, 60) };

    public static readonly Picture
        Panel = Shapes.Panel(22, SKColor.Parse("#1D2B49"), edge: Hairline),
        Dialog = Shapes.Panel(28, SKColor.Parse("#22335A"), SKColor.Parse("#16223F"), Hairline, shadow: 14),
        Bar = Shapes.Panel(0, Deep),
        Field = Shapes.Panel(14, Deep, edge: new(255, 255, 255, 36)),
        Counter = Shapes.Pill(Deep, edge: new(255, 255, 255, 34)),
        Badge = Shapes.Pill(Alert);

    public static readonly Picture Night = Picture.Paint(540, 960, canvas =>
        Fill(canvas, SKShader.CreateLinearGradient(default, new(0, 960), [SKColor.Parse("#1B2B4B"), SKColor.Parse("#0C1529")], SKShaderTileMode.Clamp)));

    public static readonly Picture Felt = Picture.Paint(540, 960, canvas =>
        Fill(canvas, SKShader.CreateRadialGradient(new(270, 440), 700,
            [SKColor.Parse("#1E8467"), SKColor.Parse("#115744"), SKColor.Parse("#062A24")], [0, 0.55f, 1], SKShaderTileMode.Clamp)));

    static void Fill(SKCanvas canvas, SKShader shader)
    {
        using var paint = new SKPaint { Shader = shader };
        canvas.DrawPaint(paint);
    }
}

/// <summary>What a button is for, and so its colours.</summary>
sealed record ButtonKind(Picture Face, Picture Foot)
{
    /// <summary>Play, confirm, claim: the one thing a screen wants the player to do.</summary>
    public static readonly ButtonKind Go = New("#58D68A", "#1F9E57", "#0F6B39");

    /// <summary>Knock, buy: all that costs or counts.</summary>
    public static readonly ButtonKind Gold = New("#FFD978", "#E59A1F", "#A8660B");

    public static readonly ButtonKind Gem = New("#B9A2FF", "#6A3FE0", "#43249B");
    public static readonly ButtonKind Alert = New("#F0787C", "#D5363B", "#8F1D21");

    /// <summary>What may be left alone.</summary>
    public static readonly ButtonKind Quiet = New("#3B5080", "#2A3B63", "#18243F");

    static ButtonKind New(string top, string bottom, string foot) =>
        new(Shapes.ButtonFace(20, SKColor.Parse(top), SKColor.Parse(bottom)), Shapes.Panel(20, SKColor.Parse(foot)));
}
